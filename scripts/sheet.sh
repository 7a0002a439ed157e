#!/usr/bin/env bash
# Plays the whole game with scripts, and makes contact sheets with a picture for every two seconds. Show them to someone who hasn't built the
# game. Needs xvfb and imagemagick. Run "./play --help" first, which builds the game.
#
#   scripts/sheet.sh DIR [NAME …]      plays all scripts in tests/Tour/sheet, or only those with these names; saves the sheets in DIR
#
# If there is a NAME.friend.txt, a second player joins and plays this script. QUALITY=3 and SIZE=720x1280 change the game's quality and the
# size of its window. JOBS is the number of scripts that are played at the same time.
set -eu
home=$(cd "$(dirname "$0")/.." && pwd)
scripts=$home/tests/Tour/sheet
size=${SIZE:-1280x720}

# Starts the game for one player, whose files are in a folder of their own. Other arguments are passed to the game.
play() {
  local player=$1 script=$2
  shift 2
  mkdir -p "$player"
  cp "$scripts/$script.txt" "$player/script.txt"
  cd "$player"
  Xvfb -displayfd 3 -noreset -screen 0 "${size}x24" 3>display 2>/dev/null &
  while [ ! -s display ]; do sleep 0.1; done
  # LP_NUM_THREADS=0 stops Mesa from drawing with extra threads, which would slow down the other games.
  DISPLAY=:$(cat display) LP_NUM_THREADS=0 dotnet "$home/artifacts/publish/App/release/park.dll" --data data \
    --quality "${QUALITY:-0}" --size "$size" --script script.txt "$@" >log 2>&1 || echo "$script: $(tail -n 1 log)"
  kill $!
}

# Plays one script and makes its sheets. Expects its own network, because players could otherwise join the park of another script.
play_and_make_sheets() {
  ip link set lo up
  # In this script, the new players click on each other at fixed positions, which are only right in a window of this size.
  [ "$1" != start ] || size=1280x720
  if [ -e "$scripts/$1.friend.txt" ]; then
    # Because of --open, the game first shows how friends can join. So these scripts begin with "choose close".
    (play a "$1" --open) &
    sleep 8
    (play b "$1.friend" --server 127.0.0.1)
    wait $!
  else
    (play a "$1")
  fi
  local pictures
  pictures=$(for player in a b; do ls -tr $player/*.png 2>/dev/null || true; done)
  [ -z "$pictures" ] || montage -font "$(fc-match -f '%{file}')" -label '%t' $pictures -geometry 640x+6+6 -tile 3x3 "../$1-%d.jpg"
}

if [ "$1" = --in-own-network ]; then
  play_and_make_sheets "$2"
  exit
fi

mkdir -p "$1"
cd "$1"
shift
[ $# -gt 0 ] || set -- $(cd "$scripts" && ls | sed -n '/friend/d; /^start\./d; s/\.txt$//p')

# Plays one script in its own network. The players are copies of those that the script "start" has created.
run_script() {
  rm -rf "$1" "$1"-[0-9]*.jpg
  mkdir -p "$1"
  [ "$1" = start ] || for player in a b; do mkdir "$1/$player" && cp -r "start/$player/data" "$1/$player/"; done
  cd "$1" && unshare -rn "$home/scripts/sheet.sh" --in-own-network "$1"
}
export home
export -f run_script
[ "$1" != start ] && [ -e start/a ] || (run_script start)
printf '%s\n' "$@" | grep -vx start | xargs -P "${JOBS:-$((($(nproc) + 1) / 2))}" -I{} bash -c 'run_script {}'
