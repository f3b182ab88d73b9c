// The launcher's settings, a built-in resource: phones with a notch, the services of each publish type, and
// the languages of each country.
#pragma once

#include "application/launcher.h"

struct SdkNormalPublishConfig : platform::PlainRecord {
  Launcher::PublishTypeEnum publishType = Launcher::PublishTypeEnum::PUBLISH_INT;
  std::string vortleID_android, vortleID_ios;  // ids at the service for crash reports
  std::string DorDorAppID, DorDorURL;  // of the analytics service
};

struct SdkQnPublishConfig : SdkNormalPublishConfig {
  eSdkServerType sdkServerType = eSdkServerType::drelleCenter;
};

struct GameSystemConfig : platform::SharedObject {
  std::vector<std::string> globalMobileNotch;  // parts of model names
  std::vector<platform::Shared<SdkNormalPublishConfig>> sdkNormalPublishConfig;
  std::vector<platform::Shared<SdkQnPublishConfig>> sdkQnPublishConfig;
  LocalizationUtility::Configs qnMultiConfig, qnMultiCVConfig;  // text and voice
  std::vector<std::string> componentInInspector;
  std::string codeSigningKey;  // public, checks the code modules of bundles; empty: none runs

  static inline platform::Shared<GameSystemConfig>
      Config;  // null before it is loaded, and when it is missing
  static inline platform::Shared<platform::SharedObject> ab;
  static void LoadGamesystemconfig();

  // Return the first of that type, or null.
  static platform::Shared<SdkQnPublishConfig> GetQnSdkPublishConfig(Launcher::PublishTypeEnum publishType);
  static platform::Shared<SdkNormalPublishConfig> GetNormalPublishConfig(
      Launcher::PublishTypeEnum publishType);
};
