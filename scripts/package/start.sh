#!/bin/sh
# Ondrelle in one file: the packed application follows the last line of this script. The first start unpacks it, every
# other one looks whether all of it is still there.
version=@VERSION@
packed=@SHA256@
lines=@LINES@
needs_node='Ondrelle needs Node.js 20.19 or newer.'

APPIMAGE=$(readlink -f -- "$0")
copies=${XDG_CACHE_HOME:-$HOME/.cache}/Ondrelle/versions
part=$copies/unfinished
APPDIR=$copies/$version-$(printf %.12s "$packed")
export APPIMAGE APPDIR
# The version that an update has replaced; it stays until the new one has come up.
previous=${APPIMAGE%/*}/.${APPIMAGE##*/}.previous
# An update was cut off before it replaced anything: both names are one file.
[ "$previous" -ef "$APPIMAGE" ] && rm -f -- "$previous"

go_back() {
  echo "Ondrelle $version did not start: the version before it takes its place again." >&2
  export ONDRELLE_TAKEN_BACK="$version"
  mv -f -- "$previous" "$APPIMAGE" && exec "$APPIMAGE" "$@"
}

# Takes a sentence for the user, and the arguments of this start.
give_up() {
  echo "$1" >&2
  sentence=$1
  shift
  [ -e "$previous" ] && go_back "$@"
  # Nobody sees the terminal of an application that was started from a menu.
  [ -t 2 ] || zenity --error --title=Ondrelle --text="$sentence" 2>/dev/null || kdialog --error "$sentence" 2>/dev/null
  exit 1
}

content() {
  tail -n "+$((lines + 1))" -- "$APPIMAGE"
}

intact() {
  (cd "$APPDIR" && sha256sum --status --check files) 2>/dev/null
}

unpack() {
  rm -rf -- "$part" "$APPDIR"
  mkdir "$part" && content | tar -xzmf - -C "$part"
}

remove_unused_copies() {
  for copy in "$copies"/*; do
    [ "$copy" = "$APPDIR" ] || flock --nonblock "$copy" rm -rf -- "$copy"
  done
}

node=$(command -v node || command -v nodejs) || give_up "$needs_node" "$@"
mkdir -p -- "$copies" && (: >"$copies.lock") || give_up "Ondrelle cannot write to $copies." "$@"
exec 8>"$copies.lock"
flock 8
if ! intact; then
  [ "$(content | sha256sum)" = "$packed  -" ] || give_up "This file is damaged; download it again: $APPIMAGE" "$@"
  unpack || give_up "Ondrelle could not be unpacked to $copies. Is the disk full?" "$@"
  "$node" -r "$part/require-node.cjs" -e 0 || give_up "$needs_node" "$@"
  mv -- "$part" "$APPDIR"
  remove_unused_copies
fi
# Held until the application ends: other versions leave its copy alone.
exec 9<"$APPDIR" 8>&-
flock --shared 9

set -- "$APPDIR/resources/app/main/index.js" "$@"
[ -e "$previous" ] || exec "$node" "$@"

# The first start of an update: should it fail, the version before it goes on.
"$node" "$@" <&0 &
host=$!
trap 'kill -TERM "$host"' HUP TERM
trap : INT
while wait "$host"; code=$?; kill -0 "$host" 2>/dev/null; do :; done
shift
[ "$code" != 0 ] && [ -e "$previous" ] && go_back "$@"
exit "$code"
