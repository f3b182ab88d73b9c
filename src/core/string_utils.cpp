/*
 * Hashes, compares and changes UTF-8 text by its UTF-16 units, and cuts byte order marks and
 * unifies line ends. The hashes have base 31 and take ASCII eight characters at a time, with Exact
 * or Lower deciding whether case counts. IEquals, IIndexOf and WrapMatches compare upper-case
 * UTF-16 copies, while IStartsWith and IEndsWith compare bytes and ignore case only for A to Z.
 * The TrimBom functions copy nothing: their results point into the caller's data.
 */
#include "core/string_utils.h"

#include <cstring>

#include "base/hash.h"

namespace TolvekCore::StringUtils {
namespace {

// ---- hashes ----

constexpr std::uint64_t kTopBits = 0x8080808080808080;  // none is set in eight ASCII characters

// Exact and Lower are the choices for Fold. Eight and One must treat a character alike, or the
// hash would depend on which path of Hash it took.
struct Exact {
  static std::uint64_t Eight(std::uint64_t chars) { return chars; }
  static char16_t One(char16_t unit) { return unit; }
};
struct Lower {
  static std::uint64_t Eight(std::uint64_t chars) {  // top bits mark characters from 'A' on, not above 'Z'
    // 'A' is 0x41 and reaches 0x80 with 0x3F added; 'Z' is 0x5A and stays at 0x7F with 0x25, while
    // the next character reaches 0x80. The marked bit 0x80 shifted by 2 is 0x20, the distance to
    // the small letter. ASCII input keeps the sums from carrying into the next byte.
    const std::uint64_t fromA = chars + 0x3F3F3F3F3F3F3F3F, aboveZ = chars + 0x2525252525252525;
    return chars + ((fromA & ~aboveZ & kTopBits) >> 2);
  }
  static char16_t One(char16_t unit) { return unit >= 'A' && unit <= 'Z' ? unit + 32 : unit; }
};

std::uint64_t Load(const char* eight) {
  std::uint64_t chars;
  // Copied because the text may start at any address, aligned or not.
  std::memcpy(&chars, eight, 8);
  return chars;
}

// Eight ASCII characters at a step: neighbours are joined to pairs, pairs to fours, fours to the hash.
template <class Fold>
std::uint32_t AddEight(std::uint32_t hash, std::uint64_t chars) {
  constexpr std::uint64_t kPairs = 0x00FF00FF00FF00FF, kFours = 0x0000FFFF0000FFFF;
  constexpr std::uint32_t k31ToThe4 = 31 * 31 * 31 * 31;
  chars = Fold::Eight(chars);
  // The first character is in the lowest byte, so "ab" gives 97 * 31 + 98 = 3105. A pair is at
  // most 127 * 32 = 4064 and fits its 16 bits, and four characters fit 32 bits, so neighbours
  // never mix.
  chars = (chars & kPairs) * 31 + (chars >> 8 & kPairs);
  chars = (chars & kFours) * (31 * 31) + (chars >> 16 & kFours);
  // The low half holds the first four characters and so gets the higher power of 31. Overflow
  // wraps, as it does when adding one at a time.
  return hash * (k31ToThe4 * k31ToThe4) + (std::uint32_t(chars) * k31ToThe4 + std::uint32_t(chars >> 32));
}

// Made fast, since every look-up of an asset or sheet needs it.
template <class Fold>
std::int32_t Hash(std::string_view text) {
  std::uint32_t hash = 0;
  std::size_t at = 0;
  const std::size_t odd = text.size() % 8;
  if (odd && text.size() > 8) {  // goes first, after zeros, which add nothing
    // With 11 characters, odd is 3 and the shift by 40 leaves the first three behind five zeros;
    // the other eight then fill one whole step. Load reads eight bytes, hence the size check
    // above.
    const std::uint64_t chars = Load(text.data()) << (64 - 8 * odd);
    if (!(chars & kTopBits)) {
      hash = AddEight<Fold>(0, chars);
      at = odd;
    }
  }
  const auto add = [&](char32_t unit) { hash = hash * 31 + Fold::One(char16_t(unit)); };
  while (at < text.size()) {
    if (text.size() - at >= 8 && !(Load(text.data() + at) & kTopBits)) {
      hash = AddEight<Fold>(hash, Load(text.data() + at));
      at += 8;
    } else if (const auto first = static_cast<unsigned char>(text[at]); first < 0x80) {
      add(first);
      ++at;
    } else {
      const char32_t point = platform::NextCodePoint(text, at);
      // Characters beyond 16 bits count as two surrogates: U+1F600 adds 0xD83D, then 0xDE00.
      if (point >= 0x10000) add(0xD7C0 + (point >> 10));
      add(point < 0x10000 ? point : 0xDC00 | (point & 0x3FF));
    }
  }
  return std::int32_t(hash);
}

// `start` and `length` count UTF-16 units, not bytes. A length past the end is cut, but a start
// past the end throws std::out_of_range.
template <class Fold>
std::int32_t Hash(std::string_view text, int start, int length) {
  if (length <= 0) return 0;
  return platform::Hash31(platform::ToUtf16(text).substr(std::size_t(start), std::size_t(length)), Fold::One);
}

// ---- comparisons ----

std::u16string Changed(std::string_view text, char16_t (*change)(char16_t)) {
  // Changes unit by unit, so positions in the result match those in the unchanged UTF-16 text.
  // WrapMatches relies on this.
  std::u16string units = platform::ToUtf16(text);
  std::ranges::transform(units, units.begin(), change);
  return units;
}
std::u16string Upper(std::string_view text) { return Changed(text, ToUpper); }

bool EqualAscii(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, Lower::One, Lower::One);
}

}  // namespace

