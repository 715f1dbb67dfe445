#!/usr/bin/env bash
# Installs what the build needs on Debian 12 and 13, and the packages given. Does nothing where all of it is there.
set -euo pipefail
# Without make, optimising across folders takes one core.
packages=(g++ make cmake ninja-build pkg-config zlib1g-dev libdeflate-dev libxml2-dev libgcrypt20-dev libgtest-dev libimath-dev "$@")

missing=()
for package in "${packages[@]}"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'install ok installed' || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0

root=()
[ "$(id -u)" -eq 0 ] || root=(sudo)
echo "installing: ${missing[*]}"
"${root[@]}" apt-get update -q
"${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends "${missing[@]}"
