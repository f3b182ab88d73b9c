// Pieces of Lua source, written where `to` points. Each gives the place behind it.
#pragma once

#include <string>
#include <string_view>

namespace LuaText {

// Between double quotes, whatever the text holds. Without carriage returns; what is no UTF-8 becomes U+FFFD.
char* PutQuoted(char* to, std::string_view text);
constexpr std::size_t MostQuoted(std::size_t size) { return 3 * size + 2; }

void AppendQuoted(std::string& out, std::string_view text);

}  // namespace LuaText
