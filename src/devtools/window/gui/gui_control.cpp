/*
 * Runs the life of a control in each event: build the styles if they are missing or belong to
 * another skin, find a place, then call OnDraw. In a layout, the Layout event only registers the
 * control with the current group and tells it the wanted size; later events draw it where the
 * group has put it. Failures on the way reset the toolkit's global state before they leave.
 */
#include "devtools/window/gui/gui_control.h"

#include <exception>
#include <stdexcept>

#include "devtools/window/gui/layout_groups.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Gui;

// ---- styles ----

void GUIControl::ForceInitStyle() {
  // Both are noted before InitStyle runs, so a style check from inside it doesn't start it again.
  skinType = XGUI::SkinType();
  isInitStyles = true;
  InitStyle();
  if (StylesInitialized) StylesInitialized();
}

void GUIControl::CheckStyle() {
  if (!isInitStyles || skinType != XGUI::SkinType()) ForceInitStyle();
}

void GUIControl::OnSpawned() {
  // Makes the next draw build the styles anew, whatever the control was used for before.
  isInitStyles = false;
  Reset();
}

// ---- drawing ----

void GUIControl::Draw(const Area& rect) {
  XGUI::LastControlRect = position_ = rect;
  try {
    CheckStyle();
    OnDraw(rect);
  } catch (const platform::GuiExit&) {
    // Leaving the event early is control flow and no failure, so it passes unwrapped and without a
    // reset.
    throw;
  } catch (...) {
    XGUI::ResetGlobalState();
    // Each Draw on the way out wraps once more, so for nested controls the cause is the innermost
    // exception.
    std::throw_with_nested(std::runtime_error(""));
  }
}

void GUIControl::Draw(const Area& rect, OptionalStyle style) {
  Style = style.Get();
  Draw(rect);
}

Area GUIControl::DrawLayout(LayoutOptions options) { return DrawLayout({}, options); }

Area GUIControl::DrawLayout(OptionalStyle style, LayoutOptions options) {
  return DrawLayout(RectOffset::From(style.Or(GuiStyle::Empty()).margin), style, options);
}

Area GUIControl::DrawLayout(const RectOffset& margin, OptionalStyle style, LayoutOptions options) {
  try {
    // The styles are needed before Draw would check them, as the height asked for below can depend
    // on them.
    CheckStyle();
  } catch (...) {
    XGUI::ResetGlobalState();
    throw;
  }
  if (XGUILayout::IsPrimitiveGUI()) {
    const GuiStyle& look = style.Or(GuiStyle::Empty());
    const Area rect = ReserveWithoutArea(look, options);
    Draw(rect, look);
    return rect;
  }

  auto& element = XGUIUtility::GetStateObject<LayoutElement>();
  const Area rect = element.Rect();
  if (Gui::Event().type != GuiEvent::Layout) {
    Draw(rect);
    return rect;
  }
  // The control is drawn at its last place before it is asked for its height, which may depend on that.
  element.OnGetInternalHeight = {this, &GUIControl::GetHeight};
  if (BasicGUILayout* group = XGUILayout::CurrentScope()) group->AddElement(element);
  Draw(rect);
  element.Margin = margin;
  // Groups take a size above 0 as given. The last solution is cleared here, before Constrain
  // writes the fixed sizes.
  element.Width = element.Height = 0;
  element.Constrain(options);
  using enum LayoutOption::Type;
  // A dynamic control that asks for 117 gets 117 even with Height(40).
  if (IsDynamicHeight() || !(options.Has(FixedHeight) || options.Has(StretchHeight)))
    element.Height = OnGetHeight();
  // In the Layout event this is still the place from the last solution.
  return rect;
}

Area GUIControl::ReserveWithoutArea(const GuiStyle& style, LayoutOptions options) {
  PooledList<platform::GuiOption> converted;
  bool hasHeight;
  XGUILayout::ConvertOptions(options, hasHeight, *converted);
  if (!hasHeight || IsDynamicHeight()) converted->push_back({platform::GuiOption::Height, GetHeight()});
  return platform::GuiLayout::Reserve({}, style, std::span<const platform::GuiOption>(*converted));
}

// ---- the pointer and the keys ----

void GUIControl::UseControlID(int controlID) {
  XGUIUtility::HotControl = controlID;
  if (UseKeyboardControl) XGUIUtility::KeyboardControl = controlID;
  Gui::Event().Use();
}

// Drops the keyboard focus too, if UseKeyboardControl is set.
void GUIControl::ResetControlID() { UseControlID(0); }

void GUIControl::ResetAllControlID() { XGUIUtility::HotControl = XGUIUtility::KeyboardControl = 0; }

void EventEx::UseAndResetControlId(GuiEvent& e) {
  e.Use();
  XGUIUtility::HotControl = XGUIUtility::KeyboardControl = 0;
}

// ---- a control of callbacks ----

void ManualHandleControl::OnDraw(const Area& rect) {
  if (DrawCallback) DrawCallback(rect);
}

float ManualHandleControl::OnGetHeight() {
  return GetHeightCallBack ? GetHeightCallBack() : MeasuredHeight.value_or(XGUI::SingleLineHeight);
}

}  // namespace Engine::Ambrel::GUIExtensions
