// The panel of the launcher's switches, which are kept for later runs, the log's switch, the player's id, and
// the link to the desktop tool. Stored switches take effect when the panel is first entered.
#pragma once

#include "base/type.h"
#include "devtools/window/debugger_panel.h"

namespace Engine::Ambrel::DebugGUI {

class AppSettings : public DebuggerPanel {
 public:
  struct ItemInfo {
    std::string Name;
    bool Value = false;
    const platform::Type* Type = nullptr;  // only bools are drawn
    const platform::Field* Info = nullptr;
  };

  std::vector<ItemInfo> fields;
  std::string userGUID, ip;

  std::string Name() const override { return "AppSettings"; }
  int Priority() const override { return 99; }
  void OnEnter() override;  // the first call turns the log off, unless it was stored as on
  void OnDraw() override;

  void AddField(std::string_view name);
  void ReadUserID();
  void OpenLog(bool on);
  static void ConnectServer(std::string_view ip);  // a failure is logged
  static void StopClient();

 private:
  bool DrawSwitch(std::string_view name, bool& value);  // whether it was flipped
  void DrawItem(ItemInfo& itemInfo);
  void DrawSwitches();
  void DrawActions();
  void DrawConnect(std::string_view idleLabel, bool& ownFlag);

  bool isInit = false, openLog = false, remoteInspectDebug = false;
  bool simulatorConnect = false, phoneConnect = false;  // the button that was used hides the other
  int LogLevel = 0;  // the launcher's at the first entry
  platform::Shared<platform::GuiStyle> style;
};

}  // namespace Engine::Ambrel::DebugGUI
