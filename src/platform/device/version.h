// A dotted version number of two to four parts: major.minor[.build[.revision]]. Compared part by part; a part
// that is absent comes before 0, so 1.2 < 1.2.0.
#pragma once

#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

struct Version {
  int Major = 0, Minor = 0, Build = -1, Revision = -1;  // -1: absent

  // Blanks round a part are allowed. Parse throws std::invalid_argument where TryParse gives none.
  static std::optional<Version> TryParse(std::string_view text);
  static Version Parse(std::string_view text);
  std::string ToString() const;  // with the parts it has

  friend auto operator<=>(const Version&, const Version&) = default;
};

}  // namespace platform
