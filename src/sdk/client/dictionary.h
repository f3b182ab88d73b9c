// Free-form data as the SDK passes it round: a JSON object. To look inside, include base/json_tree.h.
#pragma once

#include <string>
#include <string_view>

#include "base/array.h"
#include "base/json_tree_fwd.h"

namespace VandSpace {

using Dictionary = platform::JsonTree;

Dictionary ParseJson(std::string_view text);  // any value; throws for bad JSON and for deep nesting
Dictionary ParseObject(std::string_view text);  // also throws for a value that is no object
// As ParseObject, for JSON from Java: its strings may hold raw control characters, and bytes that are no
// UTF-8, which become U+FFFD.
Dictionary ParseLoosely(std::string_view text);
std::string JsonOf(const Dictionary& value);  // never throws: bytes that are no UTF-8 are replaced
std::string TextOf(const Dictionary& value);  // a string's content, "" for null, JSON for all else
Dictionary ValueOf(const platform::Text& text);  // null for a null text
int IntegerOf(const Dictionary& value);  // accepts 7, 7.0 and "7"; throws for all else
// The id under which money is taken: a text, or a whole number of up to 64 bits. Throws for all else.
std::string OrderIdOf(const Dictionary& value);

namespace VandUtils {

std::string GetValueFromDic(const Dictionary& dic, std::string_view key);  // a missing key is logged
Dictionary SafetyGetDictValue(const Dictionary& dict, std::string_view key);  // "" when there is none
Dictionary DeleteEmpty(const Dictionary& param);  // a copy without null or blank values

}  // namespace VandUtils
}  // namespace VandSpace
