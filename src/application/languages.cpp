#include "application/languages.h"

#include <algorithm>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/text.h"
#include "platform/device/device.h"
#include "platform/device/preferences.h"

using platform::Preferences, platform::Shared;
using TolvekCore::ToText;

namespace {

// How the choices of text and voice differ.
struct Choice {
  std::string_view saveFlag;
  eLanguageEnum abroad;  // for JR, when the device's language isn't offered
  std::string_view missing, chosen;
};
constexpr Choice kText{LocalizationUtility::LANAGUAGE_SAVE_FLAG, eLanguageEnum::En,
                       "未找到语言配置，中断运行", "当前语言为: "};
constexpr Choice kVoice{LocalizationUtility::CV_SAVE_FLAG, eLanguageEnum::Cn, "未找到配音配置，中断运行",
                        "当前配音为: "};

std::string KeyOf(const Choice& choice) {
  return ToText(LocalizationUtility::currectCountry) + "." + std::string(choice.saveFlag);
}

eLanguageEnum DeviceLanguage() {
  const platform::SystemLanguage language = platform::Device().language;
  return language == platform::SystemLanguage::Chinese ? eLanguageEnum::Cn : eLanguageEnum(language);
}

eLanguageEnum Pick(const Choice& choice, const QNMultiLanguageConfig& row) {
  const auto offered = [&](eLanguageEnum language) {
    return std::ranges::count(row.Languages, language) > 0;
  };
  if (const int saved = Preferences::GetInt(KeyOf(choice), -1); saved >= 0) {
    if (offered(eLanguageEnum(saved))) return eLanguageEnum(saved);
    platform::LogError("无法检测到QNMultiLanguageConfig对应语言配置: " + ToText(eLanguageEnum(saved)));
  }
  if (offered(DeviceLanguage())) return DeviceLanguage();
  return row.AreaCountry == eLocalizationCountryEnum::JR ? choice.abroad : eLanguageEnum(row.AreaCountry);
}

eLanguageEnum Choose(const Choice& choice, const QNMultiLanguageConfig& row) {
  const eLanguageEnum language = Pick(choice, row);
  if (int(language) < 0) {
    const std::string message = std::string(choice.missing) + " " + ToText(language);
    platform::LogError(message);
    throw std::invalid_argument(message);
  }
  Preferences::SetInt(KeyOf(choice), int(language));
  platform::LogWarning(std::string(choice.chosen) + ToText(language));
  return language;
}

std::vector<eLanguageEnum> LanguagesOf(const Shared<QNMultiLanguageConfig>& row) {
  return row ? row->Languages : std::vector<eLanguageEnum>();
}

}  // namespace

eLanguageEnum LocalizationUtility::GetCurrectLanguageEnum(eLocalizationCountryEnum country,
                                                          const Configs& configs) {
  HOTFIX(country, configs);
  currectCountry = country;
  currectMultiLanguageConfig = GetQNMultiLanguageConfig(country, configs);
  if (currectMultiLanguageConfig) currectLanguage = Choose(kText, *currectMultiLanguageConfig);
  return currectLanguage;
}

eLanguageEnum LocalizationUtility::GetCurrectCvEnum(eLocalizationCountryEnum country,
                                                    const Configs& configs) {
  HOTFIX(country, configs);
  currectCountry = country;
  currectMultiCvConfig = GetQNMultiLanguageConfig(country, configs);
  if (currectMultiCvConfig) currectCv = Choose(kVoice, *currectMultiCvConfig);
  return currectCv;
}

Shared<QNMultiLanguageConfig> LocalizationUtility::GetQNMultiLanguageConfig(eLocalizationCountryEnum country,
                                                                            const Configs& configs) {
  for (const Shared<QNMultiLanguageConfig>& row : configs)
    if (row->AreaCountry == country) return row;
  return {};
}

