#!/bin/sh
place=$(dirname -- "$(readlink -f -- "$0")")
# Half of one version and half of another don't start: an update that is being installed comes first.
flock --shared "$place" true
exec node -r "$place/require-node.cjs" "$place/resources/app/main/index.js" "$@"
