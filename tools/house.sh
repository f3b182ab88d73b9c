# Sourced by ./run, ./test and ./bench: packages, the build, and the tour.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# What Ctrl-C stops has not failed, even if it exits with an error.
stopped() {
  echo $'\nStopped' >&2
  exit 130
}
trap stopped INT

# answer_help ARGUMENT...: the head of the script that was called says how to use it.
answer_help() {
  [[ ${1:-} != --help && ${1:-} != -h ]] || { sed -n '2,/^[^#]/s/^# //p' "${0##*/}"; exit; }
}

# one_at_a_time PATH COMMAND...: runs COMMAND, while others that want to work in PATH wait.
one_at_a_time() {
  {
    flock -n 9 || { echo "Another start is at work in $1: waiting for it" >&2; flock 9; }
    "${@:2}"
  } 9<"$1"
}

# Prints the output of apt and ninja without their progress: on a terminal one line counts that along,
# elsewhere one line names each kind of work.
show_progress() {
  trap '' INT  # both may still print something
  local line told=
  sed -uE 's/^dlstatus:.*:([0-9]+)\.[0-9]+:.*/\aFetching packages: \1 %/
           s/^pmstatus:.*:([0-9]+)\.[0-9]+:.*/\aInstalling packages: \1 %/
           s/^Waiting.*(process .*)\.\.\..*/\aWaiting for another apt: \1/
           s/^\[([0-9]+\/[0-9]+)\] (Building|Linking).*/\aBuilding: \1/
           /^\[.*\/.*\]/d' | while IFS= read -r line; do
    if [[ $line != $'\a'* ]]; then
      echo "$line"
    elif [[ -t 2 ]]; then
      printf '\033[K%s\r' "${line:1}" >&2
    elif [[ ${line%%:*} != "$told" ]]; then
      told=${line%%:*}
      echo "${told:1}" >&2
    fi
  done
  if [[ -t 2 ]]; then printf '\033[K' >&2; fi
}

# need_packages [PACKAGE...]: installs what is missing of tools/packages.txt, and of these.
need_packages() { one_at_a_time tools/packages.txt install_missing "$@"; }

install_missing() {
  local missing root=() said
  missing=$(comm -13 <(dpkg-query -W -f='${db:Status-Abbrev}${Package}\n' | sed -n 's/^.i *//p' | sort) \
                     <({ grep -v '^#' tools/packages.txt; echo "$@"; } | tr ' ' '\n' | sort -u) | xargs)
  [[ $missing ]] || return 0
  echo "Installing: $missing"
  ((EUID == 0)) || root=(sudo)
  # One command, so that sudo asks once. The installation may work although the update has failed.
  said=$("${root[@]}" bash -c '
    apt=(env DEBIAN_FRONTEND=noninteractive apt-get -qy -o APT::Status-Fd=1 -o DPkg::Lock::Timeout=600
         -o APT::Keep-Downloaded-Packages=false)
    exec 2>&1
    "${apt[@]}" update
    "${apt[@]}" install --no-install-recommends "$@"' - $missing | show_progress) && return
  grep -E '^(E|dpkg):' <<<"$said" | head -n 5 || true
  echo "Packages are missing. Start again when that is mended, or let an administrator run:"
  echo "apt-get install $missing"
  return 1
}

# try_writing FOLDER: fails with the reason if the disk is full or the folder is another user's. What cmake and ninja
# say then hides it.
try_writing() {
  local status=0
  dd if=/dev/zero of="$1/trial" bs=1M count=8 status=none || status=1
  rm -f "$1/trial"
  return "$status"
}

# build FOLDER [CMAKE OPTION...] -- TARGET...: prints its progress and what goes wrong.
build() {
  mkdir -p "$1"
  try_writing "$1"
  need_packages
  one_at_a_time "$1" make_targets "$@"
}

make_targets() {
  local folder=$1 log=$1/build.log options=()
  shift
  while [[ $1 != -- ]]; do options+=("$1"); shift; done
  shift
  # A cache from another folder does not hold, if this one was moved or copied.
  [[ $(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null) -ef . ]] || options+=(--fresh)
  export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1
  if ! { cmake -G Ninja -B "$folder" -DCMAKE_CXX_COMPILER=clang++-19 -DCMAKE_CXX_COMPILER_LAUNCHER=ccache \
           -DCMAKE_EXE_LINKER_FLAGS=-fuse-ld=mold "${options[@]}" >"$log" 2>&1 &&
         ninja -C "$folder" "$@" 2>&1 | show_progress >>"$log"; }; then
    ! grep -q '^ninja: build stopped: interrupted' "$log" || stopped  # this shell may not get the signal
    sed -E '/^(-- |ccache |: && )/d' "$log" | tail -n 60  # without cmake's status lines and the long commands
    echo "The build failed; all it said is in $log"
    try_writing "$folder"
    return 1
  fi
}

# play_tour FOLDER CLIENT OPTION...: prints the steps as the finger takes them. The game's log lies in FOLDER, and is
# shown after a failure.
play_tour() {
  local log=$1/log.txt
  mkdir -p "$1"
  "${@:2}" 2>&1 | {
    trap '' INT  # the game may still print something
    tee "$log" | sed -nu '/^tour:/p'
  } && return
  cat "$log"
  return 1
}
