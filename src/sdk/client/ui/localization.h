// The SDK's texts in the SDK's language, which is chosen apart from the game's. All that the SDK shows or
// hands to the game is looked up here, so it may be a key of text_codes.h or plain text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/scene/component.h"

namespace VandSpace {

class VandLocalizationManager : public platform::Component {
 public:
  static constexpr std::string_view CACHE_LANGUAGE = "Vand_Language_Code";  // the key of the preference

  static platform::Ref<VandLocalizationManager> GetInstance();  // the first call loads the texts
  static std::string GetLocalText(std::string_view key);  // the key itself when it has no text
  // Returns nullopt where GetLocalText would copy `key`, which may be long.
  static std::optional<std::string> FindLocalText(std::string_view key);
  static void SetLanguage(std::string_view language);  // ignores all but VandLangCodes, whatever their case
  static std::string GetLanguage();  // as it was set; else the system's

  void OnCreate() override;

 private:
  static inline platform::Ref<VandLocalizationManager> _instance;
};

}  // namespace VandSpace
