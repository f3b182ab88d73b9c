// Small helpers that the SDK's parts share. More of VandUtils lies with its types: dictionary.h,
// role_and_payment.h, net/signing.h, net/reachability.h, ui/forms.h.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/array.h"

namespace VandSpace::VandUtils {

std::int64_t GetTimestamp();  // milliseconds since 1970 in UTC
inline std::int64_t GetTimestampWithSeconds() { return GetTimestamp() / 1000; }

inline std::string GetPathChar() { return "/"; }
std::string DealPath(std::string_view path);  // with slashes for its backslashes
// Joins with slashes, after DealPath for each.
std::string Join(std::string_view firstPath, std::initializer_list<std::string_view> pathList);
std::string PathJoin(
    std::initializer_list<std::string_view> pathList);  // empty parts at its head add nothing

bool IsBlank(std::string_view text);
bool IsDigits(std::string_view text, std::size_t count);
bool checkIdCard(std::string_view card);  // its form only: the check digit is not computed
bool isIn(std::span<const std::string> all, std::string_view dest);
inline bool IsNull(std::string_view value) { return value.empty(); }
void checkNotNullParameter(const platform::Text& value, std::string_view paramName = "value");  // or throws

// Amounts of money, exactly: 650 is "6.5", and "0.29" is 29.
std::string DecimalOfCents(int cents);
std::optional<int> CentsOfDecimal(std::string_view amount);  // nullopt for fractions of a cent, or no number

}  // namespace VandSpace::VandUtils
