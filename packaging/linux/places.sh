# Where the desktop integration lives. Read by install.sh and uninstall.sh.
data=${XDG_DATA_HOME:-$HOME/.local/share}

command=$HOME/.local/bin/orvane-pro
desktop_entry=$data/applications/orvane-pro.desktop
icon=$data/icons/hicolor/scalable/apps/orvane-pro.svg
mime_package=$data/mime/packages/orvane-pro.xml
dolphin_action=$data/kio/servicemenus/orvane-pro-compare.desktop
nemo_action=$data/nemo/actions/orvane-pro-compare.nemo_action
nautilus_script="$data/nautilus/scripts/Compare with Orvane Pro"

installed_files=("$command" "$desktop_entry" "$icon" "$mime_package" "$dolphin_action" "$nemo_action" "$nautilus_script")

refresh_desktop() {
  if command -v update-mime-database >/dev/null && [ -d "$data/mime/packages" ]; then
    update-mime-database "$data/mime"
  fi
  if command -v update-desktop-database >/dev/null && [ -d "$data/applications" ]; then
    update-desktop-database "$data/applications"
  fi
}
