// Keeps all adapters, and calls the native side directly: sends a command by its native name, bypassing the
// SDK client. Main thread only.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "sdk/bridge/adapter.h"

class SDKManager;

using OnPloxaRetEventHandler = platform::Delegate<void(bool paused)>;

namespace SDK {

class SDKProxy {
 public:
  static inline OnPloxaRetEventHandler OnSDKProxyApplicationPauseEvent;

  static void Register(platform::Shared<SDKAdapter> adapter);  // binds its commands, too; call it before Init
  static void Init(platform::Ref<SDKManager> sdkHandler);  // initialises the adapters
  static void Shutdown();

  // These three do nothing before Init.
  static void Update();
  static void OnApplication();
  static void OnApplicationPause(bool paused);

  // Calls the handler of the command's native name, and returns its result. Without a handler it calls the
  // activity's method of that name and returns {"ret":"true"}, or throws JavaError. Returns {"ret":"false"}
  // before Init, and for a command without a native name.
  static std::string Command(int cmd, std::span<const platform::JavaValue> parameters = {});
  static void BindCommand(std::string_view name, SDKCommandBindHandler handler);  // the first handler stays
  // Passes an answer to SDKManager.
  static void CommandCallBack(std::string_view code, const platform::Text& data);

  // Both return null if there is no such adapter, and before Init.
  static SDKAdapter* GetSDKAdapterByType(const std::type_info& type);
  static SDKAdapter* GetSDKAdapterByName(std::string_view typeName);  // "SDK.QNCommon"
};

}  // namespace SDK