std::int32_t HashCode(std::string_view str) { return Hash<Exact>(str); }
std::int32_t HashCode(std::string_view str, int startIndex, int length) {
  return Hash<Exact>(str, startIndex, length);
}
std::int32_t IHashCode(std::string_view str) { return Hash<Lower>(str); }
std::int32_t IHashCode(std::string_view str, int startIndex, int length) {
  return Hash<Lower>(str, startIndex, length);
}

std::string UpperCase(std::string_view str) { return platform::ToUtf8(Upper(str)); }
std::string LowerCase(std::string_view str) { return platform::ToUtf8(Changed(str, ToLower)); }

bool IEquals(std::string_view a, std::string_view b) { return Upper(a) == Upper(b); }
// The index counts UTF-16 units, so it doesn't fit the UTF-8 text when other than ASCII characters
// come before it. Not found is npos, which becomes -1.
int IIndexOf(std::string_view a, std::string_view b) { return int(Upper(a).find(Upper(b))); }
bool IContains(std::string_view a, std::string_view b) { return IIndexOf(a, b) >= 0; }
std::string WrapMatches(std::string_view text, std::string_view match, std::string_view left,
                        std::string_view right, bool ignoreCase) {
  // An empty match would be found again at the same place and the loop below would not end.
  if (text.empty() || match.empty() || left.empty() || right.empty()) return std::string(text);
  if (!ignoreCase) return Replace(text, match, std::string(left).append(match).append(right));
  // By UTF-16 units, where a letter keeps its length in both cases.
  const std::u16string units = platform::ToUtf16(text), upper = Upper(text), wanted = Upper(match);
  const auto part = [&](std::size_t from, std::size_t count) {
    return platform::ToUtf8(std::u16string_view(units).substr(from, count));
  };
  std::string wrapped;
  std::size_t start = 0;
  // Searches the upper-case copy but cuts from `units`, so the text keeps its case: "Foo foo" with
  // "foo", "[" and "]" gives "[Foo] [foo]".
  for (std::size_t hit; (hit = upper.find(wanted, start)) != upper.npos; start = hit + wanted.size())
    wrapped.append(part(start, hit - start)).append(left).append(part(hit, wanted.size())).append(right);
  return wrapped.append(part(start, units.npos));
}
bool IStartsWith(std::string_view str, std::string_view val) {
  return EqualAscii(str.substr(0, val.size()), val);
}
bool IEndsWith(std::string_view str, std::string_view val) {
  // The size check comes first, since the subtraction would wrap for a shorter `str`.
  return str.size() >= val.size() && EqualAscii(str.substr(str.size() - val.size()), val);
}

bool TrimBom(Bytes bytes, TextEncoding encoding, Bytes& results) {
  // Set before the test, so that `results` holds the whole input when false is returned.
  results = bytes;
  const std::string_view mark = ByteOrderMark(encoding);
  if (bytes.size() < mark.size() || std::memcmp(bytes.data(), mark.data(), mark.size()) != 0) return false;
  results = bytes.subspan(mark.size());
  return true;
}
Bytes TrimBom(Bytes bytes, TextEncoding encoding) { return TrimBom(bytes, std::span(&encoding, 1)); }
// Cuts one mark at most, the first that fits. Where one mark begins with another, the longer must
// stand first in `encodings`.
Bytes TrimBom(Bytes bytes, std::span<const TextEncoding> encodings) {
  Bytes results = bytes;
  for (const TextEncoding encoding : encodings)
    if (TrimBom(bytes, encoding, results)) break;
  return results;
}
std::string_view TrimBom(std::string_view str) {
  const std::string_view mark = ByteOrderMark(TextEncoding::Utf8);
  return str.starts_with(mark) ? str.substr(mark.size()) : str;
}

}  // namespace TolvekCore::StringUtils

namespace Engine::Ambrel::StringHelper {

std::string AdjustWrap(std::string_view str) {
  // Pairs go first; otherwise "\r\n" would turn into two line ends.
  return TolvekCore::Replace(TolvekCore::Replace(str, "\r\n", "\n"), "\r", "\n");
}

}  // namespace Engine::Ambrel::StringHelper
