// Slices of texts, without copies; and formatting, replacing and searching inside a text that is being built.
// Positions count UTF-16 units, so texts are std::u16string here; platform::ToUtf16 and ToUtf8 convert. Main
// thread only.
#pragma once

#include <fmt/format.h>

#include <climits>
#include <optional>

#include "core/dormant/string_builder.h"
#include "core/math.h"

namespace Obcore {

// Refers to a range of a text, which must outlive it and whose later changes it sees. The positions must lie
// inside. Searches return a position within the slice, or -1.
class StringSlice {
 public:
  StringSlice() = default;
  StringSlice(std::u16string_view str) : StringSlice(str, 0, int(str.size())) {}
  StringSlice(std::u16string_view str, int start, int end) : Length(end - start), _str(str), _start(start) {}
  StringSlice(const char16_t* str) : StringSlice(std::u16string_view(str)) {}
  StringSlice(const std::u16string& sb) : StringSlice(sb, 0, int(sb.size())) {}
  StringSlice(const std::u16string& sb, int start, int end) : Length(end - start), _sb(&sb), _start(start) {}
  StringSlice(std::u16string&& sb, int start = 0, int end = 0) = delete;

  int Length = 0;
  bool HasValue() const { return Length > 0; }
  operator std::u16string_view() const {
    return (_sb ? std::u16string_view(*_sb) : _str).substr(std::size_t(_start), std::size_t(Length));
  }
  char16_t operator[](int i) const { return View()[std::size_t(i)]; }
  std::u16string_view View() const { return *this; }

  StringSlice Substring(int start, int length) const;
  StringSlice Substring(int start) const { return Substring(start, Length - start); }
  StringSlice TrimStart() const;  // from the first unit that is no white space

  int IndexOf(std::u16string_view str) const { return int(View().find(str)); }
  int IndexOf(char16_t c) const { return int(View().find(c)); }
  int IndexOf2(char16_t c) const;  // counted in the whole source
  int IndexOfAny(std::u16string_view options) const { return int(View().find_first_of(options)); }
  bool StartsWith(std::u16string_view expected) const { return View().starts_with(expected); }

  // At most `max` parts, the last one unsplit; a separator at the end adds no empty part.
  std::vector<StringSlice> Split(char16_t separator, int max = 100) const;

  bool Equals(std::u16string_view other) const { return View() == other; }
  std::int32_t GetHashCode() const;
  std::string ToString() const { return platform::ToUtf8(View()); }
  static int Compare(std::u16string_view a, std::u16string_view b);  // by units; 0 when equal

  // The digits in front of the first point, with a "-" before them; 0 without digits. Only ToDouble reads on.
  std::int32_t ToInt32() const { return std::int32_t(ToInt64()); }
  std::int64_t ToInt64() const;
  std::uint64_t ToUInt64() const;  // 0 when negative
  double ToDouble() const;

  // Lists from a pool; DelSliceList gives them back.
  using List = std::unique_ptr<std::vector<StringSlice>>;
  List SplitPoolList(char16_t separator, int max = 100) const;
  static List PoolSliceList();
  static void DelSliceList(List& list);

 private:
  void Split(char16_t separator, int max, std::vector<StringSlice>& parts) const;

  const std::u16string* _sb = nullptr;  // the source, when present
  std::u16string_view _str;
  int _start = 0;
};

// `sb` is the text being built; functions that change it return it. A replacement's text is not searched
// again.
namespace StringBuilderExtension {

using Builder = std::u16string;

inline Builder& AppendStringBuilderNoGC(Builder& sb, std::u16string_view newValue) {
  return sb.append(newValue);
}

// Replaces each `oldValue` that ends at most `count` units after `startIndex`, counted with earlier
// replacements.
Builder& ReplaceNoGC(Builder& sb, std::u16string_view oldValue, std::u16string_view newValue,
                     int startIndex = 0, int count = INT_MAX);

inline std::u16string Placeholder(int argument) { return platform::ToUtf16(fmt::format("{{{}}}", argument)); }

// Null when `value` is absent. A double loses its fraction.
template <class T>
std::optional<std::u16string> ArgumentText(const T& value) {
  if constexpr (std::is_null_pointer_v<T>) {
    return std::nullopt;
  } else if constexpr (std::is_convertible_v<T, std::u16string_view>) {
    if constexpr (std::is_pointer_v<T>) {
      if (!value) return std::nullopt;
    }
    const std::u16string_view text = value;
    if (std::is_same_v<T, std::u16string_view> && !text.data()) return std::nullopt;
    return std::u16string(text);
  } else if constexpr (std::is_same_v<T, platform::Text> || std::is_pointer_v<T>) {
    return value ? std::optional(platform::ToUtf16(value)) : std::nullopt;
  } else if constexpr (std::is_same_v<T, double>) {
    return ArgumentText(TolvekCore::QNMath::ToInteger<std::int32_t>(value));
  } else if constexpr (std::is_same_v<T, float>) {
    return platform::ToUtf16(StringHelper::FloatToStr(value));
  } else {
    return platform::ToUtf16(TolvekCore::ToText(value));
  }
}

// Sets `sb` to `format` with the values in place of "{0}", "{1}", ... They are inserted in order, so a "{1}"
// in the first value's text is replaced, too. The place of an absent value stays.
template <class... T>
Builder& AppendFormatNoGC(Builder& sb, std::u16string_view format, const T&... args) {
  sb = format;
  int argument = 0;
  for (const auto& text : std::initializer_list<std::optional<std::u16string>>{ArgumentText(args)...}) {
    if (text) ReplaceNoGC(sb, Placeholder(argument), *text);
    ++argument;
  }
  return sb;
}
Builder& AppendFormatNoGCStringSlice(Builder& sb, std::u16string_view format,
                                     const std::vector<StringSlice>& lss);
// Appends the formatted text to `sb`.
Builder& AppendFormat3StringSlice(Builder& sb, std::u16string_view format, StringSlice first,
                                  StringSlice second, StringSlice third);

using Text = std::u16string_view;
inline constexpr auto& AppendFormatNoGC_Int = AppendFormatNoGC<int>;
inline constexpr auto& AppendFormatNoGC_String = AppendFormatNoGC<Text>;
inline constexpr auto& AppendFormatNoGC_Int_Int = AppendFormatNoGC<int, int>;
inline constexpr auto& AppendFormatNoGC_Int_String = AppendFormatNoGC<int, Text>;
inline constexpr auto& AppendFormatNoGC_String_Int = AppendFormatNoGC<Text, int>;
inline constexpr auto& AppendFormatNoGC_String_String = AppendFormatNoGC<Text, Text>;

// Puts `count` units of `from` in front of the content; nothing when `from` has not so many.
Builder& SubStringBuilder(Builder& sb, std::u16string_view from, int startIndex, int count);

int IndexOf(std::u16string_view sb, std::u16string_view value, int startIndex = 0, bool ignoreCase = false);
int IndexOf(std::u16string_view sb, char16_t value, int startIndex = 0, bool ignoreCase = false);
int LastIndexOf(std::u16string_view sb, std::u16string_view value);  // -1 for an empty one
int LastIndexOf(std::u16string_view sb, char16_t ch);

}  // namespace StringBuilderExtension
}  // namespace Obcore
