// The game's editions, and their languages for text and voice: which are offered, which the player has, and
// where a language's assets lie. The choice is made at each start and soft restart, and saved for each
// country. Main thread only.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/record.h"

// The numbers are those of platform::SystemLanguage.
enum class eLanguageEnum : int { Cn = 40, Tw = 41, En = 10, Ko = 23, Ja = 22, Vi = 39, Th = 36 };
enum class eLocalizationCountryEnum : int { Chinese = 40, JR = 23 };

struct QNMultiLanguageConfig : platform::PlainRecord {
  eLocalizationCountryEnum AreaCountry = eLocalizationCountryEnum::Chinese;
  std::vector<eLanguageEnum> Languages;
};

struct LocalizationUtility {
  using Configs = std::vector<platform::Shared<QNMultiLanguageConfig>>;

  static constexpr std::string_view LANAGUAGE_TAGE = "#L", COUNTRY_TAGE = "Localization/Common",
                                    LANAGUAGE_SAVE_FLAG = "SettingLanguageKey", CV_SAVE_FLAG = "SettingCVKey";
  static constexpr eLanguageEnum defaultLanguage = eLanguageEnum::Cn;

  static inline eLocalizationCountryEnum currectCountry = eLocalizationCountryEnum::Chinese;
  static inline platform::Shared<QNMultiLanguageConfig> currectMultiLanguageConfig, currectMultiCvConfig;
  static inline eLanguageEnum currectLanguage = defaultLanguage, currectCv = defaultLanguage;
  static inline std::string strAssetPath;  // the last path that AssetPathReplace made

  // The saved language if still offered, else the device's if offered, else the country's default. A country
  // that `configs` lacks keeps the last choice.
  static eLanguageEnum GetCurrectLanguageEnum(eLocalizationCountryEnum country, const Configs& configs);
  static eLanguageEnum GetCurrectCvEnum(eLocalizationCountryEnum country, const Configs& configs);
  static platform::Shared<QNMultiLanguageConfig> GetQNMultiLanguageConfig(eLocalizationCountryEnum country,
                                                                          const Configs& configs);

  static int GetPrefsLanguage();  // -1: none is saved
  static int GetPrefsCV();
  static void SavePrefsLanguage(eLanguageEnum language);  // counts from the next start or restart
  static void SavePrefsCV(eLanguageEnum cvType);

  static std::vector<eLanguageEnum> GetQNMultiLanguageList();
  static std::vector<eLanguageEnum> GetQNMultiCvList();

  // Such as "En". Chinese is "Cn", but "Cn_JR" abroad.
  static std::string GetCurrLanguageString(eLocalizationCountryEnum country, eLanguageEnum currLanguageType);
  static std::string GetCommonCountryString(eLocalizationCountryEnum country);  // "Localization/Common_JR"
  static std::string GetCountryResExtend(eLocalizationCountryEnum country);  // "_JR"; both "" for Chinese
  static std::string AssetPathReplace(std::string_view path, const platform::Text& currtCommonCountry,
                                      std::string_view currLanguageString);
};

namespace GameUtility {
std::string GetLocationLanguageSetting();  // the offered text languages: "return {40,10,}"
}
