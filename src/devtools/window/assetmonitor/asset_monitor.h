// The window's panel "AssetMonitor": the page of open bundles, the page of load statistics, and a button that
// releases unused assets. Watching begins when the panel is first drawn with a loader installed.
#pragma once

#include <array>
#include <climits>
#include <memory>

#include "base/any.h"
#include "devtools/window/assetmonitor/page.h"
#include "devtools/window/debugger_panel.h"

namespace Engine::Bundle {

class ResourceMonitorPanel : public Ambrel::DebugGUI::DebuggerPanel {
 public:
  std::string Name() const override { return "AssetMonitor"; }
  void OnUpdate(float elapseSeconds, float realElapseSeconds) override;
  void OnDraw() override;

  void Init();
  void ChangeTabIndex(int index, platform::Any argument);  // `argument` goes to that page's OnCreate

 private:
  void DrawTopRow();

  std::array<std::unique_ptr<BundleInfoPanel>, 2> bundleInfoPanels;
  std::array<platform::GuiContent, 2> tabNames;
  int tabIndex = 0, lastTabIndex = INT_MAX;
  platform::Any param;
  bool isInit = false;
};

}  // namespace Engine::Bundle
