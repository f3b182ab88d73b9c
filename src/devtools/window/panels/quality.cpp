// The page that chooses the level of quality.
#include "platform/gpu/quality.h"

#include <fmt/format.h>

#include "devtools/window/debugger_panel.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/panels/parts.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;

class Quality : public DebuggerPanel {
 public:
  std::string Name() const override { return "Quality"; }
  std::string ParentPath() const override { return "Profiler"; }
  int Priority() const override { return 70; }

  void OnDraw() override {
    const int level = platform::QualityLevel();
    XGUILayout::Label("<b>Quality Settings</b>");
    const XGUILayout::VerticalScope box(BoxStyle());
    XGUILayout::Label(fmt::format("Quality Level: {0}", platform::kQualityNames.at(std::size_t(level))), {},
                      {LayoutOption::Height(30)});
    m_ApplyExpensiveChanges =
        XGUILayout::Toggle("Apply expensive changes on quality level change.", m_ApplyExpensiveChanges);
    XGUILayout::Space(10);
    const int chosen = XGUILayout::SelectionGrid(level, XGUI::TrTempContents(platform::kQualityNames), 1,
                                                 XGUI::Skin->toggle);
    if (chosen != level) platform::SetQualityLevel(chosen, m_ApplyExpensiveChanges);
  }

 private:
  bool m_ApplyExpensiveChanges = false;
};

DESCRIBE(Quality, DebuggerPanel) {}

}  // namespace Engine::Ambrel::DebugGUI
