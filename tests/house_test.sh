#!/bin/bash
# The include check finds a forbidden arrow.
set -euo pipefail
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT
mkdir -p "$place/base" "$place/core"
printf 'base:\ncore: base\n' >"$place/folders.txt"
echo '#include "base/object.h"' >"$place/core/good.h"
tools/check_includes "$place"

echo '#include "core/good.h"' >"$place/base/bad.h"
if found=$(tools/check_includes "$place"); then
  echo "a forbidden include was let through"
  exit 1
fi
[[ $found == "src/base/bad.h:1: base may not include core/good.h" ]] || { echo "$found"; exit 1; }

mkdir "$place/core/dormant"
echo '#include "core/dormant/other.h"' | tee "$place/core/dormant/asleep.h" >"$place/core/awake.h"
rm "$place/base/bad.h"
found=$(tools/check_includes "$place" || true)
[[ $found == "src/core/awake.h:1: uses core/dormant/other.h, which is dormant" ]] || { echo "$found"; exit 1; }

# A second start waits while the first builds, but not while that plays.
(
  . tools/house.sh
  one_at_a_time "$place" bash -c '! flock --nonblock "$1" true' - "$place" || { echo "two could build at once"; exit 1; }
  flock --nonblock "$place" true || { echo "the folder stays locked after the build"; exit 1; }
)
