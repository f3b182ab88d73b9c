/*
 * Small controls and helpers for the asset monitor's pages. They keep no state of their own: typed
 * text and the comparison switch live in variables that the page passes by reference.
 */
#include "devtools/window/assetmonitor/page.h"

#include <utility>

#include "core/string_utils.h"
#include "devtools/window/panels/parts.h"

namespace Engine::Bundle {

platform::Color BundleInfoPanel::ColorOf(ABStatusType status) {
  if (status == ABStatusType::Add) return kGreen;
  // None, Remove and Error all keep the normal text colour.
  return status == ABStatusType::Change ? kYellow : XGUI::ContentColor;
}

bool BundleInfoPanel::Matches(std::string_view name, std::string_view search) {
  return search.empty() || TolvekCore::StringUtils::IContains(name, search);
}

bool BundleInfoPanel::IsLayoutEvent() { return platform::Gui::Event().type == platform::GuiEvent::Layout; }

void BundleInfoPanel::DrawSearchField(std::string& text, float width) {
  text = XGUILayout::Text(text, -1, {}, {Ambrel::DebugGUI::FittingWidth(width, 340)});
}

bool BundleInfoPanel::Button(std::string_view text, float width) {
  return XGUILayout::Button(text, {}, {Option::Width(width)});
}

bool BundleInfoPanel::CellButton(const Area& cell, std::string_view text) {
  // Two units less than the cell's height, which leaves a gap to the row below.
  return XGUI::Button({cell.x, cell.y, cell.width, cell.height - 2}, text);
}

bool BundleInfoPanel::DrawComparisonToggle(bool& comparedMode) {
  const bool now = XGUILayout::Toggle("对比模式", comparedMode, {}, {Option::Width(100)});
  // exchange stores the new state and returns the old one, so the result is true only on a switch.
  return std::exchange(comparedMode, now) != now;
}

}  // namespace Engine::Bundle
