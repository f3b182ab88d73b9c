// Writes values as Lua literals that read back as exactly these values, also in an empty environment. Each
// function writes at `to`, which needs room for kMostNumber or MostText characters, and returns the position
// after it.
#pragma once

#include <charconv>
#include <concepts>
#include <string_view>

namespace BattleNew::LuaLiteral {

constexpr std::size_t kMostNumber = 32;
constexpr std::size_t MostText(std::size_t size) { return 4 * size + 2; }

template <std::integral T>
char* Put(char* to, T value) {
  return std::to_chars(to, to + kMostNumber, value).ptr;
}
// The shortest digits that read back. NaN and infinities are written as (0/0), (1/0), (-1/0).
char* Put(char* to, float value);
char* Put(char* to, double value);
// Control characters as \010; what is no UTF-8 becomes U+FFFD.
char* PutText(char* to, std::string_view text);

}  // namespace BattleNew::LuaLiteral
