# Sourced after house.sh by what needs Debian's packages without having them installed: ./test --arm and benches/nginx.

# unpack_packages ARCHITECTURE ROOT PACKAGE...: with all that they need, unless ROOT has them already.
unpack_packages() {
  mkdir -p "$2"
  one_at_a_time "$2" unpack_missing "$@"
}

unpack_missing() {
  local architecture=$1 root=$2 state=$2.apt file link
  shift 2
  [[ $(cat "$root/packages" 2>/dev/null) == "$*" ]] && return
  echo "Unpacking for $architecture: $*" >&2
  mkdir -p "$state/lists/partial" "$state/archives/partial"
  touch "$state/status"
  local apt=(apt-get -qq -o "APT::Architecture=$architecture" -o "APT::Architectures::=$architecture"
             -o "APT::Sandbox::User=$(id -un)" -o Debug::NoLocking=1 -o "Dir::State=$state"
             -o "Dir::State::status=$state/status" -o "Dir::Cache=$state")
  "${apt[@]}" update
  "${apt[@]}" install -y --download-only --no-install-recommends "$@"
  for file in "$state"/archives/*.deb; do dpkg-deb -x "$file" "$root"; done
  find "$root" -type l -lname '/*' | while read -r link; do ln -sfnr "$root$(readlink "$link")" "$link"; done
  rm -r "$state"
  echo "$*" >"$root/packages"
}
