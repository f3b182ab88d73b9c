#include "application/game_system_config.h"

#include "base/methods.h"
#include "platform/assets/object_archive.h"

using platform::Shared;

template <class Publish>
static Shared<Publish> FirstOf(const std::vector<Shared<Publish>>& all,
                               Launcher::PublishTypeEnum publishType) {
  for (const Shared<Publish>& one : all)
    if (one->publishType == publishType) return one;
  return {};
}

void GameSystemConfig::LoadGamesystemconfig() {
  Config =
      platform::AssetAs<GameSystemConfig>(platform::BuiltInResources().Load("Launcher/GameSystemConfig"));
}

Shared<SdkQnPublishConfig> GameSystemConfig::GetQnSdkPublishConfig(Launcher::PublishTypeEnum publishType) {
  return Config ? FirstOf(Config->sdkQnPublishConfig, publishType) : nullptr;
}

Shared<SdkNormalPublishConfig> GameSystemConfig::GetNormalPublishConfig(
    Launcher::PublishTypeEnum publishType) {
  return Config ? FirstOf(Config->sdkNormalPublishConfig, publishType) : nullptr;
}

DESCRIBE(SdkNormalPublishConfig, platform::PlainRecord) {
  FIELDS(publishType, vortleID_android, vortleID_ios, DorDorAppID, DorDorURL);
}
DESCRIBE(SdkQnPublishConfig, SdkNormalPublishConfig) { FIELDS(sdkServerType); }

DESCRIBE(GameSystemConfig, platform::SharedObject) {
  FIELDS(globalMobileNotch, sdkNormalPublishConfig, sdkQnPublishConfig, qnMultiConfig, qnMultiCVConfig,
         componentInInspector, codeSigningKey);
  STATICS(Config, ab);
  METHODS(LoadGamesystemconfig, GetQnSdkPublishConfig, GetNormalPublishConfig);
}
