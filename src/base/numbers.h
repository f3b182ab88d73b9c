// Numbers whose type is known only at run time, and the one way in which numbers become text: in logs,
// scripts, JSON and everywhere else.
#pragma once

#include <charconv>
#include <concepts>
#include <iterator>
#include <optional>
#include <string_view>
#include <utility>

#include "base/type.h"

namespace platform {

// Calls use(number) with the number at `value`, in its own type. A bool counts as a byte.
template <class F>
decltype(auto) VisitNumber(const Type& type, void* value, F&& use) {
  switch (type.kind) {
    case Kind::I8:
      return use(*static_cast<std::int8_t*>(value));
    case Kind::I16:
      return use(*static_cast<std::int16_t*>(value));
    case Kind::U16:
      return use(*static_cast<std::uint16_t*>(value));
    case Kind::I32:
      return use(*static_cast<std::int32_t*>(value));
    case Kind::U32:
      return use(*static_cast<std::uint32_t*>(value));
    case Kind::I64:
      return use(*static_cast<std::int64_t*>(value));
    case Kind::U64:
      return use(*static_cast<std::uint64_t*>(value));
    case Kind::F32:
      return use(*static_cast<float*>(value));
    case Kind::F64:
      return use(*static_cast<double*>(value));
    default:
      return use(*static_cast<std::uint8_t*>(value));
  }
}
template <class F>
decltype(auto) VisitNumber(const Type& type, const void* value, F&& use) {
  return VisitNumber(type, const_cast<void*>(value), [&](const auto& number) { return use(number); });
}

inline double NumberAt(const Type& type, const void* value) {
  return VisitNumber(type, value, [](auto number) { return double(number); });
}

template <std::integral T>
std::string& PutNumber(std::string& out, T value) {
  char digits[20];
  return out.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
}
// With as many digits as it takes to read the same number back: plain from 0.0001 to below 1E+15, else like
// 1.5E+20.
std::string& PutNumber(std::string& out, double value);
std::string& PutNumber(std::string& out, float value);

// Reads a whole number written as a float, "1800.0" or "2e3", as scripts write computed numbers. Nullopt for
// a fraction, and from 2^53 on, where a double no longer holds every whole number.
std::optional<std::int64_t> WholeNumber(std::string_view text);
template <std::integral T>
std::optional<T> WholeNumberAs(std::string_view text) {
  const std::optional<std::int64_t> number = WholeNumber(text);
  return number && std::in_range<T>(*number) ? std::optional(T(*number)) : std::nullopt;
}

}  // namespace platform
