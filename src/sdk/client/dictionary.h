// Free-form data as the SDK passes it round: a JSON object. To look inside, include base/json_tree.h.
#pragma once

#include <string>
#include <string_view>

#include "base/array.h"
#include "base/json_tree_fwd.h"

namespace VandSpace {

using Dictionary = platform::JsonTree;

Dictionary ParseJson(std::string_view text);  // any value; throws for what is none, or is nested absurdly
Dictionary ParseObject(std::string_view text);  // also throws for a value that is no object
// The same for what Java writes, which may hold raw control characters in its texts, and bytes that are no
// UTF-8: those become U+FFFD.
Dictionary ParseLoosely(std::string_view text);
std::string JsonOf(const Dictionary& value);  // never throws: bytes that are no UTF-8 are replaced
std::string TextOf(const Dictionary& value);  // a text itself, nothing for null, else its JSON
Dictionary ValueOf(const platform::Text& text);  // null for an absent one
int IntegerOf(const Dictionary& value);  // a whole number, also as 7.0, or the text of one; else throws

namespace VandUtils {

std::string GetValueFromDic(const Dictionary& dic, std::string_view key);  // a missing key is logged
Dictionary SafetyGetDictValue(const Dictionary& dict, std::string_view key);  // "" when there is none
Dictionary DeleteEmpty(const Dictionary& param);  // without what is null or blank

}  // namespace VandUtils
}  // namespace VandSpace
