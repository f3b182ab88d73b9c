#include "core/decimal.h"

#include <algorithm>
#include <stdexcept>

#include "base/methods.h"

namespace TolvekCore {
namespace {

using Whole = unsigned __int128;

constexpr std::uint32_t kSign = 0x80000000, kPower = 0xFF0000, kMostPower = 28;

}  // namespace

Decimal::Decimal(std::string_view text) {
  const bool isNegative = text.starts_with('-');
  const std::string_view digits = text.substr(isNegative);
  const std::size_t point = std::min(digits.find('.'), digits.size());
  Whole whole = 0;
  for (std::size_t i = 0; i < digits.size(); ++i) {
    if (i == point) continue;
    if (digits[i] < '0' || digits[i] > '9')
      throw std::invalid_argument("no decimal number: " + std::string(text));
    whole = whole * 10 + unsigned(digits[i] - '0');
    if (whole >> 96) throw std::out_of_range("a decimal number with too many digits: " + std::string(text));
  }
  const std::size_t power = point == digits.size() ? 0 : digits.size() - point - 1;
  if (digits.size() == (point < digits.size()) || power > kMostPower)
    throw std::invalid_argument("no decimal number: " + std::string(text));
  low = std::uint32_t(whole);
  middle = std::uint32_t(whole >> 32);
  high = std::uint32_t(whole >> 64);
  flags = std::uint32_t(power) << 16 | (isNegative ? kSign : 0);
}

bool Decimal::IsValid() const { return !(flags & ~(kSign | kPower)) && (flags & kPower) >> 16 <= kMostPower; }

std::string Decimal::ToString() const {
  const std::size_t power = (flags & kPower) >> 16;
  Whole whole = Whole(high) << 64 | Whole(middle) << 32 | low;
  const bool isNegative = flags & kSign && whole;
  std::string text;  // built from its end
  for (; whole || text.size() <= power + (power > 0); whole /= 10) {
    if (power && text.size() == power) text += '.';
    text += char('0' + int(whole % 10));
  }
  if (isNegative) text += '-';
  std::ranges::reverse(text);
  return text;
}

DESCRIBE(Decimal) {
  FIELDS(low, middle, high, flags);
  CONSTRUCTORS((std::string_view));
  METHODS(ToString);
}

}  // namespace TolvekCore
