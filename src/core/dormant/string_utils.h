// Regular expressions, wildcards, URLs and their queries, and unique names.
#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/unique_name.h"
#include "core/string_utils.h"

namespace TolvekCore::StringUtils {

// Regular expressions are ECMAScript's; a malformed one throws std::regex_error.
bool RegexMatch(std::string_view str, std::string_view pattern);  // anywhere in `str`; true for equal texts
bool IsUrl(std::string_view str);
bool WildcardMatch(std::string_view str, std::string_view pattern);  // "*" is any run of characters
bool WildcardMatchTwoWay(std::string_view str, std::string_view pattern);  // both may hold "*"

template <class Items, class NameOf>
platform::IsTaken TakenBy(const Items& items, NameOf nameOf) {
  return [&items, nameOf](std::string_view name) {
    return std::ranges::any_of(items,
                               [&](const auto& item) { return ToText(std::invoke(nameOf, item)) == name; });
  };
}

// `str`, or else the first free one of "str 1", "str 2", ...; an empty `str` is never free.
template <class Items, class NameOf = std::identity>
std::string Unique(std::string_view str, const Items& strs, NameOf nameOf = {}) {
  const platform::IsTaken isTaken = TakenBy(strs, nameOf);
  return str.empty() ? platform::FreeName(" 1", str, 1, isTaken)
                     : platform::FreeName(std::string(str), str, 0, isTaken);
}

// Names and values of "?a=1&b=2", nothing decoded. A part without "=" is a value without a name.
std::vector<std::pair<platform::Text, std::string>> QueryToCollection(std::string_view query);

}  // namespace TolvekCore::StringUtils

namespace Engine::Ambrel::StringHelper {

bool RegexMatch(std::string_view input, std::string_view pattern);  // false when `input` is only white space
bool CheckIsUrl(std::string_view url);  // of the web or an FTP server, with a plausible host

// `name`, or the first free "name 1", "name 2", ...; "box 3" always becomes "box 4" or later.
template <class Names, class NameOf = std::identity>
std::string UniqueName(const Names& names, std::string_view name, NameOf nameOf = {}) {
  return platform::UniqueName(name, TolvekCore::StringUtils::TakenBy(names, nameOf));
}

}  // namespace Engine::Ambrel::StringHelper
