#include "sdk/client/utils.h"

#include <fmt/core.h>

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

#include "base/clock.h"
#include "core/text.h"

namespace VandSpace::VandUtils {

std::int64_t GetTimestamp() { return platform::UnixMilliseconds(); }

std::string DealPath(std::string_view path) { return TolvekCore::Replace(path, "\\", "/"); }

std::string Join(std::string_view firstPath, std::initializer_list<std::string_view> pathList) {
  std::string path = DealPath(firstPath);
  for (const std::string_view part : pathList) path += GetPathChar() + DealPath(part);
  return path;
}

std::string PathJoin(std::initializer_list<std::string_view> pathList) {
  std::string path;
  for (const std::string_view part : pathList) path.append(path.empty() ? "" : GetPathChar()).append(part);
  return path;
}

bool IsBlank(std::string_view text) { return TolvekCore::Trim(text).empty(); }

bool IsDigits(std::string_view text, std::size_t count) {
  return text.size() == count && text.find_first_not_of("0123456789") == text.npos;
}

bool checkIdCard(std::string_view card) {
  return card.ends_with('X') ? IsDigits(card.substr(0, card.size() - 1), 17) : IsDigits(card, 18);
}

bool isIn(std::span<const std::string> all, std::string_view dest) {
  return std::ranges::find(all, dest) != all.end();
}

void checkNotNullParameter(const platform::Text& value, std::string_view paramName) {
  if (!value) throw std::invalid_argument(fmt::format("{} must not be null", paramName));
}

std::string DecimalOfCents(int cents) {
  const std::int64_t size = std::abs(std::int64_t(cents));
  std::string text = fmt::format("{}{}.{:02}", cents < 0 ? "-" : "", size / 100, size % 100);
  text.erase(text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.pop_back();
  return text;
}

std::optional<int> CentsOfDecimal(std::string_view amount) {
  amount = TolvekCore::Trim(amount);
  const std::string_view whole = amount.substr(0, amount.find('.'));
  std::string part(amount.substr(std::min(whole.size() + 1, amount.size())));
  if (amount.find_first_of("0123456789") == amount.npos || part.find_first_not_of('0', 2) != part.npos)
    return std::nullopt;
  part.resize(2, '0');
  return IsDigits(part, 2) ? TolvekCore::ParseNumber<int>(std::string(whole) + part) : std::nullopt;
}

}  // namespace VandSpace::VandUtils
