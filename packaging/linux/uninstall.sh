#!/usr/bin/env bash
# Removes what install.sh added. Settings and recovery copies stay.
set -euo pipefail
source "$(dirname "$0")/places.sh"

rm -f -- "${installed_files[@]}"
refresh_desktop
echo 'Orvane Pro has been removed from your desktop.'
