// The panel that tries out the tutorial guides, through the scripts' functions in "DebugGuide"; a missing
// function is skipped. It also sets the delay with which the server's messages are received.
#pragma once

#include <cstdint>
#include <optional>

#include "base/delegate.h"
#include "devtools/window/debugger_panel.h"

namespace Engine::Ambrel::DebugGUI {

// A saved form of the page's settings, for an editor to keep.
struct GuideDebugSolution {
  std::int64_t GuideStartID = 0, GuideEndID = 0;
  bool IsAuto = false;
  float GuideFreamTime = 1;
  bool FollowOPerateGuide = false;
};

struct GuideDebugConfig : platform::SharedObject {
  static constexpr std::string_view configPath = "Settings/GuideDebugConfig";
  static inline platform::Shared<GuideDebugConfig> Instance;
  GuideDebugSolution Solutions;
};

class GuideDebugAction {
 public:
  using DrawId = platform::Delegate<std::int64_t(std::int64_t)>;  // draws a field, and returns what it holds

  float recvNetDelay = 0;
  std::int64_t guidStartID = 0, guidEndID = 0, endTriggerID = 0;
  bool isAuto = false, followOperateGuide = false;
  bool IsEditorGuideRuning = false, IsEditorGuideAutoRuning = false;
  int tabIndex = 0;
  float guidFreamTime = 1;  // seconds of a step
  platform::Delegate<void()> RepaintAction;  // at every event, while the guides can be controlled
  DrawId DrawGuidStartIDAction, DrawGuidEndIDAction, DrawEndTriggerIDAction;

  void OnEnable();
  void DrawToolBar();
  static void ResetGuide();
  void ReadConfig() {}  // the game keeps none
  void SaveConfig() {}

 private:
  void DrawDelay();
  void DrawControl();
  void StartGuide() const;
};

class GuideDebug : public DebuggerPanel {
 public:
  static constexpr std::string_view debugGuideLuaPath = "UI.Guide.Control.DebugGuide";

  std::optional<GuideDebugAction> guideDebugAction;  // from the first entry on

  std::string Name() const override { return "GuideDebug"; }
  void Init();
  void OnEnter() override;
  void OnLeave() override {}
  void OnDraw() override;
};

}  // namespace Engine::Ambrel::DebugGUI
