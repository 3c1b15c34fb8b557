#!/bin/sh
# Ondrelle in one file: the packed application follows the last line of this script. The first start unpacks it, every
# other one looks whether all of it is still there.
# The version before reads this line of an update.
version=@VERSION@
packed=@SHA256@
lines=@LINES@
needs_node='Ondrelle needs Node.js 20.19 or newer. On Debian and Ubuntu this installs it: sudo apt install --no-install-recommends npm ca-certificates && sudo npm install --global node@22'

self=$(readlink -f -- "$0")
# While a version is tried, the one before it still stands in the place that it is to take.
APPIMAGE=${ONDRELLE_TRIAL_FOR:-$self}
copies=${XDG_CACHE_HOME:-$HOME/.cache}/Ondrelle/versions
part=$copies/unfinished
APPDIR=$copies/$version-$(printf %.12s "$packed")
export APPIMAGE APPDIR

# Takes a sentence for the user.
give_up() {
  echo "$1" >&2
  if [ -n "$ONDRELLE_TRIAL_FOR" ]; then
    # The version before this one tells it.
    echo "$1" >"$self.reason"
  elif [ ! -t 2 ]; then
    # Nobody sees the terminal of an application that was started from a menu.
    {
      if command -v zenity; then CHARSET=UTF-8 zenity --error --no-markup --title=Ondrelle --text="$1"
      elif command -v kdialog; then kdialog --error "$1"
      else notify-send --urgency=critical Ondrelle "$1" || xmessage "$1"
      fi
    } >/dev/null 2>&1
  fi
  exit 1
}

# A loaded update waits beside this file, which stays until the new version has come up and takes its place itself.
# Whatever else becomes of it, this version is there to go on.
next=${APPIMAGE%/*}/.${APPIMAGE##*/}.next
trial=${APPIMAGE%/*}/.${APPIMAGE##*/}.trial
cut_off=$trial.cut-off
longest_trial=180

try_update() {
  # Whoever starts the application meanwhile waits a moment for the outcome; then the running version gets this start.
  exec 7<"$self"
  flock --timeout 5 7
  [ $? = 1 ] && exec 7<&- && return
  [ "$self" -ef /proc/self/fd/7 ] || exec "$self" "$@"
  # Nobody has judged this trial: a power cut may have ended it. Had it frozen the computer, a third one would again.
  if [ -e "$trial" ] && [ ! -e "$cut_off" ]; then
    : >"$cut_off" && sync "$cut_off" && mv -n -- "$trial" "$next"
  fi
  # Somebody has put another version here since: what waits may be older.
  [ "$self" -nt "$next" ] && rm -f -- "$next"
  asked=
  if mv -f -- "$next" "$trial" 2>/dev/null; then
    ONDRELLE_TRIAL_FOR=$self "$trial" "$@" <&0 7<&- &
    new=$!
    trap 'asked=1; kill -TERM "$new"' HUP INT TERM
    seconds=0
    while [ -e "$trial" ] && kill -0 "$new" 2>/dev/null; do
      [ "$seconds" -lt "$longest_trial" ] || kill -KILL "$new"
      sleep 1
      seconds=$((seconds + 1))
    done
    [ -e "$trial" ] || { rm -f -- "$cut_off"; exec 7<&-; }
    while wait "$new"; code=$?; kill -0 "$new" 2>/dev/null; do :; done
    trap - HUP INT TERM
    [ -z "$asked" ] || mv -f -- "$trial" "$next" 2>/dev/null
    rm -f -- "$cut_off"
    [ -e "$trial" ] || exit "$code"
  fi
  if [ -e "$trial" ]; then
    failed=$(sed -n '/^version=/{s///p;q}' "$trial")
    export ONDRELLE_TAKEN_BACK="$failed $(cat "$trial.reason" 2>/dev/null)"
    echo "Ondrelle $failed did not start: $version goes on." >&2
    rm -f -- "$trial" "$trial.reason" "$cut_off"
  fi
  exec 7<&-
}

if [ -z "$ONDRELLE_TRIAL_FOR" ] && { [ -e "$next" ] || [ -e "$trial" ]; }; then
  try_update "$@"
fi

content() {
  tail -n "+$((lines + 1))" -- "$self"
}

intact() {
  (cd "$APPDIR" && b2sum --status --check files) 2>/dev/null
}

# Node.js is there in any case, other programs for it may not be.
inflate='process.stdin.pipe(require("zlib").createBrotliDecompress()).pipe(process.stdout)'

unpack() {
  rm -rf -- "$part" "$APPDIR"
  mkdir "$part" && content | "$node" -e "$inflate" | tar -xmf - -C "$part" && return
  rm -rf -- "$part"
  return 1
}

remove_unused_copies() {
  for copy in "$copies"/*; do
    [ "$copy" = "$APPDIR" ] || flock --nonblock "$copy" rm -rf -- "$copy"
  done
}

node=$(command -v node || command -v nodejs) || give_up "$needs_node"
mkdir -p -- "$copies" && (: >"$copies.lock") || give_up "Ondrelle cannot write to $copies."
exec 8>"$copies.lock"
flock 8
if ! intact; then
  [ "$(content | sha256sum)" = "$packed  -" ] || give_up "This file is damaged; download it again: $APPIMAGE"
  # On a full disk what other versions have unpacked makes room.
  unpack || { remove_unused_copies && unpack; } || give_up "Ondrelle could not be unpacked to $copies. Is the disk full?"
  "$node" -r "$part/require-node.cjs" -e 0 || give_up "$needs_node"
  mv -- "$part" "$APPDIR"
  remove_unused_copies
fi
# Held until the application ends: other versions leave its copy alone.
exec 9<"$APPDIR" 8>&-
flock --shared 9

exec "$node" "$APPDIR/resources/app/main/index.js" "$@"
