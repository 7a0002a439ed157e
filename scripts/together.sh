#!/usr/bin/env bash
# Opens the game for two or three players on virtual screens, to try what happens when friends act at the same time. Player a opens a park.
# b and c join over a slow connection, which takes 0.12 to 0.25 s in each direction. The players have their own network. Needs xvfb, xdotool,
# imagemagick and python3. Run "./play --help" first, which builds the game.
#
#   scripts/together.sh open DIR [c]            starts the games for a, b and, if given, c; saves accounts and pictures in DIR
#   scripts/together.sh press DIR 'ACTIONS' …   runs each list of actions, and saves pictures of all windows after each in DIR/seen.png
#   scripts/together.sh close DIR               closes the games
#
# ACTIONS are separated by ";". Each one is "a ACTION", "b ACTION", "c ACTION", "all ACTION" or "sleep SECONDS". An ACTION is "click X Y",
# "hold KEY SECONDS", "drag X1 Y1 X2 Y2", or an xdotool command, such as "xdotool type hello". To run several sessions at the same time, give
# each one other screens, such as FIRST_SCREEN=40.
set -eu
home=$(cd "$(dirname "$0")/.." && pwd)
screen=${FIRST_SCREEN:-91}

# Forwards the connections of b and c to the park with a delay.
run_slow_proxy() {
  exec python3 - <<'PY'
import asyncio, random

async def forward(reader, writer):
    loop, due, queue = asyncio.get_running_loop(), 0, asyncio.Queue()

    async def deliver():
        while True:
            time, data = await queue.get()
            await asyncio.sleep(max(0, time - loop.time()))
            if not data:
                writer.close()
                return
            writer.write(data)

    delivery = asyncio.create_task(deliver())
    data = b'-'
    while data:
        data = await reader.read(65536)
        due = max(due, loop.time() + random.uniform(0.12, 0.25))
        queue.put_nowait((due, data))
    await delivery

def forward_to(port):
    async def connect(reader, writer):
        park = await asyncio.open_connection('127.0.0.1', port)
        await asyncio.gather(forward(reader, park[1]), forward(park[0], writer), return_exceptions=True)
    return connect

async def main():
    for port in 3250, 3251:
        await asyncio.start_server(forward_to(port), '127.0.0.1', port + 1000)
    await asyncio.Event().wait()

asyncio.run(main())
PY
}

click() { xdotool mousemove "$1" "$2" sleep 0.1 mousedown 1 sleep 0.1 mouseup 1; }
hold() { xdotool keydown "$1" sleep "$2" keyup "$1"; }
drag() {
  xdotool mousemove "$1" "$2" mousedown 1 sleep 0.1
  for i in 1 2 3 4 5 6 7 8; do xdotool mousemove $(($1 + ($3 - $1) * i / 8)) $(($2 + ($4 - $2) * i / 8)) sleep 0.04; done
  xdotool mouseup 1
}

# Each of these functions runs a command on the screen of the player with its name.
a() { DISPLAY=:$screen "$@"; }
b() { DISPLAY=:$((screen + 1)) "$@"; }
c() { DISPLAY=:$((screen + 2)) "$@"; }
all() {
  local jobs=()
  for player in $players; do
    $player "$@" &
    jobs+=($!)
  done
  wait "${jobs[@]}"
}

play() {
  "$1" dotnet "$home/artifacts/publish/App/release/park.dll" --data "$PWD/$1" --quality 0 --size 1280x720 "${@:2}" >"$1.log" 2>&1 &
}

# Starts the games, and runs the actions that arrive through a named pipe, until "end" arrives.
run_session() {
  players="a b ${1:-}"
  trap 'kill $(jobs -p)' EXIT
  ip link set lo up
  run_slow_proxy 2>proxy.log &
  for player in 0 1 2; do Xvfb ":$((screen + player))" -screen 0 1280x720x24 >/dev/null 2>&1 & done
  sleep 1
  for player in $players; do
    if [ "$player" = a ]; then play a --open; else play "$player" --server 127.0.0.1:4250; fi
    sleep 18
  done
  mkfifo actions
  while read -r actions <actions && [ "$actions" != end ]; do
    (eval "$actions") || true
    for player in $players; do $player import -window root "$player.png"; done
    convert $(printf '%s.png ' $players) -append all.png
    touch done
  done
}

mkdir -p "$2"
cd "$2"
case $1 in
  open)
    rm -f actions
    # LP_NUM_THREADS=0 stops Mesa from drawing with extra threads, which would slow down the other games.
    LP_NUM_THREADS=0 setsid unshare -rn "$home/scripts/together.sh" session . "${3:-}" >session.log 2>&1 &
    while [ ! -p actions ]; do sleep 0.5; done ;;
  session) run_session "${3:-}" ;;
  press)
    pictures=()
    for actions in "${@:3}"; do
      rm -f done
      echo "$actions" >actions
      while [ ! -e done ]; do sleep 0.1; done
      mv all.png "seen-${#pictures[@]}.png"
      pictures+=("seen-${#pictures[@]}.png")
    done
    convert "${pictures[@]}" +append -resize 1600x1600 seen.png ;;
  close) echo end >actions ;;
esac
