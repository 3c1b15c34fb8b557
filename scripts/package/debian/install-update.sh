#!/bin/sh
# Puts another version of Ondrelle in this one's place. The application has it run as root by `pkexec`, which first asks
# the person, and gives it the file with its SHA-512. What goes wrong is said on the standard error, of which the
# application keeps a record.
place=$(dirname -- "$(readlink -f -- "$0")")
own=$(mktemp -d) || exit 1
trap 'rm -rf -- "$own"' EXIT

# What any program of the person could still exchange is never installed.
cp -- "$1" "$own/ondrelle.deb" || exit 1
if ! echo "$2  $own/ondrelle.deb" | sha512sum --status --check ||
  [ "$(dpkg-deb --field "$own/ondrelle.deb" Package)" != ondrelle ]; then
  echo "The update was changed after it had been checked." >&2
  exit 1
fi

# The application may still be kept from ending, and then ends without an order.
echo ready
read -r order
[ "$order" = install ] || exit 0
exec 9<"$place"
flock 9
echo installing
# Its files may go as soon as it has.
cat >/dev/null
DEBIAN_FRONTEND=noninteractive apt-get install --yes --no-remove --option DPkg::Lock::Timeout=120 "$own/ondrelle.deb" >&2
