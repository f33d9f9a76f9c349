#!/bin/bash
# Installs the packages of packages.txt that this machine lacks.
set -e
cd "$(dirname "$0")/.."
missing=()
for package in $(sed 's/#.*//' packages.txt); do
    [[ $(dpkg-query -W -f='${Status}' "$package" 2>/dev/null) == *' installed' ]] || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0

echo "Installing: ${missing[*]}"
as_root=()
if [ "$(id -u)" -ne 0 ]; then
    command -v sudo >/dev/null || { echo "Please install as root: apt-get install ${missing[*]}" >&2; exit 1; }
    as_root=(sudo)
fi

# A new machine is often still updating itself. Apt waits for one of its locks only, so it is asked again while
# another program holds one.
apt() {
    local patience=$((SECONDS + 600)) errors status
    errors=$(mktemp)
    while true; do
        status=0
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive LC_ALL=C apt-get -q "$@" 2> >(tee "$errors" >&2) || status=$?
        wait $! 2> /dev/null || true
        if [ $status -eq 0 ] || [ $SECONDS -ge $patience ] || ! grep -q 'Could not get lock\|Unable to lock' "$errors"; then
            rm -f "$errors"
            return $status
        fi
        echo "Another program is installing packages; waiting for it to end."
        sleep 5
    done
}
# A source that is gone may not be the one that has them.
apt update || echo "Not all package sources of this machine could be read; trying with those that were." >&2
apt install -y --no-install-recommends "${missing[@]}"
