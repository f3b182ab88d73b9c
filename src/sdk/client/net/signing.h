// Queries, their signatures, and digests of texts and files. Digests are hexadecimal, in lower case unless
// asked otherwise. For any thread.
#pragma once

#include <string>
#include <string_view>

#include "base/array.h"
#include "sdk/client/dictionary.h"

namespace VandSpace {

// "a=1&b=2", in the dictionary's order. Who builds a query says how its keys and values are escaped.
using Escape = std::string (*)(std::string_view);
inline std::string AsItIs(std::string_view text) { return std::string(text); }
std::string QueryOf(const Dictionary& param, Escape key, Escape value);

// Adds "key=value" as they are, unless the value is blank or the address has that key.
void AddIfMissing(std::string& url, std::string_view key, std::string_view value);

namespace VandUtils {

// The MD5 of the query without "sign", its values unescaped and `signMd5` appended. Null if `param` is empty.
platform::Text GetSign(const Dictionary& param, std::string_view signMd5);  // pairs ordered by key
platform::Text GetSignNotOrder(const Dictionary& param, std::string_view signMd5);
Dictionary DictionaryOrder(const Dictionary& dic);  // by the keys' UTF-16 units
std::string GetRequestURL(std::string_view url, const Dictionary& param);  // escapes nothing

std::string MD5(std::string_view content);
std::string GetMD5HashFromFile(const std::string& fileName, bool toUpper);  // throws when it can't be read
std::string GetSHA1(const std::string& s);  // of the file `s`; empty after a failure, which is logged

}  // namespace VandUtils
}  // namespace VandSpace
