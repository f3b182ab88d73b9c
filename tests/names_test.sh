#!/bin/bash
# names_test.sh CLASSES: nothing may go or change that docs/script_names.txt lists, since scripts in the field use it.
# New names are safe from then on when this has added them:
#   build/classes '' | cat - docs/script_names.txt | LC_ALL=C sort -u -o docs/script_names.txt
# After a change that no script can mind, such as a member that they may now set, delete its old line there by hand.
set -euo pipefail
export LC_ALL=C
gone=$("$1" '' | sort -u | comm -13 - docs/script_names.txt)
[[ ! $gone ]] || { echo "Gone or changed, though docs/script_names.txt promises it to scripts:"; echo "$gone"; exit 1; }
