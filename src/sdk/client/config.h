// How the SDK is set up: by the build's settings/sdk.json, and by the game before it calls Init.
#pragma once

#include <string>
#include <string_view>

#include "sdk/client/lasting.h"

namespace VandSpace {

struct SdkSettings {
  std::string developmentCenter;  // the SDK server's address, until the game chooses `center`
  std::string center;  // the SDK server's address for the game
  std::string realNameKey;  // signs the requests of the real-name form

  // For the older account SDK.
  std::string accountUrl, payUrl;
  std::string accountKey;  // signs the request for the balance
  std::string savedLoginKey;  // encrypts the saved login; 8 characters

  static SdkSettings& Get();  // all empty without settings/sdk.json
  // Gives every address this scheme, host and port. Call it before the SDK starts.
  void MoveTo(std::string_view origin);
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
  // For the stand-alone channel.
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
