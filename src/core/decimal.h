// A decimal number of up to 28 digits, as tools and servers store amounts that must stay exact.
#pragma once

#include <string>
#include <string_view>

#include "base/type.h"

namespace TolvekCore {

// Its stored form: a whole number of 96 bits, and the power of ten that divides it.
struct Decimal {
  std::uint32_t low = 0, middle = 0, high = 0;
  std::uint32_t flags = 0;  // the power, at most 28, in bits 16 to 23; the sign in bit 31

  Decimal() = default;
  explicit Decimal(std::string_view text);  // "-12.50"; throws when malformed or too long

  bool IsValid() const;  // false for damaged data
  std::string ToString() const;  // with all its digits: "-12.50"
};

}  // namespace TolvekCore
