// Helpers that several panels share: rows of facts, stored switches, and the state of the scripts.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/object.h"
#include "devtools/window/gui/gui_types.h"

class LuaEnv;

namespace Engine::Ambrel::DebugGUI {

// A value as the pages show it. What the platform doesn't have is shown as unavailable.
struct FactText {
  FactText(std::nullopt_t = std::nullopt) : text("不可用") {}
  FactText(std::string words) : text(std::move(words)) {}
  FactText(std::string_view words) : text(words) {}
  FactText(const char* words) : text(words) {}
  FactText(bool truth) : text(truth ? "True" : "False") {}
  FactText(int number) : text(std::to_string(number)) {}
  FactText(double number);  // up to seven digits
  template <class T>
  FactText(const std::optional<T>& value) : FactText(value ? FactText(*value) : FactText()) {}

  std::string text;
};

struct Fact {
  std::string_view label;
  FactText value;
};
void DrawFacts(std::span<const Fact> facts);
FactText Megabytes(std::optional<std::int64_t> bytes);  // "1.500 MB"

const platform::GuiStyle& BoxStyle();
// Draws a light ground if text of that colour would be lost on the window's dark one; else nothing.
void DrawGroundFor(platform::Color text, const platform::Area& place);
// `wanted`, or less, so that `others` units of the window's width stay free.
GUIExtensions::LayoutOption FittingWidth(float wanted, float others);
inline constexpr auto kFillHeight = GUIExtensions::LayoutOption::ExpandHeight();
void DrawRecycleButton();

// For ListView::OnItemCustomEvent: a press on the left of a row does not select it, so a finger can scroll
// there.
bool ProcessLogItemSelect(const platform::Area& rect, int index);

// Saved at once, in case the game crashes.
void StoreSwitch(std::string_view key, bool on);

platform::Ref<LuaEnv> FindLuaEnv();  // null before scripts run
std::int64_t GetLuaMemory();  // bytes; 0 without an environment

}  // namespace Engine::Ambrel::DebugGUI
