#!/usr/bin/env bash
# Builds the game for friends, who don't need to install anything else. Makes a folder for each operating system and processor, and
# archives for Windows and Linux. "folders.sh linux-x64" only builds for this system.
set -eu
home=$(cd "$(dirname "$0")/.." && pwd)
. "$home/scripts/setup.sh"
find_dotnet
install_packages fonts-noto-color-emoji zip

fonts=/usr/share/fonts/truetype/noto
[ $# -gt 0 ] || set -- linux-x64 linux-arm64 win-x64 win-arm64 osx-arm64 osx-x64
for system; do
  folder=$home/artifacts/folders/$system
  rm -rf "$folder"
  "$dotnet" publish "$home/src/App" -c Release -r "$system" --self-contained -o "$folder" -p:TreatWarningsAsErrors=false --nologo -v quiet -clp:NoSummary
  # Delete debug symbols, and files that the game doesn't need on this system.
  rm -f "$folder"/*.pdb "$folder"/aspnetcorev2_inprocess.dll
  [ "$system" = osx-arm64 ] || rm -f "$folder"/ggml-metal.metal
  find "$folder/runtimes" -mindepth 1 -maxdepth 1 ! -name "${system/osx/macos}" -exec rm -r {} +
  # The icons in the game are emoji. Add their font, because other fonts look different and lack some of them.
  cp "$fonts/NotoColorEmoji.ttf" "$folder"
  cp /usr/share/doc/fonts-noto-color-emoji/copyright "$folder/licences/NotoColorEmoji.txt"
  echo "$folder  $(du -sh "$folder" | cut -f1)"

  # Windows can start a program inside a ZIP file, but without its other files. So the name tells players to unpack the file first.
  # Linux only starts files that are marked as executable. A tar file keeps this mark.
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
    # Windows can't read Chinese names that zip has stored, so the folder in the archive has an English name.
    *.zip) (cd "$home/artifacts/folders" && ln -sfn "$system" XingyuPark && zip -qr "$archive" XingyuPark && rm XingyuPark) ;;
    *) tar -czf "$archive" -C "$home/artifacts/folders" --transform "s/^$system/星屿游苑/" "$system" ;;
  esac
  echo "$archive"
done