int LocalizationUtility::GetPrefsLanguage() {
  HOTFIX();
  return Preferences::GetInt(KeyOf(kText), -1);
}
int LocalizationUtility::GetPrefsCV() {
  HOTFIX();
  return Preferences::GetInt(KeyOf(kVoice), -1);
}

void LocalizationUtility::SavePrefsLanguage(eLanguageEnum language) {
  HOTFIX(language);
  Preferences::SetInt(KeyOf(kText), int(language));
}

void LocalizationUtility::SavePrefsCV(eLanguageEnum cvType) {
  HOTFIX(cvType);
  Preferences::SetInt(KeyOf(kVoice), int(cvType));
}

std::vector<eLanguageEnum> LocalizationUtility::GetQNMultiLanguageList() {
  HOTFIX();
  return LanguagesOf(currectMultiLanguageConfig);
}
std::vector<eLanguageEnum> LocalizationUtility::GetQNMultiCvList() {
  HOTFIX();
  return LanguagesOf(currectMultiCvConfig);
}

std::string LocalizationUtility::GetCurrLanguageString(eLocalizationCountryEnum country,
                                                       eLanguageEnum currLanguageType) {
  HOTFIX(country, currLanguageType);
  return ToText(currLanguageType) +
         (currLanguageType == eLanguageEnum::Cn ? GetCountryResExtend(country) : "");
}

std::string LocalizationUtility::GetCommonCountryString(eLocalizationCountryEnum country) {
  HOTFIX(country);
  if (country == eLocalizationCountryEnum::Chinese) return "";
  return std::string(COUNTRY_TAGE) + "_" + ToText(country);
}

std::string LocalizationUtility::GetCountryResExtend(eLocalizationCountryEnum country) {
  HOTFIX(country);
  return country == eLocalizationCountryEnum::Chinese ? "" : "_" + ToText(country);
}

std::string LocalizationUtility::AssetPathReplace(std::string_view path,
                                                  const platform::Text& currtCommonCountry,
                                                  std::string_view currLanguageString) {
  HOTFIX(path, currtCommonCountry, currLanguageString);
  std::string replaced = TolvekCore::Replace(path, LANAGUAGE_TAGE, currLanguageString);
  if (!currtCommonCountry.empty()) replaced = TolvekCore::Replace(replaced, COUNTRY_TAGE, currtCommonCountry);
  strAssetPath = replaced;
  return replaced;
}

std::string GameUtility::GetLocationLanguageSetting() {
  HOTFIX();
  std::string source = "return {";
  for (const eLanguageEnum language : LocalizationUtility::GetQNMultiLanguageList())
    source += ToText(int(language)) + ",";
  return source + "}";
}

DESCRIBE_ENUM(eLanguageEnum, Cn, Tw, En, Ko, Ja, Vi, Th)
DESCRIBE_ENUM(eLocalizationCountryEnum, Chinese, JR)
DESCRIBE(QNMultiLanguageConfig, platform::PlainRecord) {
  FIELDS(AreaCountry, Languages);
  CONSTRUCTORS(());
}
DESCRIBE(LocalizationUtility) {
  STATICS(LANAGUAGE_TAGE, COUNTRY_TAGE, LANAGUAGE_SAVE_FLAG, CV_SAVE_FLAG, defaultLanguage, currectCountry,
          currectMultiLanguageConfig, currectMultiCvConfig, currectLanguage, currectCv, strAssetPath);
  METHODS(GetCurrectLanguageEnum, GetCurrectCvEnum, GetPrefsLanguage, GetPrefsCV, SavePrefsLanguage,
          SavePrefsCV, GetQNMultiLanguageList, GetQNMultiCvList, GetCurrLanguageString,
          GetCommonCountryString, GetCountryResExtend, AssetPathReplace);
}

namespace GameUtility {
DESCRIBE_NAMESPACE(GameUtility) { FUNCTIONS(GetLocationLanguageSetting); }
}  // namespace GameUtility
