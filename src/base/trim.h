// Cutting off what is not wanted at a text's ends. White space of every alphabet: see core/text.h.
#pragma once

#include <algorithm>
#include <string_view>

namespace platform {

constexpr std::string_view TrimEnd(std::string_view text, char unwanted) {  // all of them
  return text.substr(0, text.find_last_not_of(unwanted) + 1);
}

constexpr std::string_view TrimBlanks(std::string_view text) {  // and line ends, on both sides
  constexpr std::string_view kBlanks = " \t\r\n";
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

}  // namespace platform
