# Sourced by ./test --arm: Debian's packages for 64-bit Arm, unpacked below the build folder. Nothing of them is
# installed on the machine.

# unpack_arm_packages ROOT PACKAGE...: with all that they need; at once when ROOT has them already.
unpack_arm_packages() {
  local root=$1 state=$1.apt file link
  shift
  [[ $(cat "$root/packages" 2>/dev/null) == "$*" ]] && return
  echo "Unpacking for Arm: $*"
  mkdir -p "$root" "$state/lists/partial" "$state/archives/partial"
  touch "$state/status"
  local apt=(apt-get -qq -o APT::Architecture=arm64 -o APT::Architectures::=arm64 -o "APT::Sandbox::User=$(id -un)"
             -o Debug::NoLocking=1 -o "Dir::State=$state" -o "Dir::State::status=$state/status" -o "Dir::Cache=$state")
  "${apt[@]}" update
  "${apt[@]}" install -y --download-only --no-install-recommends "$@"
  for file in "$state"/archives/*.deb; do dpkg-deb -x "$file" "$root"; done
  find "$root" -type l -lname '/*' | while read -r link; do ln -sfnr "$root$(readlink "$link")" "$link"; done
  rm -r "$state"
  echo "$*" >"$root/packages"
}
