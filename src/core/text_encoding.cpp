/*
 * Turns the program's UTF-8 text into the bytes of a chosen encoding and back. Both ways, the
 * UTF-16 encodings share one path through 16-bit units, with the bytes of each unit swapped for
 * big-endian. Decode replaces malformed input instead of failing, and neither direction adds or
 * removes a byte-order mark.
 */
#include "core/text_encoding.h"

#include "base/bytes.h"
#include "base/utf.h"

namespace TolvekCore {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

// Half of a surrogate pair: no valid character, though strings in the program may hold one.
bool IsSurrogate(char32_t point) { return point >= 0xD800 && point < 0xE000; }

std::string WithoutMalformed(std::string_view bytes) {
  std::string text;
  text.reserve(bytes.size());
  std::size_t good = 0;  // start of the well-formed bytes not yet copied
  for (std::size_t at = 0; at < bytes.size();) {
    const std::size_t start = at;
    const char32_t point = platform::NextCodePoint(bytes, at);
    // A surrogate written as UTF-8 loses only its first byte here, and the scan resumes at the
    // next one. A U+FFFD that took more than one byte really stands in the text, so it stays in
    // the run of good bytes.
    if (IsSurrogate(point))
      at = start + 1;
    else if (point != kReplacement || at - start > 1)
      continue;
    text += bytes.substr(good, start - good);
    platform::PutUtf8(text, kReplacement);
    good = at;
  }
  return text += bytes.substr(good);
}

void ReplaceLoneSurrogates(std::u16string& units) {
  for (std::size_t i = 0; i < units.size(); ++i) {
    // The top six bits tell the halves apart: 0x36 is D800 to DBFF, 0x37 is DC00 to DFFF. A pair
    // is skipped whole, or its second half would count as lone.
    const bool isPair = i + 1 < units.size() && units[i] >> 10 == 0x36 && units[i + 1] >> 10 == 0x37;
    if (isPair)
      ++i;
    else if (IsSurrogate(units[i]))
      units[i] = char16_t(kReplacement);
  }
}

}  // namespace

std::string Encode(std::string_view text, TextEncoding encoding) {
  if (encoding == TextEncoding::Utf8) return std::string(text);
  std::string bytes;
  for (const char16_t unit : platform::ToUtf16(text))
    platform::Put(bytes, encoding == TextEncoding::Utf16 ? unit : platform::SwapBytes(unit));
  return bytes;
}

std::string Decode(std::string_view bytes, TextEncoding encoding) {
  if (encoding == TextEncoding::Utf8) return WithoutMalformed(bytes);
  std::u16string units;
  platform::Reader in(bytes);
  while (in.Left() > 1) {
    const auto unit = in.Get<char16_t>();
    units += encoding == TextEncoding::Utf16 ? unit : platform::SwapBytes(unit);
  }
  // An odd byte at the end becomes one U+FFFD: five bytes give two units and the mark.
  if (in.Left()) units += char16_t(kReplacement);
  ReplaceLoneSurrogates(units);
  return platform::ToUtf8(units);
}

std::string_view ByteOrderMark(TextEncoding encoding) {
  switch (encoding) {
    case TextEncoding::Utf8:
      return "\xEF\xBB\xBF";
    case TextEncoding::Utf16:
      return "\xFF\xFE";
    case TextEncoding::BigEndianUtf16:
      return "\xFE\xFF";
  }
  return {};
}

}  // namespace TolvekCore
