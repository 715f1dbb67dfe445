#!/usr/bin/env bash
# Installs what is missing, builds the library with its tests and runs them all under the sanitizers.
set -euo pipefail
cd "$(dirname "$0")/.."
scripts/setup.sh
cmake -S . -B build/test -G Ninja -DCMAKE_BUILD_TYPE=Debug -DTARNWELD_TESTS=ON -DTARNWELD_SANITIZE=ON \
    -DTARNWELD_EXPORT_CLASSES=OFF >/dev/null
cmake --build build/test
ctest --test-dir build/test --output-on-failure --parallel "$(nproc)"
