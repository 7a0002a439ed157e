#!/usr/bin/env bash
# Makes a folder for each system in which the game runs without anything else.
set -eu
home=$(cd "$(dirname "$0")/.." && pwd)
. "$home/scripts/setup.sh"
need_dotnet
need_packages fonts-noto-color-emoji zip

fonts=/usr/share/fonts/truetype/noto
for system in linux-x64 win-x64 osx-arm64; do
  folder=$home/artifacts/folders/$system
  rm -rf "$folder"
  "$dotnet" publish "$home/src/App" -c Release -r "$system" --self-contained -o "$folder" --nologo -v quiet -clp:NoSummary
  # These only help whoever looks for faults in the code, or run elsewhere.
  rm -f "$folder"/*.pdb "$folder"/aspnetcorev2_inprocess.dll
  [ "$system" = osx-arm64 ] || rm -f "$folder"/ggml-metal.metal
  find "$folder/runtimes" -mindepth 1 -maxdepth 1 ! -name "${system/osx/macos}" -exec rm -r {} +
  # Icons are emoji: without these, each machine would show its own, and lack some.
  cp "$fonts/NotoColorEmoji.ttf" "$folder"
  cp /usr/share/doc/fonts-noto-color-emoji/copyright "$folder/licences/NotoColorEmoji.txt"
  echo "$folder  $(du -sh "$folder" | cut -f1)"
done

# Windows opens a program inside of a ZIP, but takes nothing out that belongs to it.
cd "$home/artifacts/folders/win-x64"
rm -f ../*.zip
zip -qr "../星屿游苑（请先解压）.zip" .
echo "$(dirname "$PWD")/星屿游苑（请先解压）.zip"
