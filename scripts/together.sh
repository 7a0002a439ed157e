#!/usr/bin/env bash
# Two or three players in real windows on virtual screens, to press what friends press at the same time: a opens the park, b and c come in
# over a line that takes 0.12 to 0.25 s each way. They are alone on a network of their own. Needs xvfb, xdotool, imagemagick and python3.
#
#   scripts/together.sh open DIR [c]          begins (after ./play --help has built the game); accounts and pictures lie in DIR
#   scripts/together.sh press DIR 'DEEDS' …   does them; after each, DIR/seen.png gets one more picture of all windows
#   scripts/together.sh close DIR
#
# DEEDS, with ; between them: "a DEED", "b DEED", "c DEED" or "all DEED", and "sleep SECONDS". A DEED is "click X Y", "hold KEY SECONDS",
# "drag X1 Y1 X2 Y2", or anything that xdotool knows, such as "xdotool type hello". With FIRST_SCREEN=40, several can play such evenings
# beside each other.
set -eu
home=$(cd "$(dirname "$0")/.." && pwd)
screen=${FIRST_SCREEN:-91}

slow_line() {
  exec python3 - <<'PY'
import asyncio, random

async def carry(reader, writer):
    loop, due, waiting = asyncio.get_running_loop(), 0, asyncio.Queue()

    async def deliver():
        while True:
            time, data = await waiting.get()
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
        waiting.put_nowait((due, data))
    await delivery

def to(port):
    async def join(reader, writer):
        park = await asyncio.open_connection('127.0.0.1', port)
        await asyncio.gather(carry(reader, park[1]), carry(park[0], writer), return_exceptions=True)
    return join

async def main():
    for port in 3250, 3251:
        await asyncio.start_server(to(port), '127.0.0.1', port + 1000)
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
a() { DISPLAY=:$screen "$@"; }
b() { DISPLAY=:$((screen + 1)) "$@"; }
c() { DISPLAY=:$((screen + 2)) "$@"; }
all() {
  local deeds=()
  for player in $players; do
    $player "$@" &
    deeds+=($!)
  done
  wait "${deeds[@]}"
}

play() {
  "$1" dotnet "$home/artifacts/publish/App/release/park.dll" --data "$PWD/$1" --quality 0 --size 1280x720 "${@:2}" >"$1.log" 2>&1 &
}

# Runs inside the network of its own until told to end.
evening() {
  players="a b ${1:-}"
  trap 'kill $(jobs -p)' EXIT
  ip link set lo up
  slow_line 2>line.log &
  for player in 0 1 2; do Xvfb ":$((screen + player))" -screen 0 1280x720x24 >/dev/null 2>&1 & done
  sleep 1
  for player in $players; do
    if [ "$player" = a ]; then play a --open; else play "$player" --server 127.0.0.1:4250; fi
    sleep 18
  done
  mkfifo deeds
  while read -r deeds <deeds && [ "$deeds" != end ]; do
    (eval "$deeds") || true
    for player in $players; do $player import -window root "$player.png"; done
    convert $(printf '%s.png ' $players) -append all.png
    touch done
  done
}

mkdir -p "$2"
cd "$2"
case $1 in
  open)
    rm -f deeds
    # Mesa's drawing threads would only take the processor from the other windows.
    LP_NUM_THREADS=0 setsid unshare -rn "$home/scripts/together.sh" evening . "${3:-}" >evening.log 2>&1 &
    while [ ! -p deeds ]; do sleep 0.5; done ;;
  evening) evening "${3:-}" ;;
  press)
    pictures=()
    for deeds in "${@:3}"; do
      rm -f done
      echo "$deeds" >deeds
      while [ ! -e done ]; do sleep 0.1; done
      mv all.png "seen-${#pictures[@]}.png"
      pictures+=("seen-${#pictures[@]}.png")
    done
    convert "${pictures[@]}" +append -resize 1600x1600 seen.png ;;
  close) echo end >deeds ;;
esac
