// The scripts' memory, and a place to type Lua and run it. What fails is logged.
#include "application/script/lumo_manager.h"
#include "base/log.h"
#include "base/type.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/panels/parts.h"
#include "devtools/window/runtime_debuger.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;

class Lua : public DebuggerPanel {
 public:
  std::string Name() const override { return "Lua"; }

  void OnDraw() override {
    XGUILayout::Label("Information");
    {
      const XGUILayout::VerticalScope box(BoxStyle());
      DrawFacts({{{"Lua Memory Size:", Megabytes(GetLuaMemory())}, {"Lua Node Size:", GetLuaNode()}}});
    }
    XGUILayout::Space(10);
    const XGUILayout::VerticalScope box(BoxStyle(), {kFillHeight});
    // The buttons are drawn before the text area, so a press runs the text as the previous draw
    // left it, and a clear already shows in this draw.
    DrawButtons();
    DrawRecycleButton();
    inputCode = XGUILayout::TextArea(inputCode, -1, {}, {kFillHeight});
  }

 private:
  static std::string GetLuaNode() { return "0"; }  // nodes are not counted

  // Logs an error, not an exception: the operator's statistics count exceptions.
  static void Run(std::string_view code) {
    try {
      FindLuaEnv()->DoString(code);
    } catch (const std::exception& error) {
      platform::LogError(error.what());
    }
  }

  static void Collect() {
    // Lua frees an object with a finalizer only in a cycle after the one that finalizes it, so one
    // round would not be enough. The environment is looked up again before each round, and the
    // loop ends if it has gone.
    for (int round = 0; round < 3 && FindLuaEnv(); ++round)
      LumoManager::Instance()->SafeDoString("collectgarbage('collect')");
  }

  void DrawButtons() {
    const XGUILayout::HorizontalScope row;
    if (XGUILayout::Button("Lua GC")) Collect();
    if (XGUILayout::Button("ClearLuaCode")) inputCode.clear();
    if (XGUILayout::Button("RunLuaCode") && !inputCode.empty()) Run(inputCode);
    // Run catches the script's exceptions, so the debugger is hidden even when the window could
    // not be opened.
    if (XGUILayout::Button("打开View")) {
      Run("UIManager:GetInstance():OpenWindow(ConfigManager.UIConfig.UIDebugView.Name)");
      if (Debuger) Debuger->Hide();
    }
  }

  std::string inputCode;
};

DESCRIBE(Lua, DebuggerPanel) {}

}  // namespace Engine::Ambrel::DebugGUI
