#!/usr/bin/env bash
# Installs what is missing, builds the release library and runs the example host.
set -euo pipefail
cd "$(dirname "$0")/.."
scripts/setup.sh
cmake -S . -B build/release -G Ninja -DCMAKE_BUILD_TYPE=Release >/dev/null
cmake --build build/release
# The host leaves the files that it writes beside itself.
cd build/release/examples
./host
