// The common tools for text: values as text, numbers out of text, splitting, replacing, letters.
// Text is UTF-8. Nothing here depends on the language of the phone.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <iterator>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/numbers.h"
#include "base/utf.h"

namespace TolvekCore {

// Appends numbers to a text directly.
namespace StringBuilderExtension {

template <std::integral T>
std::string& OptimizeAppend(std::string& builder, T value, int baseVal = 10) {
  char digits[65];
  return builder.append(digits, std::to_chars(digits, std::end(digits), value, baseVal).ptr);
}

// With `decimalPlaces` digits after the point, at most 127; a negative count gives those the number needs.
std::string& OptimizeAppend(std::string& builder, double value, int decimalPlaces);
inline std::string& OptimizeAppend(std::string& builder, float value, int decimalPlaces) {
  if (decimalPlaces < 0) return platform::PutNumber(builder, value);
  return OptimizeAppend(builder, double(value), decimalPlaces);
}

inline const std::string& OptimizeToString(const std::string& builder) { return builder; }

}  // namespace StringBuilderExtension

// Appends any value as text: an enumeration member's name, an object's ToString(), nothing for null.
template <class T>
void AppendText(std::string& out, const T& value) {
  if constexpr (std::is_same_v<T, bool>) {
    out += value ? "true" : "false";
  } else if constexpr (std::is_same_v<T, char>) {
    out += value;
  } else if constexpr (std::is_same_v<T, char16_t>) {
    platform::PutUtf8(out, value);
  } else if constexpr (std::is_enum_v<T>) {
    const std::string_view name = platform::NameOf(value);
    name.empty() ? AppendText(out, std::underlying_type_t<T>(value)) : void(out += name);
  } else if constexpr (std::is_arithmetic_v<T>) {
    platform::PutNumber(out, value);
  } else if constexpr (requires { value.ToString(); }) {
    out += value.ToString();
  } else if constexpr (std::is_pointer_v<T>) {
    if (value) out += value;
  } else if constexpr (!std::is_null_pointer_v<T>) {
    out += std::string_view(value);
  }
}
template <class T>
std::string ToText(const T& value) {
  std::string text;
  AppendText(text, value);
  return text;
}

bool IsWhiteSpace(char32_t point);
std::string_view Trim(std::string_view text);  // without white space at its ends

// The number that the whole text says, apart from white space around it and a leading "+". Nullopt when it is
// no number, or out of range.
template <class T>
std::optional<T> ParseNumber(std::string_view text) {
  text = Trim(text);
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  T number{};
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  if (error != std::errc() || stop != end) return std::nullopt;
  return number;
}

// Split and Replace throw std::invalid_argument when `separator` or `what` is empty.
// All parts, empty ones included: "a\t\tb" gives three. They point into `text`.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator);
// Every occurrence replaced, from left to right.
std::string Replace(std::string_view text, std::string_view what, std::string_view with);

// Of one UTF-16 unit, in every alphabet; letters outside ASCII never turn into ASCII ones.
char16_t ToUpper(char16_t unit);
char16_t ToLower(char16_t unit);

}  // namespace TolvekCore
