#!/usr/bin/env bash
# Strikes what is there by now off the lists in content/Owed. What is missing and stands in no list is told, not added.
set -eu
cd "$(dirname "$0")/.."
. scripts/setup.sh
need_dotnet
told=$("$dotnet" test tests/Client.Tests -c Release --nologo --filter ContentTests.What_is_named 2>&1 || true)
while IFS=: read -r file rest; do
  line=${rest# }
  line=${line%% is there, or nobody asks*}
  grep -vxF -- "$line" "$file" >"$file.new" || true
  mv "$file.new" "$file"
  [ -s "$file" ] || rm "$file"
  echo "$file: $line"
done < <(grep -o 'content/Owed/.* is there, or nobody asks' <<<"$told")
grep 'lists it nowhere' <<<"$told" || true
