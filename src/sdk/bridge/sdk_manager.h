// The bridge's object in the scene, "AndroidSDKManager" under "Boot". It starts and steps the adapters, and
// receives the answers that the native side sends by name. It outlives a restart.
#pragma once

#include <string_view>

#include "sdk/bridge/sdk_event.h"

class SDKManager : public SDKEvent {
 public:
  static inline platform::Delegate<void(std::string_view message)> luaReciveSDKMsg;  // the scripts' own
  platform::Any Handler;
  bool UseNimbra = false;

  // Filled by the writer of the device's log files.
  static inline platform::Delegate<void(std::string_view content)> WriteConsoleInFile;

  static platform::Ref<SDKManager> Inst();
  static bool Exists() { return bool(_inst); }
  void Init();
  void OnApplication();
  bool OnGetMessage(std::string_view code, const platform::Text& json);  // false: its receiver threw
  void OnNativeMessage(
      std::string_view message);  // the same, as Java sends it: {"code": "...", "json": "..."}

  void OnFrame() override;
  void OnPause(bool paused) override;
  void OnDestroy() override { luaReciveSDKMsg = nullptr; }  // a restart calls it, too

 private:
  static inline platform::Ref<SDKManager> _inst;
};
