#include "sdk/client/constants.h"

#include <span>

#include "core/string_utils.h"
#include "platform/device/device.h"

namespace VandSpace {
namespace {

using Codes = std::span<const std::string_view>;  // in the order of their enumeration

template <class E>
std::map<E, std::string_view> MapOf(Codes codes, E first) {
  std::map<E, std::string_view> map;
  for (const std::string_view code : codes) map.emplace(E(int(first) + int(map.size())), code);
  return map;
}

std::string_view Find(Codes codes, std::string_view text) {
  for (const std::string_view code : codes)
    if (TolvekCore::StringUtils::IEquals(code, text)) return code;
  return {};
}

bool IsAmong(Codes codes, std::string_view text, bool strict) {
  const std::string_view code = Find(codes, text);
  return !code.empty() && (!strict || code == text);
}

}  // namespace

namespace VandLangCode {

constexpr std::string_view kAll[] = {zh_CN, zh_TW, en, fr, ja, ko, ru, vi, de};

std::map<VandLangEnum, std::string_view> GetLangCodeMap() { return MapOf(kAll, VandLangEnum::zh_CN); }
bool IsValid(std::string_view language, bool strict) { return IsAmong(kAll, language, strict); }
std::string_view Defined(std::string_view language) { return Find(kAll, language); }

std::string_view GetSystemLanguage() {
  using enum platform::SystemLanguage;
  constexpr std::pair<platform::SystemLanguage, std::string_view> kSpoken[] = {
      {English, en}, {French, fr},  {German, de},     {Japanese, ja},
      {Korean, ko},  {Russian, ru}, {Vietnamese, vi}, {ChineseTraditional, zh_TW}};
  for (const auto& [language, code] : kSpoken)
    if (language == platform::Device().language) return code;
  return zh_CN;
}

}  // namespace VandLangCode

namespace VandCurrencyCode {

constexpr std::string_view kAll[] = {CNY, TWD, USD, EUR, JPY, KRW, RUB, VND, THB};

std::map<VandCurrencyEnum, std::string_view> GetLangCodeMap() { return MapOf(kAll, VandCurrencyEnum::CNY); }
bool IsValid(std::string_view currencyCode, bool strict) { return IsAmong(kAll, currencyCode, strict); }

}  // namespace VandCurrencyCode
}  // namespace VandSpace
