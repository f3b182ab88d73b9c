#include "sdk/client/ui/localization.h"

#include <map>

#include "base/json.h"
#include "base/log.h"
#include "platform/assets/data_assets.h"
#include "platform/assets/object_archive.h"
#include "platform/device/preferences.h"
#include "sdk/client/constants.h"
#include "sdk/client/lasting.h"
#include "sdk/client/lasting_object.h"

using namespace platform;

namespace VandSpace {
namespace {

// {"PAY_SUC": {"zh-CN": "支付成功", "en": "Paid"}, ...}
constexpr std::string_view kResource = "VandSDK/Localization/Localization";

struct Texts : std::map<std::string, std::string, std::less<>> {};

Texts ReadTexts(std::string_view language) {
  const Shared<TextAsset> file = AssetAs<TextAsset>(BuiltInResources().Load(kResource));
  if (!file) throw std::runtime_error("no such built-in text");
  Texts texts;
  JsonReader reader(file->bytes);
  reader.Object([&](std::string_view key) {
    reader.Object([&](std::string_view code) {
      code == language ? void(texts[std::string(key)] = reader.String()) : void(reader.Skip());
    });
  });
  return texts;
}

void LoadTexts() {
  Texts& localizationTexts = Lasting<Texts>();
  localizationTexts.clear();
  const std::string_view language = VandLangCode::Defined(VandLocalizationManager::GetLanguage());
  Guarded([&] { localizationTexts = ReadTexts(language); }, kResource);
}

}  // namespace

Ref<VandLocalizationManager> VandLocalizationManager::GetInstance() {
  return FindOrMake(_instance, "(vandsdk_localization)");
}

void VandLocalizationManager::OnCreate() { LoadTexts(); }

std::string VandLocalizationManager::GetLocalText(std::string_view key) {
  return FindLocalText(key).value_or(std::string(key));
}

std::optional<std::string> VandLocalizationManager::FindLocalText(std::string_view key) {
  const Texts& texts = Lasting<Texts>();
  const auto found = key.empty() ? texts.end() : texts.find(key);
  return found == texts.end() ? std::nullopt : std::optional(found->second);
}

void VandLocalizationManager::SetLanguage(std::string_view language) {
  if (!VandLangCode::IsValid(language, false)) return;
  Preferences::SetString(CACHE_LANGUAGE, language);
  Preferences::Save();
  LoadTexts();
}

std::string VandLocalizationManager::GetLanguage() {
  return Preferences::GetString(CACHE_LANGUAGE, VandLangCode::GetSystemLanguage());
}

}  // namespace VandSpace
