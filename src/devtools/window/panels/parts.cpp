/*
 * Holds the drawing and lookup code that the panels share, from rows of facts to the way to the
 * script environment.
 */
#include "devtools/window/panels/parts.h"

#include <fmt/format.h>

#include <algorithm>

#include "application/script/lumo_manager.h"
#include "assets/asseter_ex.h"
#include "devtools/window/gui/xgui_layout.h"
#include "platform/device/preferences.h"
#include "platform/gpu/texture.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;

// Large numbers turn to exponents: 12345678 is shown as "1.234568E+07".
FactText::FactText(double number) : text(fmt::format("{:.7G}", float(number))) {}

void DrawFacts(std::span<const Fact> facts) {
  // The label width is shared by all drawing, so the old one is put back after the rows.
  const float usual = std::exchange(XGUI::LabelWidth, 220);  // room for the longest label
  for (const Fact& fact : facts) XGUILayout::LabelField(fact.label, fact.value.text);
  XGUI::LabelWidth = usual;
}

FactText Megabytes(std::optional<std::int64_t> bytes) {
  constexpr float MBSize = 1 << 20;
  return bytes ? fmt::format("{:.3f} MB", float(*bytes) / MBSize) : FactText();
}

const GuiStyle& BoxStyle() { return *XGUI::Skin->box; }

LayoutOption FittingWidth(float wanted, float others) {
  return LayoutOption::Width(std::min(wanted, XGUI::WindowSize.x - others));
}

void DrawGroundFor(platform::Color text, const Area& place) {
  constexpr float kDark = .3f;
  // Green weighs most in the brightness: pure green gives .7152 and needs no ground, pure red
  // gives .2126 and gets one. Call this before drawing the text, or the ground covers it.
  if (.2126f * text.r + .7152f * text.g + .0722f * text.b > kDark) return;
  XGUI::BeginColor({.87f, .89f, .92f, 1});
  XGUI::DrawTexture(place, platform::WhiteTexture());
  XGUI::EndColor();
}

void DrawRecycleButton() {
  if (XGUILayout::Button("AssterEx.ForceAssetRecyleCheck()")) AsseterEx::ForceAssetRecyleCheck();
}

bool ProcessLogItemSelect(const Area& rect, int /*index*/) {
  const GuiEvent& event = platform::Gui::Event();
  // The left 30% of the row: in a row 400 wide starting at 0, a press at 100 returns false, one at
  // 200 true.
  const Area left{rect.x, rect.y, rect.width * .3f, rect.height};
  return event.type != GuiEvent::MouseDown || !left.Contains(event.position);
}

void StoreSwitch(std::string_view key, bool on) {
  platform::Preferences::SetInt(key, on);
  platform::Preferences::Save();
}

platform::Ref<LuaEnv> FindLuaEnv() {
  return LumoManager::Exists() ? LumoManager::Instance()->GetLuaEnv() : nullptr;
}

std::int64_t GetLuaMemory() { return FindLuaEnv() ? std::int64_t(platform::ScriptMemory()) : 0; }

}  // namespace Engine::Ambrel::DebugGUI
