// How the SDK is set up: by the build's settings/sdk.json, and by the game before it calls Init.
#pragma once

#include <string>
#include <string_view>

#include "sdk/client/lasting.h"

namespace VandSpace {

struct SdkSettings {
  std::string developmentCenter;  // the SDK centre, until the game names its own
  std::string center;  // the game's own
  std::string realNameKey;  // signs the requests of the real-name form

  // Of the older account SDK.
  std::string accountUrl, payUrl;
  std::string accountKey;  // signs the request for the balance
  std::string savedLoginKey;  // 8 characters

  static SdkSettings& Get();  // all empty when the game has none
  void MoveTo(std::string_view origin);  // every address to this scheme, host and port; before the SDK starts
};

class VandGlobal {
 public:
  static void Init() { Lasting<VandGlobal>().systemTag = "android"; }
  static std::string_view GetSysTemTag() { return Lasting<VandGlobal>().systemTag; }
  static std::string_view GetVandSDKVersion() { return "0.1.12"; }

 private:
  std::string_view systemTag = "pc";
};

struct VandConfig {
  // Of the stand-alone channel.
  std::string domain = SdkSettings::Get().developmentCenter;
  std::string channelId = "1";

  bool isLandscape = true;  // which variant of the SDK's screens is shown

  static VandConfig& Get() { return Lasting<VandConfig>(); }
};

struct VandInitConfig {
  std::string appId, appKey;
  bool isDebug = false;
};

}  // namespace VandSpace
