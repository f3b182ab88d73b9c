// The register of all adapters, and the direct road to the native side: a command by its native name, past
// the SDK client. Main thread only.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "sdk/bridge/adapter.h"

class SDKManager;

using OnPloxaRetEventHandler = platform::Delegate<void(bool paused)>;

namespace SDK {

class SDKProxy {
 public:
  static inline OnPloxaRetEventHandler OnSDKProxyApplicationPauseEvent;  // += and -=

  static void Register(platform::Shared<SDKAdapter> adapter);  // here and in the command table; before Init
  static void Init(platform::Ref<SDKManager> sdkHandler);  // the adapters by weight
  static void Shutdown();

  // These three do nothing before Init.
  static void Update();
  static void OnApplication();
  static void OnApplicationPause(bool paused);

  // Gives what the handler of the command's native name gives. Without one it calls the activity's method of
  // that name and gives {"ret":"true"}, or throws JavaError. {"ret":"false"}: before Init, or no such name.
  static std::string Command(int cmd, std::span<const platform::JavaValue> parameters = {});
  static void BindCommand(std::string_view name, SDKCommandBindHandler handler);  // the first one stays
  static void CommandCallBack(std::string_view code,
                              const platform::Text& data);  // an answer, to the manager

  // Null when there is none, and before Init.
  static SDKAdapter* GetSDKAdapterByType(const std::type_info& type);
  static SDKAdapter* GetSDKAdapterByName(std::string_view typeName);  // "SDK.QNCommon"
};

}  // namespace SDK
