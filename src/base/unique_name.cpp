/*
 * Counts a name on from its trailing number, or from 0 when it has none, until the caller's test
 * finds it free.
 */
#include "base/unique_name.h"

#include <algorithm>
#include <charconv>

namespace platform {

std::string FreeName(std::string name, std::string_view base, std::int64_t count, const IsTaken& isTaken) {
  while (isTaken(name)) name = std::string(base) + " " + std::to_string(++count);
  return name;
}

std::string UniqueName(std::string_view name, const IsTaken& isTaken) {
  const std::string_view base = name.substr(0, name.rfind(' '));
  std::string_view digits = name.substr(std::min(base.size() + 1, name.size()));
  // from_chars accepts a minus but no plus, so one plus is dropped first.
  if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
  std::int32_t number = 0;
  const auto [end, error] = std::from_chars(digits.begin(), digits.end(), number);
  if (error != std::errc() || end != digits.end()) return FreeName(std::string(name), name, 0, isTaken);
  // In 64 bits, as 2147483647 + 1 would overflow an int32.
  const std::int64_t next = number + std::int64_t(1);
  return FreeName(std::string(base) + " " + std::to_string(next), base, next, isTaken);
}

}  // namespace platform
