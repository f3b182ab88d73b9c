// Values as Lua source that loads in an empty environment and gives back exactly them, whatever they hold.
// Each is written where `to` points, and gives the place behind it.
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
// The shortest digits that read back. What has no digits is an expression: (0/0), (1/0), (-1/0).
char* Put(char* to, float value);
char* Put(char* to, double value);
// Control characters as \010; what is no UTF-8 becomes U+FFFD.
char* PutText(char* to, std::string_view text);

}  // namespace BattleNew::LuaLiteral
