# Sourced by ./run, ./test and ./bench: packages and the build.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

need_packages() {
  local missing=() package
  for package in $(grep -v '^#' tools/packages.txt); do
    dpkg-query -W -f='${db:Status-Abbrev}' "$package" 2>/dev/null | grep -q '^ii' || missing+=("$package")
  done
  ((${#missing[@]} == 0)) && return
  echo "Installing: ${missing[*]}"
  local root=()
  ((EUID == 0)) || root=(sudo)
  "${root[@]}" apt-get update -qq
  "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# Keeps what ninja says in the log. On a terminal one line counts along; elsewhere one line says what is going on.
show_progress() {
  local line steps=0
  while IFS= read -r line; do
    echo "$line" >>"$1"
    [[ $line =~ ^\[([0-9]+/[0-9]+)\]\ (Building|Linking) ]] || continue
    if [[ -t 2 ]]; then
      printf '\rBuilding: %s' "${BASH_REMATCH[1]}" >&2
    elif ((!steps)); then
      echo "Building: ${BASH_REMATCH[1]#*/} steps" >&2
    fi
    steps=1
  done
  if [[ -t 2 ]] && ((steps)); then printf '\r\033[K' >&2; fi
}

# build FOLDER [CMAKE OPTION...] -- TARGET...: prints its progress and what goes wrong.
build() {
  local folder=$1 options=() log
  shift
  while (($#)) && [[ $1 != -- ]]; do options+=("$1"); shift; done
  shift
  need_packages
  mkdir -p "$folder"
  log=$folder/build.log
  export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros
  if ! { cmake -G Ninja -B "$folder" -DCMAKE_CXX_COMPILER=clang++-19 -DCMAKE_CXX_COMPILER_LAUNCHER=ccache \
           -DCMAKE_EXE_LINKER_FLAGS=-fuse-ld=mold "${options[@]}" >"$log" 2>&1 &&
         ninja -C "$folder" "$@" 2>&1 | show_progress "$log"; }; then
    grep -vE '^\[[0-9]+/[0-9]+\]' "$log" | tail -n 60
    echo "The build failed; all it said is in $log"
    return 1
  fi
}
