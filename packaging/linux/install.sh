#!/usr/bin/env bash
# Adds this copy of Orvane Pro to the current user's desktop: command, menu entry, icon, file types and compare action.
set -euo pipefail
here=$(cd "$(dirname "$0")" && pwd)
project=$(cd "$here/../.." && pwd)
source "$here/places.sh"

node=$(command -v node) || { echo 'Please install Node 20.19 or later first.' >&2; exit 1; }

mime_types='application/pdf;image/png;image/jpeg;image/webp;image/bmp;image/gif;'
mime_types+=$(sed -n 's/.*<mime-type type="\(.*\)">/\1;/p' "$here/orvane-pro.xml" | tr -d '\n')

# In an Exec key a path is quoted, its special characters are escaped, and each backslash is then written twice.
exec_command=\"$(sed -e 's/[\\"`$]/\\&/g' -e 's/\\/\\\\/g' -e 's/%/%%/g' <<<"$command")\"

fill_in() {
  local text
  text=$(<"$here/$1")
  text=${text//@COMMAND@/"$exec_command"}
  printf '%s\n' "${text//@MIME_TYPES@/"$mime_types"}"
}

for file in "${installed_files[@]}"; do mkdir -p "$(dirname "$file")"; done

# A desktop session often lacks the search path of a terminal, and with it this Node and its npm.
printf '#!/usr/bin/env bash\nPATH=%q:$PATH exec node %q "$@"\n' "$(dirname "$node")" "$project/bin/orvane-pro.js" >"$command"
printf '#!/usr/bin/env bash\nexec %q --compare "$@"\n' "$command" >"$nautilus_script"
fill_in orvane-pro.desktop >"$desktop_entry"
fill_in compare-kde.desktop >"$dolphin_action"
fill_in compare.nemo_action >"$nemo_action"
cp "$project/public/icon.svg" "$icon"
cp "$here/orvane-pro.xml" "$mime_package"
chmod +x "$command" "$nautilus_script" "$dolphin_action"

refresh_desktop
echo "Orvane Pro is in your application menu, and its command is $command."
