# shellcheck shell=bash
# What ./play and ./test need on the machine. Sourced by both.

export DOTNET_NOLOGO=1 DOTNET_CLI_TELEMETRY_OPTOUT=1

# Sets $dotnet to an SDK that can build this, wherever it lies.
need_dotnet() {
  for dotnet in dotnet "${DOTNET_ROOT:-/usr/share/dotnet}/dotnet" "$HOME/.dotnet/dotnet" /usr/lib/dotnet/dotnet /usr/local/share/dotnet/dotnet; do
    if command -v "$dotnet" >/dev/null && "$dotnet" --list-sdks 2>/dev/null | grep -q '^10\.'; then return; fi
  done
  echo "The .NET SDK 10 is missing. Get it from your system's packages (dotnet-sdk-10.0) or https://dotnet.microsoft.com/download." >&2
  exit 1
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
      echo "Please install: sudo apt-get install ${missing[*]}" >&2
      return 0
    fi
  fi
  echo "Installing ${missing[*]} …" >&2
  { "${root[@]}" apt-get update -qq && "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}"; } >/dev/null 2>&1 || true
  find_missing "$@"
  [ ${#missing[@]} -eq 0 ] || echo "That failed. Please install: ${missing[*]}" >&2
}

find_missing() {
  missing=()
  local package
  for package in "$@"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
}
