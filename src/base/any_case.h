// Comparing names without regard to case. Only A to Z count as capitals, whatever the locale.
#pragma once

#include <algorithm>
#include <string_view>

namespace platform {

constexpr bool SameInAnyCase(char a, char b) {
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; };
  return lower(a) == lower(b);
}

inline bool EqualsInAnyCase(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, SameInAnyCase);
}

inline bool ContainsInAnyCase(std::string_view text, std::string_view piece) {  // false for an empty piece
  return !std::ranges::search(text, piece, SameInAnyCase).empty();
}

}  // namespace platform
