# shellcheck shell=bash
# Functions that find the .NET SDK and install packages. play, test and folders.sh load this file.

# The last setting lets .NET run without ICU, the library for the formats of countries. Minimal systems lack it, and the game doesn't use it.
export DOTNET_NOLOGO=1 DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_SYSTEM_GLOBALIZATION_INVARIANT=1

# Prints a message from the folder texts, which play.cmd uses as well.
print_message() { cat "$(dirname "${BASH_SOURCE[0]}")/texts/$1.txt" >&2; }

# Sets $dotnet to the path of a .NET SDK 10, or ends the script if there is none.
find_dotnet() {
  for dotnet in dotnet "${DOTNET_ROOT:-/usr/share/dotnet}/dotnet" "${HOME-}/.dotnet/dotnet" /usr/lib/dotnet/dotnet /usr/local/share/dotnet/dotnet; do
    if command -v "$dotnet" >/dev/null && "$dotnet" --list-sdks 2>/dev/null | grep -q '^10\.'; then return; fi
  done
  print_message no-sdk
  exit 1
}

# Returns whether NuGet packages can probably be downloaded, because there is a proxy or one of the user's package sources answers.
is_online() {
  [ -z "${http_proxy-}${HTTP_PROXY-}${https_proxy-}${HTTPS_PROXY-}${all_proxy-}${ALL_PROXY-}" ] || return 0
  command -v timeout >/dev/null || return 0
  local host port
  while IFS=: read -r host port; do
    ! timeout 5 bash -c ': <"/dev/tcp/$0/$1"' "$host" "${port:-443}" 2>/dev/null || return 0
  done < <("$dotnet" nuget list source --format short | sed -nE 's|^E[A-Z]* https?://([^/]+).*|\1|p')
  return 1
}

# Installs missing Debian packages. If this user can't do so without a password, prints their names and continues. Packages that are still
# missing in the end are in $missing.
install_packages() {
  missing=()
  command -v dpkg-query >/dev/null || return 0
  find_missing_packages "$@"
  [ ${#missing[@]} -eq 0 ] && return 0

  local root=()
  if [ "$(id -u)" -ne 0 ]; then
    if command -v sudo >/dev/null && sudo -n true 2>/dev/null; then root=(sudo -n); else
      echo "缺少软件包，请安装 Please install: sudo apt-get install ${missing[*]}" >&2
      return 0
    fi
  fi
  echo "Installing ${missing[*]} …" >&2
  # Don't retry, because this would take a minute without a network connection.
  local get=("${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -qq -o Acquire::Retries=0)
  { "${get[@]}" update && "${get[@]}" install -y --no-install-recommends "${missing[@]}"; } >/dev/null 2>&1 || true
  find_missing_packages "$@"
  [ ${#missing[@]} -eq 0 ] && return 0
  if is_online; then echo "The installation failed. Please install: ${missing[*]}" >&2; else print_message offline; fi
}

find_missing_packages() {
  missing=()
  local package
  for package in "$@"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
}
