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

# build FOLDER [CMAKE OPTION...] -- TARGET...: prints only what goes wrong.
build() {
  local folder=$1 options=() log
  shift
  while (($#)) && [[ $1 != -- ]]; do options+=("$1"); shift; done
  shift
  need_packages
  mkdir -p "$folder"
  log=$folder/build.log
  export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1
  if ! { cmake -G Ninja -B "$folder" -DCMAKE_CXX_COMPILER=clang++-19 -DCMAKE_CXX_COMPILER_LAUNCHER=ccache \
           -DCMAKE_EXE_LINKER_FLAGS=-fuse-ld=mold "${options[@]}" && ninja -C "$folder" "$@"; } >"$log" 2>&1; then
    grep -vE '^\[[0-9]+/[0-9]+\]' "$log" | tail -n 60
    echo "The build failed; all it said is in $log"
    return 1
  fi
}
