#include "base/numbers.h"

#include <algorithm>
#include <cmath>

namespace platform {
namespace {

template <class T>
std::string& PutFraction(std::string& out, T value) {
  if (std::isnan(value)) return out += "NaN";
  if (std::isinf(value)) return out += value < 0 ? "-Infinity" : "Infinity";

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

}  // namespace platform
