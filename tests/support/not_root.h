// Root may read, write and delete everything. While a NotRoot lives, a test started by root runs as another
// user, who owns the folders `homes` but nothing in them.
#pragma once

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <initializer_list>
#include <stdexcept>
#include <string>

namespace platform {

struct NotRoot {
  explicit NotRoot(std::initializer_list<std::string> homes) {
    constexpr uid_t kNobody = 65534;
    if (!isRoot) return;
    const auto give = [](const std::string& home) { return ::chown(home.c_str(), kNobody, -1) == 0; };
    if (!std::ranges::all_of(homes, give) || ::seteuid(kNobody) != 0)
      throw std::runtime_error("root can't become another user");
  }
  ~NotRoot() {
    if (isRoot && ::seteuid(0) != 0) std::abort();
  }
  const bool isRoot = ::geteuid() == 0;
};

}  // namespace platform
