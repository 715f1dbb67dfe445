#!/usr/bin/env bash
# Installs the built library into a folder, moves that folder, and builds and runs the example host against it
# as an application would: once through pkg-config, once through find_package.
# A library that exports its classes also serves a C++ program.
# package_test.sh SOURCES BUILD C-COMPILER C++-COMPILER [FLAGS]
set -euo pipefail
sources=$1 build=$2 compiler=$3 cxx_compiler=$4 flags=("${@:5}")
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT

cmake --install "$build" --prefix "$place/first" >/dev/null
mv "$place/first" "$place/installed"
library=$(find "$place/installed" -name libtarnweld.so)
mkdir "$place/application"
cp "$sources/examples/host.c" "$place/application"
cd "$place/application"

export PKG_CONFIG_PATH=$(dirname "$library")/pkgconfig
read -ra found < <(pkg-config --cflags --libs tarnweld)
"$compiler" "${flags[@]}" host.c "${found[@]}" -lm -o host
# Its first line names the version.
LD_LIBRARY_PATH=$(dirname "$library") ./host | grep -xF "tarnweld $(pkg-config --modversion tarnweld)"

cp "$sources/tests/package/application.cmake" CMakeLists.txt
exports_classes=$(sed -n 's/^TARNWELD_EXPORT_CLASSES:BOOL=//p' "$build/CMakeCache.txt")
if [ "$exports_classes" = ON ]; then
    cp "$sources/examples/classes.cpp" .
    "$cxx_compiler" -std=c++20 "${flags[@]}" classes.cpp "${found[@]}" -o classes
    LD_LIBRARY_PATH=$(dirname "$library") ./classes
    # One of the headers that are made of several files.
    echo '#include <fbxsdk/rigging/fbxcharacter.h>' >header.cpp
    "$cxx_compiler" -std=c++20 -fsyntax-only header.cpp "${found[@]}"
fi
cmake -S . -B build -DCMAKE_C_COMPILER="$compiler" -DCMAKE_C_FLAGS="${flags[*]}" \
    -DCMAKE_CXX_COMPILER="$cxx_compiler" -DCMAKE_CXX_FLAGS="${flags[*]}" -DCLASSES="$exports_classes" \
    -DCMAKE_PREFIX_PATH="$place/installed" >/dev/null
cmake --build build >/dev/null
build/host
if [ "$exports_classes" = ON ]; then
    build/classes
    exit
fi

# The library exports what its header declares, and nothing else.
declared=$(grep -oE '^(bool|void) [A-Za-z]+' "$place/installed/include/Tarnweld.h" | cut -d' ' -f2 | sort)
exported=$(nm -D --defined-only "$library" | awk '{ print $3 }' | sort)
diff <(echo "$declared") <(echo "$exported")
