#!/usr/bin/env bash
# Plays the whole game by itself and lays what players see on contact sheets, a picture of every second second: to be looked at by
# somebody who hasn't built it. Needs xvfb and imagemagick, and ./play --help to have built the game.
#
#   scripts/sheet.sh DIR [NAME …]      all ways of tests/Tour/sheet, or those of these names; the sheets lie in DIR
#
# A way is a script for ./play. Who comes along as a friend in NAME.txt plays NAME.friend.txt. QUALITY=3 and SIZE=720x1280 show it as
# others see it; JOBS tells how many ways are played at once.
set -eu
home=$(cd "$(dirname "$0")/.." && pwd)
ways=$home/tests/Tour/sheet
size=${SIZE:-1280x720}

play() {
  local who=$1 way=$2
  shift 2
  mkdir -p "$who"
  cp "$ways/$way.txt" "$who/way.txt"
  cd "$who"
  Xvfb -displayfd 3 -noreset -screen 0 "${size}x24" 3>display 2>/dev/null &
  while [ ! -s display ]; do sleep 0.1; done
  # Mesa's drawing threads would only take the processor from the other windows.
  DISPLAY=:$(cat display) LP_NUM_THREADS=0 dotnet "$home/artifacts/publish/App/release/park.dll" --data data \
    --quality "${QUALITY:-0}" --size "$size" --script way.txt "$@" >log 2>&1 || echo "$way: $(tail -n 1 log)"
  kill $!
}

# One way, in a network of its own, so that nobody ends up in another's park. Players begin as the way "start" has left them.
walk() {
  ip link set lo up
  # Its new players find each other by clicks on their places in a window of this size.
  [ "$1" != start ] || size=1280x720
  if [ -e "$ways/$1.friend.txt" ]; then
    (play a "$1" --open) &
    sleep 8
    (play b "$1.friend" --server 127.0.0.1)
    wait $!
  else
    (play a "$1")
  fi
  local pictures
  pictures=$(for who in a b; do ls -tr $who/*.png 2>/dev/null || true; done)
  [ -z "$pictures" ] || montage -font "$(fc-match -f '%{file}')" -label '%t' $pictures -geometry 640x+6+6 -tile 3x3 "../$1-%d.jpg"
}

if [ "$1" = --walk ]; then
  walk "$2"
  exit
fi

mkdir -p "$1"
cd "$1"
shift
[ $# -gt 0 ] || set -- $(cd "$ways" && ls | sed -n '/friend/d; /^start\./d; s/\.txt$//p')
begin() {
  rm -rf "$1" "$1"-[0-9]*.jpg
  mkdir -p "$1"
  [ "$1" = start ] || for who in a b; do mkdir "$1/$who" && cp -r "start/$who/data" "$1/$who/"; done
  cd "$1" && unshare -rn "$home/scripts/sheet.sh" --walk "$1"
}
export home
export -f begin
[ "$1" != start ] && [ -e start/a ] || (begin start)
printf '%s\n' "$@" | grep -vx start | xargs -P "${JOBS:-$((($(nproc) + 1) / 2))}" -I{} bash -c 'begin {}'
