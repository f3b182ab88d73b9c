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
