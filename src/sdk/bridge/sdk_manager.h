// The bridge's scene object, "AndroidSDKManager" under "Boot". It starts and updates the adapters, and
// receives the native side's answers, which are messages to that name. It outlives a restart.
#pragma once

#include <string_view>

#include "sdk/bridge/sdk_event.h"

class SDKManager : public SDKEvent {
 public:
  static inline platform::Delegate<void(std::string_view message)> luaReciveSDKMsg;  // only scripts use it
  platform::Any Handler;
  bool UseNimbra = false;

  // Filled by the writer of the device's log files.
  static inline platform::Delegate<void(std::string_view content)> WriteConsoleInFile;

  static platform::Ref<SDKManager> Inst();
  static bool Exists() { return bool(_inst); }
  void Init();
  void OnApplication();
  bool OnGetMessage(std::string_view code, const platform::Text& json);  // false: its receiver threw
  // Hands OnGetMessage a message of Java: {"code": "...", "json": "..."}.
  void OnNativeMessage(std::string_view message);

  void OnFrame() override;
  void OnPause(bool paused) override;
  void OnDestroy() override { luaReciveSDKMsg = nullptr; }  // a restart calls it, too

 private:
  static inline platform::Ref<SDKManager> _inst;
};
