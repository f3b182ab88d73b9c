/*
 * Formats numbers, cuts and rebuilds UTF-8 text, and changes the case of single UTF-16 units.
 * Split and Replace walk forward alike: they find a match, use the text before it and drop both
 * from the view. Trim reads a whole code point at either end and lets IsWhiteSpace judge it.
 */
#include "core/text.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace TolvekCore {

std::string& StringBuilderExtension::OptimizeAppend(std::string& builder, double value, int decimalPlaces) {
  if (decimalPlaces < 0 || !std::isfinite(value)) return platform::PutNumber(builder, value);
  char digits[512];
  const auto format = std::chars_format::fixed;
  // The longest double has 309 digits before the point; with a sign, the point and 127 decimals
  // that makes 438 characters, which fit in digits.
  decimalPlaces = std::min(decimalPlaces, 127);
  return builder.append(digits, std::to_chars(digits, std::end(digits), value, format, decimalPlaces).ptr);
}

std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
  if (separator.empty()) throw std::invalid_argument("no separator to split at");
  std::vector<std::string_view> parts;
  for (std::size_t at; (at = text.find(separator)) != text.npos; text.remove_prefix(at + separator.size()))
    parts.push_back(text.substr(0, at));
  // What follows the last match is a part even when empty: "a," split at "," gives two parts, and
  // an empty text gives one.
  parts.push_back(text);
  return parts;
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
  if (what.empty()) throw std::invalid_argument("no text to replace");
  std::string result;
  for (std::size_t at; (at = text.find(what)) != text.npos; text.remove_prefix(at + what.size()))
    result.append(text, 0, at).append(with);
  return result.append(text);
}

std::string_view Trim(std::string_view text) {
  while (!text.empty()) {
    std::size_t next = 0;
    if (!IsWhiteSpace(platform::NextCodePoint(text, next))) break;
    text.remove_prefix(next);
  }
  while (!text.empty()) {
    // Steps back over continuation bytes to the lead byte of the last code point: two steps for
    // U+3000, which is E3 80 80.
    std::size_t last = text.size() - 1;
    while (last > 0 && (text[last] & 0xC0) == 0x80) --last;
    std::size_t next = last;
    if (!IsWhiteSpace(platform::NextCodePoint(text, next))) break;
    text.remove_suffix(text.size() - last);
  }
  return text;
}

namespace {
// A language's own rules (the Turkish i) must not change what is equal.
const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);

char16_t Changed(char16_t unit, wint_t (*change)(wint_t, locale_t)) {
  const auto changed = char16_t(change(unit, letters));
  // The Kelvin sign U+212A has the ASCII "k" as its small letter, so it stays as it is.
  return changed < 0x80 && unit >= 0x80 ? unit : changed;
}
}  // namespace

char16_t ToUpper(char16_t unit) { return Changed(unit, towupper_l); }
char16_t ToLower(char16_t unit) { return Changed(unit, towlower_l); }

bool IsWhiteSpace(char32_t point) {
  return point == ' ' || (point >= 9 && point <= 13) || point == 0x85 || point == 0xA0 || point == 0x1680 ||
         (point >= 0x2000 && point <= 0x200A) || point == 0x2028 || point == 0x2029 || point == 0x202F ||
         point == 0x205F || point == 0x3000;
}

}  // namespace TolvekCore
