#!/usr/bin/env bash
# Makes a folder for each system and processor, in which the game runs without anything else.
# folders.sh [SYSTEM …] makes only those, such as linux-x64.
set -eu
home=$(cd "$(dirname "$0")/.." && pwd)
. "$home/scripts/setup.sh"
need_dotnet
need_packages fonts-noto-color-emoji zip

fonts=/usr/share/fonts/truetype/noto
[ $# -gt 0 ] || set -- linux-x64 linux-arm64 win-x64 win-arm64 osx-arm64 osx-x64
for system; do
  folder=$home/artifacts/folders/$system
  rm -rf "$folder"
  "$dotnet" publish "$home/src/App" -c Release -r "$system" --self-contained -o "$folder" -p:TreatWarningsAsErrors=false --nologo -v quiet -clp:NoSummary
  # These only help whoever looks for faults in the code, or run elsewhere.
  rm -f "$folder"/*.pdb "$folder"/aspnetcorev2_inprocess.dll
  [ "$system" = osx-arm64 ] || rm -f "$folder"/ggml-metal.metal
  find "$folder/runtimes" -mindepth 1 -maxdepth 1 ! -name "${system/osx/macos}" -exec rm -r {} +
  # Icons are emoji: without these, each machine would show its own, and lack some.
  cp "$fonts/NotoColorEmoji.ttf" "$folder"
  cp /usr/share/doc/fonts-noto-color-emoji/copyright "$folder/licences/NotoColorEmoji.txt"
  echo "$folder  $(du -sh "$folder" | cut -f1)"

  # Windows opens a program inside of a ZIP, but takes nothing out that belongs to it.
  # Linux only starts a file that may be run, and a ZIP made on Windows doesn't say so.
  case $system in
    win-x64) archive=星屿游苑（请先解压）.zip ;;
    win-arm64) archive="星屿游苑 ARM（请先解压）.zip" ;;
    linux-x64) archive=星屿游苑.tar.gz ;;
    linux-arm64) archive="星屿游苑 ARM.tar.gz" ;;
    *) continue ;;
  esac
  archive=$home/artifacts/folders/$archive
  rm -f "$archive"
  case $archive in
    *.zip) (cd "$folder" && zip -qr "$archive" .) ;;
    *) tar -czf "$archive" -C "$home/artifacts/folders" --transform "s/^$system/星屿游苑/" "$system" ;;
  esac
  echo "$archive"
done
