#include "sdk/client/net/signing.h"

#include <fmt/core.h>

#include <map>
#include <stdexcept>

#include "base/files.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "core/md5_utils.h"
#include "core/string_utils.h"
#include "core/text.h"
#include "platform/device/ciphers.h"
#include "platform/device/http.h"
#include "sdk/client/utils.h"

using namespace platform;

namespace VandSpace {

static std::string Unescaped(std::string_view value) {
  return UnescapeUrl(TolvekCore::Replace(value, "+", " "));
}

std::string QueryOf(const Dictionary& param, Escape key, Escape value) {
  std::string query;
  for (const auto& pair : param.items())
    query += fmt::format("{}{}={}", query.empty() ? "" : "&", key(pair.key()), value(TextOf(pair.value())));
  return query;
}

void AddIfMissing(std::string& url, std::string_view key, std::string_view value) {
  const auto follows = [&](char mark) { return url.find(fmt::format("{}{}=", mark, key)) != url.npos; };
  if (VandUtils::IsBlank(value) || follows('?') || follows('&')) return;
  url += fmt::format("{}{}={}", url.find('?') == url.npos ? '?' : '&', key, value);
}

Text VandUtils::GetSign(const Dictionary& param, std::string_view signMd5) {
  return GetSignNotOrder(DictionaryOrder(param), signMd5);
}

Text VandUtils::GetSignNotOrder(const Dictionary& param, std::string_view signMd5) {
  if (param.empty()) return {};
  Dictionary covered = param;
  covered.erase("sign");
  return MD5(QueryOf(covered, AsItIs, Unescaped).append(signMd5));
}

Dictionary VandUtils::DictionaryOrder(const Dictionary& dic) {
  std::map<std::u16string, std::string> keys;
  for (const auto& pair : dic.items()) keys.emplace(ToUtf16(pair.key()), pair.key());
  Dictionary ordered = Dictionary::object();
  for (const auto& [units, key] : keys) ordered[key] = dic[key];
  return ordered;
}

std::string VandUtils::GetRequestURL(std::string_view url, const Dictionary& param) {
  return std::string(url) + (param.empty() ? "" : "?") + QueryOf(param, AsItIs, AsItIs);
}

std::string VandUtils::MD5(std::string_view content) { return TolvekCore::Misc::MD5Utils::GetMD5(content); }

std::string VandUtils::GetMD5HashFromFile(const std::string& fileName, bool toUpper) {
  try {
    const std::string digits = TolvekCore::Misc::Md5Sum().AddFile(fileName).Finish();
    return toUpper ? TolvekCore::StringUtils::UpperCase(digits) : digits;
  } catch (const std::exception& error) {
    throw std::runtime_error(fmt::format("GetMD5HashFromFile() fail,error:{}", error.what()));
  }
}

std::string VandUtils::GetSHA1(const std::string& s) {
  if (const std::optional<std::string> bytes = ReadFile(s)) return Sha1Of(*bytes);
  LogWarning("cannot read " + s);
  return {};
}

}  // namespace VandSpace
