#!/usr/bin/env bash
# Makes a folder for each system in which the game runs without anything else.
set -eu
home=$(cd "$(dirname "$0")/.." && pwd)
. "$home/scripts/setup.sh"
need_dotnet

for system in linux-x64 win-x64 osx-arm64; do
  folder=$home/artifacts/folders/$system
  rm -rf "$folder"
  "$dotnet" publish "$home/src/App" -c Release -r "$system" --self-contained -o "$folder" --nologo -v quiet -clp:NoSummary
  # These only help whoever looks for faults in the code.
  rm -f "$folder"/*.pdb
  echo "$folder  $(du -sh "$folder" | cut -f1)"
done
