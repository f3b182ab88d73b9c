// The languages, currencies and permissions that the SDK knows.
#pragma once

#include <map>
#include <string_view>

#include "base/each.h"

// Text constants that equal their names.
#define VAND_NAMES(...) PX_EACH(VAND_NAME, __VA_ARGS__)
#define VAND_NAME(name) inline constexpr std::string_view name = #name;

namespace VandSpace {

enum class VandLangEnum : int { zh_CN = 101, zh_TW, en, fr, ja, ko, ru, vi, de };
enum class VandCurrencyEnum : int { CNY = 101, TWD, USD, EUR, JPY, KRW, RUB, VND, THB };

namespace VandLangCode {

inline constexpr std::string_view zh_CN = "zh-CN", zh_TW = "zh-TW";
VAND_NAMES(en, fr, ja, ko, ru, vi, de)

std::map<VandLangEnum, std::string_view> GetLangCodeMap();
bool IsValid(std::string_view language, bool strict);  // not strict: whatever its case
std::string_view Defined(std::string_view language);  // "en" for "EN"; empty for an unknown language
std::string_view GetSystemLanguage();  // zh_CN for all that the SDK doesn't speak

}  // namespace VandLangCode

namespace VandCurrencyCode {

VAND_NAMES(CNY, TWD, USD, EUR, JPY, KRW, RUB, VND, THB)

std::map<VandCurrencyEnum, std::string_view> GetLangCodeMap();
bool IsValid(std::string_view currencyCode, bool strict);

}  // namespace VandCurrencyCode

namespace VandPermissionCode {

VAND_NAMES(CAMERA, READ_CONTACTS, WRITE_CONTACTS, ACCESS_FINE_LOCATION, RECORD_AUDIO, POST_NOTIFICATIONS,
           BLUETOOTH, ANDROID_ACCESS_COARSE_LOCATION, ANDROID_ACCESS_BACKGROUND_LOCATION,
           ANDROID_READ_EXTERNAL_STORAGE, ANDROID_WRITE_EXTERNAL_STORAGE, IOS_READ_MEDIA_IMAGES,
           IOS_WRITE_MEDIA_IMAGES)

}  // namespace VandPermissionCode
}  // namespace VandSpace
