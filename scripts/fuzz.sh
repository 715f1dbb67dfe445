#!/usr/bin/env bash
# Fuzzes one target: scripts/fuzz.sh binary|ascii|import|roundtrip|caches|pointcaches|archives [seconds] [processes]
# Installs what is missing. Logs, crashes and the inputs found worth keeping are in build/fuzz/runs.
set -euo pipefail
cd "$(dirname "$0")/.."
target=${1:?binary, ascii, import, roundtrip, caches, pointcaches or archives} seconds=${2:-600} processes=${3:-2}
case $target in
    binary | ascii | caches | pointcaches | archives) corpus=$target ;;
    import | roundtrip) corpus=scenes ;;
    *) echo "no target $target" >&2 && exit 2 ;;
esac

# Debian 12's own clang refuses some of what g++ takes; llvm names the functions in reports.
scripts/setup.sh clang-19 libclang-rt-19-dev llvm-19
cmake -S . -B build/fuzz -G Ninja -DCMAKE_BUILD_TYPE=RelWithDebInfo -DTARNWELD_FUZZ=ON -DTARNWELD_SANITIZE=ON \
    -DCMAKE_C_COMPILER=clang-19 -DCMAKE_CXX_COMPILER=clang++-19 >/dev/null
cmake --build build/fuzz --target "fuzz_$target"

run=build/fuzz/runs/$target
mkdir -p "$run/found"
# The words that readers look for.
grep -rohE --include=*.cpp --include=*.h '"[A-Za-z0-9_|:+ ]{2,40}"' fbxsdk/{fileio/fbx,nodes,document,animation,objects,geometry,rigging,shading} components cache |
    sort -u >"$run/words.dict"
export ASAN_SYMBOLIZER_PATH=/usr/bin/llvm-symbolizer-19 UBSAN_OPTIONS=print_stacktrace=1
export ASAN_OPTIONS=quarantine_size_mb=32:malloc_context_size=10
cd "$run"
rm -f fuzz-*.log
../../fuzz/fuzz_"$target" -max_total_time="$seconds" -jobs="$processes" -workers="$processes" -timeout=10 \
    -rss_limit_mb=2048 -max_len=32768 -dict=words.dict found "$OLDPWD/fuzz/corpus/$corpus" >/dev/null 2>&1 || {
    echo "$target: found something, see $run" && exit 1
}
grep -h '^Done' fuzz-*.log
