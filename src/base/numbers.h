// Numbers whose width is known only when the program runs, and the one form in which numbers become text: in
// logs, scripts, JSON and wherever else people or programs read them.
#pragma once

#include <charconv>
#include <concepts>
#include <iterator>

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

}  // namespace platform
