// Lower case for names and keys, in which only A to Z count as capitals.
#pragma once

#include <string>
#include <string_view>

namespace TolvekCore {

inline std::string AsciiLower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) c = c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c;
  return lower;
}

}  // namespace TolvekCore
