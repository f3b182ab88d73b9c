#!/bin/bash
# names_test.sh CLASSES: nothing may go or change that docs/script_names.txt lists, since scripts in the field use it.
# New names are safe from then on when this has added them:
#   build/classes '' | cat - docs/script_names.txt | LC_ALL=C sort -u -o docs/script_names.txt
# After a change that no script can mind, such as a member that they may now set, first delete its old line by hand.
set -euo pipefail
export LC_ALL=C
names=$("$1" '' | sort -u)
# An enumeration may grow at its end: "(Low, High)" is still true of "(Low, High, Highest)".
has_grown() { [[ $1 == *": "*" ("* ]] && grep -qx "${1%%)*}, .*)${1#*)}" <<<"$names"; }
gone=$(comm -13 - docs/script_names.txt <<<"$names" |
  while IFS= read -r line; do has_grown "$line" || echo "$line"; done)
[[ ! $gone ]] || {
  echo "Gone or changed, though docs/script_names.txt promises it to scripts (see tests/names_test.sh):"
  echo "$gone"
  exit 1
}
