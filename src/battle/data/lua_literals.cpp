#include "battle/data/lua_literals.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "base/utf.h"

namespace BattleNew::LuaLiteral {
namespace {

char* Copy(char* to, std::string_view text) { return std::ranges::copy(text, to).out; }

template <class T>
char* PutFraction(char* to, T value) {
  if (std::isnan(value)) return Copy(to, "(0/0)");
  if (std::isinf(value)) return Copy(to, value < 0 ? "(-1/0)" : "(1/0)");
  // Small whole numbers are common, and far faster to write as int.
  if (value >= 1 && value < T(1e7) && T(int(value)) == value) return Put(to, int(value));
  thread_local std::string digits;
  digits.clear();
  return Copy(to, platform::PutNumber(digits, value));
}

}  // namespace

char* Put(char* to, float value) { return PutFraction(to, value); }
char* Put(char* to, double value) { return PutFraction(to, value); }

char* PutText(char* to, std::string_view text) {
  *to++ = '"';
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t start = at;
    const char32_t point = platform::NextCodePoint(text, at);
    if (point < 32 || point == 127) {
      *to++ = '\\';
      for (const unsigned place : {100, 10, 1}) *to++ = char('0' + point / place % 10);
      continue;
    }
    if (point == '"' || point == '\\') *to++ = '\\';
    to = Copy(to, point == 0xFFFD ? "\uFFFD" : text.substr(start, at - start));
  }
  *to++ = '"';
  return to;
}

}  // namespace BattleNew::LuaLiteral
