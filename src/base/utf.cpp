/*
 * Decodes UTF-8 one code point at a time and encodes it again. NextCodePoint is the single decoder
 * under ToUtf16 and Utf16Length, so the length counted matches the units produced. ToUtf8 goes the
 * other way, joining surrogate pairs before PutUtf8 writes the bytes.
 */
#include "base/utf.h"

namespace platform {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

// 0 for bytes that can't start a sequence: continuations, 0xC0 and 0xC1, which give only overlong
// forms, and those from 0xF5, which pass 0x10FFFF.
int SequenceLength(unsigned char first) {
  if (first < 0x80) return 1;
  if (first >= 0xC2 && first < 0xE0) return 2;
  if (first >= 0xE0 && first < 0xF0) return 3;
  if (first >= 0xF0 && first < 0xF5) return 4;
  return 0;
}

}  // namespace

// `at` must be below text.size(). A failure skips one byte, so the next one is tried as a start
// itself.
char32_t NextCodePoint(std::string_view text, std::size_t& at) {
  const auto first = static_cast<unsigned char>(text[at]);
  const int length = SequenceLength(first);
  if (length == 1) return ++at, first;
  if (length == 0 || text.size() - at < std::size_t(length)) return ++at, kReplacement;

  char32_t point = first & (0x7F >> length);
  for (int i = 1; i < length; ++i) {
    const auto next = static_cast<unsigned char>(text[at + std::size_t(i)]);
    if ((next & 0xC0) != 0x80) return ++at, kReplacement;
    point = point << 6 | (next & 0x3F);
  }
  static constexpr char32_t kLeast[] = {0, 0, 0x80, 0x800, 0x10000};
  // E0 80 80 decodes to 0, below the 0x800 that three bytes need, and is refused.
  if (point < kLeast[length] || point > 0x10FFFF) return ++at, kReplacement;
  at += std::size_t(length);
  return point;
}

void PutUtf8(std::string& out, char32_t point) {
  if (point < 0x80) {
    out += char(point);
    return;
  }
  if (point >= 0x10000) {
    out += char(0xF0 | point >> 18);
    out += char(0x80 | (point >> 12 & 0x3F));
  } else if (point >= 0x800) {
    out += char(0xE0 | point >> 12);
  } else {
    out += char(0xC0 | point >> 6);
  }
  if (point >= 0x800) out += char(0x80 | (point >> 6 & 0x3F));
  out += char(0x80 | (point & 0x3F));
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string units;
  units.reserve(text.size());
  for (std::size_t at = 0; at < text.size();) {
    const char32_t point = NextCodePoint(text, at);
    if (point < 0x10000) {
      units += char16_t(point);
    } else {
      // 0xD7C0 is 0xD800 - (0x10000 >> 10): U+1F600 becomes 0xD83D, 0xDE00.
      units += char16_t(0xD7C0 + (point >> 10));
      units += char16_t(0xDC00 | (point & 0x3FF));
    }
  }
  return units;
}

std::string ToUtf8(std::u16string_view text) {
  std::string out;
  out.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    char32_t point = text[i];
    const bool pair =
        point >= 0xD800 && point < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
    if (pair) point = 0x10000 + ((point - 0xD800) << 10) + (text[++i] - 0xDC00u);
    PutUtf8(out, point);
  }
  return out;
}

std::size_t Utf16Length(std::string_view text) {
  std::size_t length = 0;
  // The comparison adds the second unit of a pair; the loop adds the first.
  for (std::size_t at = 0; at < text.size(); ++length) length += NextCodePoint(text, at) >= 0x10000;
  return length;
}

}  // namespace platform
