// Hashes, comparisons, patterns and names of text. The hashes key stored data: sheets, groups, assets.
// Text is UTF-8; places and lengths count UTF-16 units, and so do the hashes.
#pragma once

#include <algorithm>
#include <climits>
#include <functional>
#include <span>

#include "base/unique_name.h"
#include "core/text.h"
#include "core/text_encoding.h"

namespace TolvekCore::StringUtils {

// h = 31 h + unit, wrapping at 32 bits.
std::int32_t HashCode(std::string_view str);
std::int32_t HashCode(std::string_view str, int startIndex, int length = INT_MAX);
// The same with A to Z as a to z; no other letter changes.
std::int32_t IHashCode(std::string_view str);
std::int32_t IHashCode(std::string_view str, int startIndex, int length = INT_MAX);

inline bool IsNullOrEmpty(std::string_view str) { return str.empty(); }

// Without regard to case, in every alphabet.
bool IEquals(std::string_view a, std::string_view b);
int IIndexOf(std::string_view a, std::string_view b);  // of `b` in `a`, or -1
bool IContains(std::string_view a, std::string_view b);
// `text` with `left` and `right` round each `match`; as it is when one of them is empty.
std::string WrapMatches(std::string_view text, std::string_view match, std::string_view left,
                        std::string_view right, bool ignoreCase);
// Only A to Z equal a to z.
bool IStartsWith(std::string_view str, std::string_view val);
bool IEndsWith(std::string_view str, std::string_view val);

// Without the byte-order mark of `encoding`, or of the first one that fits. The first form tells whether
// there was one.
using Bytes = std::span<const std::uint8_t>;
bool TrimBom(Bytes bytes, TextEncoding encoding, Bytes& results);
Bytes TrimBom(Bytes bytes, TextEncoding encoding);
Bytes TrimBom(Bytes bytes, std::span<const TextEncoding> encodings);
std::string_view TrimBom(std::string_view str);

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

using TolvekCore::StringUtils::IContains;
using TolvekCore::StringUtils::IEndsWith;
using TolvekCore::StringUtils::IEquals;
using TolvekCore::StringUtils::IIndexOf;
using TolvekCore::StringUtils::IStartsWith;
using TolvekCore::StringUtils::TrimBom;

inline std::int32_t LowerHashCode(std::string_view str) { return TolvekCore::StringUtils::IHashCode(str); }
inline bool StartsWith(std::string_view str, std::string_view val) { return str.starts_with(val); }
inline bool EndsWith(std::string_view str, std::string_view val) { return str.ends_with(val); }

bool RegexMatch(std::string_view input, std::string_view pattern);  // false when `input` is only white space
bool CheckIsUrl(std::string_view url);  // of the web or an FTP server, with a plausible host
std::string AdjustWrap(std::string_view str);  // every line break as "\n"

// `name`, or the first free one that counts on from it; after "box 3" comes "box 4", free or not.
template <class Names, class NameOf = std::identity>
std::string UniqueName(const Names& names, std::string_view name, NameOf nameOf = {}) {
  return platform::UniqueName(name, TolvekCore::StringUtils::TakenBy(names, nameOf));
}

}  // namespace Engine::Ambrel::StringHelper
