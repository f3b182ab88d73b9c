// Hashes and comparisons of text. The hashes key stored data: sheets, groups, assets.
// Text is UTF-8; places and lengths count UTF-16 units, and so do the hashes.
#pragma once

#include <algorithm>
#include <climits>
#include <span>

#include "core/text.h"
#include "core/text_encoding.h"

namespace TolvekCore::StringUtils {

// h = 31 h + unit, wrapping at 32 bits.
std::int32_t HashCode(std::string_view str);
std::int32_t HashCode(std::string_view str, int startIndex, int length = INT_MAX);
// HashCode with A to Z read as a to z; no other letter changes.
std::int32_t IHashCode(std::string_view str);
std::int32_t IHashCode(std::string_view str, int startIndex, int length = INT_MAX);

inline bool IsNullOrEmpty(std::string_view str) { return str.empty(); }

// In every alphabet, letter by letter.
std::string UpperCase(std::string_view str);
std::string LowerCase(std::string_view str);

// Without regard to case, in every alphabet.
bool IEquals(std::string_view a, std::string_view b);
int IIndexOf(std::string_view a, std::string_view b);  // position of `b` in `a`, or -1
bool IContains(std::string_view a, std::string_view b);
// `text` with `left` and `right` round each `match`; unchanged when any of the four is empty.
std::string WrapMatches(std::string_view text, std::string_view match, std::string_view left,
                        std::string_view right, bool ignoreCase);
// Ignores the case of A to Z alone.
bool IStartsWith(std::string_view str, std::string_view val);
bool IEndsWith(std::string_view str, std::string_view val);

// Removes the byte-order mark of `encoding`, or the first that fits. The first form returns whether it did.
using Bytes = std::span<const std::uint8_t>;
bool TrimBom(Bytes bytes, TextEncoding encoding, Bytes& results);
Bytes TrimBom(Bytes bytes, TextEncoding encoding);
Bytes TrimBom(Bytes bytes, std::span<const TextEncoding> encodings);
std::string_view TrimBom(std::string_view str);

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

std::string AdjustWrap(std::string_view str);  // every line break as "\n"

}  // namespace Engine::Ambrel::StringHelper
