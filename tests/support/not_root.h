// Root may read, write and delete everything: what the system refuses to others is tested as somebody else,
// who owns the named folders, but nothing that lies in them.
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
