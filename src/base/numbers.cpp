/*
 * Writes floating-point numbers as the shortest text that reads back the same, and reads whole
 * numbers written in float form. Neither direction depends on the locale.
 */
#include "base/numbers.h"

#include <algorithm>
#include <cmath>

namespace platform {
namespace {

template <class T>
std::string& PutFraction(std::string& out, T value) {
  if (std::isnan(value)) return out += "NaN";
  if (std::isinf(value)) return out += value < 0 ? "-Infinity" : "Infinity";

  // Enough for the longest results, such as the 24 characters of -2.2250738585072014E-308.
  char digits[32];
  const T size = std::abs(value);
  const bool plain = size == 0 || (size >= T(1e-4) && size < T(1e15));
  const auto format = plain ? std::chars_format::fixed : std::chars_format::scientific;
  char* end = std::to_chars(digits, std::end(digits), value, format).ptr;
  if (!plain) *std::find(digits, end, 'e') = 'E';
  return out.append(digits, end);
}

}  // namespace

std::string& PutNumber(std::string& out, double value) { return PutFraction(out, value); }
std::string& PutNumber(std::string& out, float value) { return PutFraction(out, value); }

std::optional<std::int64_t> WholeNumber(std::string_view text) {
  constexpr double kExact = 0x1p53;
  double number = 0;
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  // `stop == end` refuses trailing text such as "12 ". from_chars also accepts "inf" and "nan",
  // which fail the comparison with 2^53; the same bound keeps the cast below within int64_t.
  const bool good = error == std::errc() && stop == end && std::abs(number) < kExact;
  return good && number == std::trunc(number) ? std::optional(std::int64_t(number)) : std::nullopt;
}

}  // namespace platform
