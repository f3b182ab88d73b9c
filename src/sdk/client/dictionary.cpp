#include "sdk/client/dictionary.h"

#include "base/json.h"
#include "base/json_tree.h"
#include "base/numbers.h"
#include "core/text.h"
#include "core/text_encoding.h"
#include "sdk/client/log.h"

namespace VandSpace {

Dictionary ParseJson(std::string_view text) {
  platform::JsonReader(text).Skip();  // throws for deep nesting, which copying and writing a tree don't check
  // The parser's own error would quote the text, and with it perhaps a secret.
  Dictionary value = Dictionary::parse(text, nullptr, false);
  if (value.is_discarded()) throw platform::JsonError("bad JSON");
  return value;
}

Dictionary ParseObject(std::string_view text) {
  Dictionary value = ParseJson(text);
  if (!value.is_object()) throw platform::JsonError("bad JSON: an object expected");
  return value;
}

// U+FFFD takes the place of each byte that is no UTF-8. Goes through UTF-16, where half a surrogate pair is
// one unit, so that it becomes one U+FFFD, too.
static std::string AsUtf8(std::string_view text) {
  using enum TolvekCore::TextEncoding;
  return TolvekCore::Decode(TolvekCore::Encode(text, Utf16), Utf16);
}

static Dictionary ReadLoosely(platform::JsonReader& json) {
  Dictionary value;
  switch (json.Peek()) {
    case '{':
      value = Dictionary::object();
      json.Object([&](std::string_view name) { value[AsUtf8(name)] = ReadLoosely(json); });
      return value;
    case '[':
      value = Dictionary::array();
      json.Array([&] { value.push_back(ReadLoosely(json)); });
      return value;
    case '"':
      return AsUtf8(json.String());
    default:
      return ParseJson(json.Scalar());
  }
}

Dictionary ParseLoosely(std::string_view text) {
  platform::JsonReader json(text);
  if (json.Peek() != '{') json.Fail("an object expected");
  Dictionary value = ReadLoosely(json);
  json.Finish();
  return value;
}

std::string JsonOf(const Dictionary& value) { return platform::JsonText(value); }

std::string TextOf(const Dictionary& value) {
  if (value.is_string()) return value.get<std::string>();
  return value.is_null() ? "" : JsonOf(value);
}

Dictionary ValueOf(const platform::Text& text) { return text ? Dictionary(text.View()) : Dictionary(); }

int IntegerOf(const Dictionary& value) {
  const std::string text = TextOf(value);
  std::optional<int> number = TolvekCore::ParseNumber<int>(text);
  if (!number) number = platform::WholeNumberAs<int>(TolvekCore::Trim(text));
  if (!number) throw std::invalid_argument("not an integer: " + JsonOf(value));
  return *number;
}

std::string OrderIdOf(const Dictionary& value) {
  const std::string text = value.is_string() || value.is_number_integer() ? TextOf(value) : "";
  if (TolvekCore::Trim(text).empty()) throw std::invalid_argument("an order without an id");
  return text;
}

std::string VandUtils::GetValueFromDic(const Dictionary& dic, std::string_view key) {
  if (const auto found = dic.find(key); found != dic.end()) return TextOf(*found);
  Log::e(std::string(key) + "不存在！请注意！");
  return {};
}

Dictionary VandUtils::SafetyGetDictValue(const Dictionary& dict, std::string_view key) {
  const auto found = key.empty() ? dict.end() : dict.find(key);
  return found == dict.end() || found->is_null() ? Dictionary("") : *found;
}

Dictionary VandUtils::DeleteEmpty(const Dictionary& param) {
  Dictionary kept = Dictionary::object();
  for (const auto& [key, value] : param.items())
    if (!TolvekCore::Trim(TextOf(value)).empty()) kept[key] = value;
  return kept;
}

}  // namespace VandSpace
