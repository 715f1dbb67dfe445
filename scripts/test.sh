#!/usr/bin/env bash
# Installs what is missing, builds the library with its tests and runs them all under the sanitizers.
set -euo pipefail
cd "$(dirname "$0")/.."
scripts/setup.sh
build() {
    cmake -S . -B build/test -G Ninja -DCMAKE_BUILD_TYPE=Debug -DTARNWELD_TESTS=ON -DTARNWELD_SANITIZE=ON \
        -DCMAKE_COMPILE_WARNING_AS_ERROR=ON "$@" >/dev/null
    cmake --build build/test
}
# A library that exports its classes differs in what it installs only.
build -DTARNWELD_EXPORT_CLASSES=ON
ctest --test-dir build/test --no-tests=error --output-on-failure --tests-regex package_test
build -DTARNWELD_EXPORT_CLASSES=OFF
ctest --test-dir build/test --no-tests=error --output-on-failure --parallel "$(nproc)"
