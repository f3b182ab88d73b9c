/*
 * Cuts, searches, compares and parses ranges of UTF-16 text without copying them, and fills in
 * templates in a text under construction. A slice holds its source, a start and a length, and
 * cutting changes only the last two. The number readers share AddWhole, which reads backwards from
 * the point. Formatting runs ReplaceNoGC once per placeholder over one static buffer, so two
 * threads must not format at once.
 */
#include "core/dormant/string_slice.h"

#include <algorithm>

#include "base/hash.h"

namespace Obcore {
namespace {

TolvekCore::FreeList<std::vector<StringSlice>> ListSlicePool;

bool IsDigit(char16_t unit) { return unit >= '0' && unit <= '9'; }

// Adds the number that ends in front of the point, from its last digit on.
template <class T>
T AddWhole(std::u16string_view text, T value, bool& negative) {
  // Without a point, the number ends with the text. In "ab-12.5" the loop adds 2, then 1 * 10, and
  // stops at the "-": 12, negative. What stands before the sign is ignored.
  std::size_t at = std::min(text.find(u'.'), text.size());
  for (T weight = 1; at > 0 && IsDigit(text[at - 1]); --at, weight *= 10)
    value += T(text[at - 1] - '0') * weight;
  negative = at > 0 && text[at - 1] == '-';
  return value;
}

}  // namespace

// The start stays counted from the beginning of the source, even for a slice of a slice. The range
// is not checked here, but applied when View is called.
StringSlice StringSlice::Substring(int start, int length) const {
  StringSlice part = *this;
  part._start += start;
  part.Length = length;
  return part;
}

StringSlice StringSlice::TrimStart() const {
  const std::u16string_view text = View();
  const auto begin = std::ranges::find_if_not(text, TolvekCore::IsWhiteSpace);
  return begin == text.end() ? StringSlice() : Substring(int(begin - text.begin()));
}

int StringSlice::IndexOf2(char16_t c) const {
  const int at = IndexOf(c);
  // In "key=a,b", a slice starting at 4 finds "," at its own position 1 and returns 5.
  return at < 0 ? -1 : _start + at;
}

void StringSlice::Split(char16_t separator, int max, std::vector<StringSlice>& parts) const {
  const std::u16string_view text = View();
  std::size_t begin = 0;
  for (std::size_t at; (at = text.find(separator, begin)) != text.npos;) {
    parts.push_back(Substring(int(begin), int(at - begin)));
    begin = at + 1;
    // With max 2, "a,b,c" is cut once, and "b,c" is left for the line after the loop.
    if (int(parts.size()) >= max - 1) break;
  }
  // Nothing is left after a final separator, so "a," gives one part; ",a" gives an empty part
  // first.
  if (begin < text.size()) parts.push_back(Substring(int(begin)));
}

std::vector<StringSlice> StringSlice::Split(char16_t separator, int max) const {
  std::vector<StringSlice> parts;
  Split(separator, max, parts);
  return parts;
}

StringSlice::List StringSlice::SplitPoolList(char16_t separator, int max) const {
  List parts = PoolSliceList();
  Split(separator, max, *parts);
  return parts;
}

StringSlice::List StringSlice::PoolSliceList() { return ListSlicePool.TakeOrMake(); }

void StringSlice::DelSliceList(List& list) { GiveBack(ListSlicePool, list, 10); }

std::int32_t StringSlice::GetHashCode() const {
  // Multiplied as unsigned, where overflow wraps; signed overflow would be undefined.
  return std::int32_t(std::uint32_t(platform::Hash31(View(), std::identity())) * 31);
}

int StringSlice::Compare(std::u16string_view a, std::u16string_view b) {
  const auto [inA, inB] = std::ranges::mismatch(a, b);
  if (inA != a.end() && inB != b.end()) return *inA - *inB;
  // Here one text begins with the other, so the shorter sorts first: "ab" against "abc" gives -1.
  return (a.size() > b.size()) - (a.size() < b.size());
}

std::int64_t StringSlice::ToInt64() const {
  bool negative;
  const auto value = AddWhole<std::uint64_t>(View(), 0, negative);
  // Negating while unsigned lets "-9223372036854775808" become the smallest std::int64_t without
  // signed overflow.
  return std::int64_t(negative ? 0 - value : value);
}

std::uint64_t StringSlice::ToUInt64() const {
  bool negative;
  const auto value = AddWhole<std::uint64_t>(View(), 0, negative);
  return negative ? 0 : value;
}

double StringSlice::ToDouble() const {
  const std::u16string_view text = View();
  double value = 0, scale = 10;
  // The fraction comes first: "-2.75" gives 7 / 10 + 5 / 100, AddWhole adds 2, and the sign then
  // covers both. Without a point the loop is skipped.
  for (auto at = std::min(text.find(u'.'), text.size()) + 1; at < text.size() && IsDigit(text[at]);
       ++at, scale *= 10) {
    value += (text[at] - '0') / scale;
  }
  bool negative;
  value = AddWhole(text, value, negative);
  return negative ? -value : value;
}

namespace StringBuilderExtension {

Builder& ReplaceNoGC(Builder& sb, std::u16string_view oldValue, std::u16string_view newValue, int startIndex,
                     int count) {
  static Builder result;  // keeps its memory
  const auto start = std::size_t(startIndex);
  const std::int64_t end = std::int64_t(startIndex) + count;
  // An empty oldValue would be found at the same place forever. A negative startIndex turns into a
  // huge std::size_t and also ends here.
  if (oldValue.empty() || start > sb.size()) return sb;
  result.assign(sb, 0, start);
  std::size_t done = start;
  for (std::size_t at; (at = sb.find(oldValue, done)) != sb.npos; done = at + oldValue.size()) {
    // The limit is measured in the new text. Replacing "X" by "YY" in "aXbX" with count 4, the
    // first match ends at 2, but the second would end at 3 + 1 + 1 = 5 and stays.
    if (std::int64_t(result.size() + (at - done) + oldValue.size()) > end) break;
    result.append(sb, done, at - done).append(newValue);
  }
  result.append(sb, done);
  // The buffers trade places, so a std::u16string_view taken of sb earlier is stale now.
  sb.swap(result);
  return sb;
}

Builder& AppendFormatNoGCStringSlice(Builder& sb, std::u16string_view format,
                                     const std::vector<StringSlice>& lss) {
  sb = format;
  for (int i = 0; i < int(lss.size()); ++i) ReplaceNoGC(sb, Placeholder(i), lss[std::size_t(i)]);
  return sb;
}

Builder& AppendFormat3StringSlice(Builder& sb, std::u16string_view format, StringSlice first,
                                  StringSlice second, StringSlice third) {
  // Formatting overwrites its target, so a separate text keeps the content of sb, and slices of
  // it, intact until the append.
  Builder formatted;
  AppendFormatNoGCStringSlice(formatted, format, {first, second, third});
  return sb.append(formatted);
}

Builder& SubStringBuilder(Builder& sb, std::u16string_view from, int startIndex, int count) {
  // Subtracting avoids the overflow that startIndex + count could cause.
  if (startIndex < 0 || count < 0 || count > int(from.size()) - startIndex) return sb;
  return sb.insert(0, from.substr(std::size_t(startIndex), std::size_t(count)));
}

int IndexOf(std::u16string_view sb, std::u16string_view value, int startIndex, bool ignoreCase) {
  const auto start = std::size_t(startIndex);
  // A miss is npos, which becomes -1. A start behind the end is handled here because substr would
  // throw for it.
  if (!ignoreCase || start > sb.size()) return int(sb.find(value, start));
  const auto found =
      std::ranges::search(sb.substr(start), value, {}, TolvekCore::ToLower, TolvekCore::ToLower);
  return found.empty() ? -1 : int(found.begin() - sb.begin());
}
int IndexOf(std::u16string_view sb, char16_t value, int startIndex, bool ignoreCase) {
  return IndexOf(sb, std::u16string_view(&value, 1), startIndex, ignoreCase);
}
int LastIndexOf(std::u16string_view sb, std::u16string_view value) {
  return value.empty() ? -1 : int(sb.rfind(value));
}
int LastIndexOf(std::u16string_view sb, char16_t ch) { return int(sb.rfind(ch)); }

}  // namespace StringBuilderExtension
}  // namespace Obcore
