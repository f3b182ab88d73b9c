/*
 * Quotes text in one pass, copying whole UTF-8 characters and escaping quotes, backslashes and
 * newlines.
 */
#include "net/terms/lua_text.h"

#include <algorithm>

#include "base/utf.h"

char* LuaText::PutQuoted(char* to, std::string_view text) {
  *to++ = '"';
  for (std::size_t i = 0; i < text.size();) {
    const char c = text[i];
    if (static_cast<unsigned char>(c) >= 0x80) {
      const std::size_t start = i;
      // A genuine U+FFFD is three bytes long, so only a step of one byte means malformed input.
      // That byte grows to three, hence the factor in MostQuoted.
      const bool malformed = platform::NextCodePoint(text, i) == 0xFFFD && i == start + 1;
      const std::string_view character = malformed ? "\uFFFD" : text.substr(start, i - start);
      to = std::copy(character.begin(), character.end(), to);
      continue;
    }
    ++i;
    if (c == '\r') continue;
    if (c == '"' || c == '\\' || c == '\n') *to++ = '\\';
    *to++ = c == '\n' ? 'n' : c;
  }
  *to++ = '"';
  return to;
}

void LuaText::AppendQuoted(std::string& out, std::string_view text) {
  // Makes room for the worst case, then cuts off what wasn't used.
  const std::size_t size = out.size();
  out.resize(size + MostQuoted(text.size()));
  out.resize(std::size_t(PutQuoted(out.data() + size, text) - out.data()));
}
