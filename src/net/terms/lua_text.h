// Writes strings as Lua source.
#pragma once

#include <string>
#include <string_view>

namespace LuaText {

// Writes `text` in double quotes to `to`, which has room for MostQuoted bytes, and returns the end. Drops
// carriage returns; invalid UTF-8 becomes U+FFFD.
char* PutQuoted(char* to, std::string_view text);
constexpr std::size_t MostQuoted(std::size_t size) { return 3 * size + 2; }

void AppendQuoted(std::string& out, std::string_view text);

}  // namespace LuaText
