# shellcheck shell=bash
# What ./play and ./test need on the machine. Sourced by both.

# Small systems lack the library that .NET takes the habits of countries from. Nothing here goes by them.
export DOTNET_NOLOGO=1 DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_SYSTEM_GLOBALIZATION_INVARIANT=1

# Tells one of the texts, which play.cmd has in common with these scripts.
tell() { cat "$(dirname "${BASH_SOURCE[0]}")/texts/$1.txt" >&2; }

# Sets $dotnet to an SDK that can build this, wherever it lies.
need_dotnet() {
  for dotnet in dotnet "${DOTNET_ROOT:-/usr/share/dotnet}/dotnet" "${HOME-}/.dotnet/dotnet" /usr/lib/dotnet/dotnet /usr/local/share/dotnet/dotnet; do
    if command -v "$dotnet" >/dev/null && "$dotnet" --list-sdks 2>/dev/null | grep -q '^10\.'; then return; fi
  done
  tell no-sdk
  exit 1
}

# Whether packages can be fetched: by a proxy, or from one of the sources that this user has.
is_online() {
  [ -z "${http_proxy-}${HTTP_PROXY-}${https_proxy-}${HTTPS_PROXY-}${all_proxy-}${ALL_PROXY-}" ] || return 0
  command -v timeout >/dev/null || return 0
  local host port
  while IFS=: read -r host port; do
    ! timeout 5 bash -c ': <"/dev/tcp/$0/$1"' "$host" "${port:-443}" 2>/dev/null || return 0
  done < <("$dotnet" nuget list source --format short | sed -nE 's|^E[A-Z]* https?://([^/]+).*|\1|p')
  return 1
}

# Installs the Debian packages that are missing, where this user may; else names them and goes on. $missing keeps their names.
need_packages() {
  missing=()
  command -v dpkg-query >/dev/null || return 0
  find_missing "$@"
  [ ${#missing[@]} -eq 0 ] && return 0

  local root=()
  if [ "$(id -u)" -ne 0 ]; then
    if command -v sudo >/dev/null && sudo -n true 2>/dev/null; then root=(sudo -n); else
      echo "缺少软件包，请安装 Please install: sudo apt-get install ${missing[*]}" >&2
      return 0
    fi
  fi
  echo "Installing ${missing[*]} …" >&2
  # Without a network it would try for a minute.
  local get=("${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -qq -o Acquire::Retries=0)
  { "${get[@]}" update && "${get[@]}" install -y --no-install-recommends "${missing[@]}"; } >/dev/null 2>&1 || true
  find_missing "$@"
  [ ${#missing[@]} -eq 0 ] && return 0
  if is_online; then echo "That failed. Please install: ${missing[*]}" >&2; else tell offline; fi
}

find_missing() {
  missing=()
  local package
  for package in "$@"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
}
