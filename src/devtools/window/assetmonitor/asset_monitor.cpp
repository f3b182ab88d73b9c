/*
 * Draws the resource monitor: a row of tabs with a button to free assets, and below it the
 * selected page. Pages are created at the first draw that finds a loader, and later get background
 * updates while they are active. A tab change, by click or by ChangeTabIndex, takes effect in
 * DrawTopRow, which opens the page and hands over a waiting argument.
 */
#include "devtools/window/assetmonitor/asset_monitor.h"

#include <utility>

#include "assets/asseter.h"
#include "base/type.h"
#include "devtools/window/assetmonitor/bundles_page.h"
#include "devtools/window/assetmonitor/loads_page.h"

namespace Engine::Bundle {

using namespace Ambrel::GUIExtensions;
using Ambrel::Asseter;

void ResourceMonitorPanel::Init() {
  isInit = true;
  bundleInfoPanels = {std::make_unique<RuntimeInfoPanel>(), std::make_unique<ResourceAnalysisPanel>()};
  for (const auto& page : bundleInfoPanels) page->Initialize();
}

void ResourceMonitorPanel::ChangeTabIndex(int index, platform::Any argument) {
  // The cast turns a negative index into a huge one, so this one test rejects both ends.
  if (std::size_t(index) >= bundleInfoPanels.size()) return;
  tabIndex = index;
  param = std::move(argument);
}

void ResourceMonitorPanel::OnUpdate(float, float) {
  if (!isInit) return;
  for (const auto& page : bundleInfoPanels)
    if (page->Active()) page->BackgroundUpdate();
}

void ResourceMonitorPanel::OnDraw() {
  if (!Asseter::Loader()) return;
  if (!isInit) Init();
  DrawTopRow();
  // Looked up after the top row, which may have changed tabIndex.
  BundleInfoPanel& page = *bundleInfoPanels[std::size_t(tabIndex)];
  if (page.Active()) page.OnDraw();
}

void ResourceMonitorPanel::DrawTopRow() {
  for (std::size_t i = 0; const auto& page : bundleInfoPanels)
    tabNames[i++].text = page->GetPanelName() + (page->Active() ? "" : "(未激活)");

  const XGUILayout::HorizontalScope row(XGUI::Skin->box);
  tabIndex = XGUILayout::Toolbar(tabIndex, tabNames);
  if (std::exchange(lastTabIndex, tabIndex) != tabIndex) {
    BundleInfoPanel& page = *bundleInfoPanels[std::size_t(tabIndex)];
    page.OpenPanel();
    // The exchange empties param, so the argument is delivered once.
    if (param) page.OnCreate(std::exchange(param, {}));
  }
  if (XGUILayout::Button("清理资源", {}, {LayoutOption::Width(100)})) Asseter::ForceAssetRecyleCheck();
}

DESCRIBE(ResourceMonitorPanel, Ambrel::DebugGUI::DebuggerPanel) {}

}  // namespace Engine::Bundle
