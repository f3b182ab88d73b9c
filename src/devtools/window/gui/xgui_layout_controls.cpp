// XGUILayout's controls: each reserves a rectangle and calls its twin in XGUI.
#include <optional>
#include <stdexcept>

#include "devtools/window/gui/gui_control.h"
#include "devtools/window/gui/layout_groups.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Vec3;
using platform::Vec4;

namespace {

// Heights are read in the layout event only, so nothing is measured in the others.
bool IsLayoutEvent() { return platform::Gui::Event().type == GuiEvent::Layout; }

// Reserves `height`, or one line, unless the options say otherwise.
Area Reserve(const GuiStyle& style, LayoutOptions options, std::optional<float> height = {}) {
  // The state object takes a new passive id, so this must be reached equally often in each event,
  // or the controls after it get other ids and find the wrong state.
  auto& control = XGUIUtility::GetStateObject<ManualHandleControl>();
  // Outside the layout event ReserveWide passes no height; storing that would wipe the measured
  // one.
  if (IsLayoutEvent()) control.MeasuredHeight = height;
  return control.DrawLayout(style, options);
}

// Reserves with stretching width first, then the options, then `last`.
Area ReserveWide(const GuiStyle& style, LayoutOptions options, std::optional<float> height,
                 std::optional<LayoutOption> last = {}) {
  // The options are left out here, but the call itself must stay: it takes the id that the layout
  // event took.
  if (!IsLayoutEvent()) return Reserve(style, {});
  PooledList<LayoutOption> all;
  // The order lets a width among the caller's options replace the stretching, while `last` comes
  // after both.
  all->push_back(LayoutOption::ExpandWidth());
  all->insert(all->end(), options.begin(), options.end());
  if (last) all->push_back(*last);
  return Reserve(style, *all, height);
}

// Only `label` is measured, so a field's value does not change its height. Text hands in its own
// text instead.
Area ReserveField(Caption label, OptionalStyle style, LayoutOptions options) {
  return XGUILayout::GetRect(label, style.Or(XGUI::Skin->textField), options);
}

// Goes straight to Reserve, so no stretching width is added here. With a line of 18 and a space of
// 2, say, one row takes 18 and two take 2 * 18 + 2 = 38.
Area ReserveVector(bool oneRow, OptionalStyle style, LayoutOptions options) {
  const float line = XGUI::SingleLineHeight;
  return Reserve(style.Or(XGUI::Skin->textField), options, oneRow ? line : 2 * line + XGUI::VerticalSpace);
}

}  // namespace

// ---- room ----

void XGUILayout::Space(float space) {
  if (IsPrimitiveGUI()) return platform::GuiLayout::Space(space);
  // In an area without an open group there is no direction to go along: nothing is reserved and no
  // id is taken.
  if (!CurrentScope()) return;
  // `space` is fixed along the group and the other direction stretches: Space(8) is 8 wide in a
  // Horizontal and 8 high in any other group.
  if (dynamic_cast<Horizontal*>(CurrentScope()))
    Reserve(*GuiStyle::Empty(), {LayoutOption::ExpandHeight(), LayoutOption::Width(space)});
  else
    Reserve(*GuiStyle::Empty(), {LayoutOption::Height(space), LayoutOption::ExpandWidth()});
}

void XGUILayout::FlexibleSpace() {
  Reserve(*GuiStyle::Empty(), {LayoutOption::ExpandHeight(), LayoutOption::ExpandWidth()});
}

Area XGUILayout::GetRect(Caption content, OptionalStyle style, LayoutOptions options) {
  using enum LayoutOption::Type;
  const GuiStyle& look = style.Or(XGUI::Skin->label);
  // Measuring is skipped when a fixed height makes it needless, but not if StretchHeight is given
  // as well. No measure means one line.
  const bool measures =
      IsLayoutEvent() && !content.IsEmpty() && (!options.Has(FixedHeight) || options.Has(StretchHeight));
  return ReserveWide(look, options,
                     measures ? std::optional(look.SizeFor(content.Content()).y) : std::nullopt);
}

Area XGUILayout::GetRect(OptionalStyle style, LayoutOptions options) { return GetRect({}, style, options); }
Area XGUILayout::GetRect(LayoutOptions options) { return GetRect({}, {}, options); }

// ---- plain controls ----

bool XGUILayout::Button(Caption content, OptionalStyle style, LayoutOptions options) {
  const GuiStyle& look = style.Or(XGUI::Skin->button);
  return XGUI::Button(GetRect(content, look, options), content, look);
}

// Without a style a Box is drawn as a label; the other overload, given an empty style, takes the
// skin's box instead.
void XGUILayout::Box(Caption content, LayoutOptions options) { Box(content, XGUI::Skin->label, options); }

void XGUILayout::Box(Caption content, OptionalStyle style, LayoutOptions options) {
  const GuiStyle& look = style.Or(XGUI::Skin->box);
  XGUI::Box(GetRect(content, look, options), content, look);
}

void XGUILayout::Label(Caption content, OptionalStyle style, LayoutOptions options) {
  const GuiStyle& look = style.Or(XGUI::Skin->label);
  // This element is there for its width. In the layout event that is the width of the previous
  // layout, so after a resize the height below follows one layout later.
  const float width = GetRect({LayoutOption::Height(.0001f)}).width;
  float height = 0;
  if (IsLayoutEvent())  // one line, until the width is known
    height = width > 0 ? look.HeightFor(content.Content(), width) : look.SizeFor(content.Content()).y;
  // The height goes in as `last`, after the caller's options, so that the wrapped lines decide.
  // Outside the layout event ReserveWide drops it, so the 0 has no effect.
  XGUI::Label(ReserveWide(look, options, {}, LayoutOption::Height(height)), content, look);
}

void XGUILayout::DrawTexture(const XGUI::Image& image, platform::ScaleToFit scaleMode, bool alphaBlend,
                             float imageAspect, LayoutOptions options) {
  // The image is not measured: without a height in the options it gets one line.
  XGUI::DrawTexture(GetRect(options), image, scaleMode, alphaBlend, imageAspect);
}

std::string XGUILayout::TextArea(std::string_view text, int maxLength, OptionalStyle style,
                                 LayoutOptions options) {
  // Grows with the text as it was before this event's edit. The twin gets `style` unresolved, so
  // its own default must agree with the textArea measured here for the text to fit.
  return XGUI::TextArea(GetRect(text, style.Or(XGUI::Skin->textArea), options), text, maxLength, style);
}

std::string XGUILayout::Text(std::string_view text, int maxLength, OptionalStyle style,
                             LayoutOptions options) {
  return XGUI::Text(ReserveField(text, style, options), text, maxLength, style);
}

bool XGUILayout::Toggle(Caption content, bool value, OptionalStyle style, LayoutOptions options) {
  return XGUI::Toggle(GetRect(content, style.Or(XGUI::Skin->toggle), options), content, value, style);
}

int XGUILayout::Toolbar(int selected, std::span<const GuiContent> contents, OptionalStyle style,
                        LayoutOptions options) {
  return XGUI::Toolbar(GetRect(style.Or(XGUI::Skin->button), options), selected, contents, style);
}

int XGUILayout::SelectionGrid(int selected, std::span<const GuiContent> contents, int xCount,
                              OptionalStyle style, LayoutOptions options) {
  // Checked before the division and the cast: 0 would divide by zero and a negative count would
  // turn into a huge one.
  if (xCount < 1) throw std::invalid_argument("a grid needs columns");
  const GuiStyle& look = style.Or(XGUI::Skin->button);
  // Rounds up: 7 contents in 3 columns give (7 + 2) / 3 = 3 rows, and no contents give 0.
  const auto rows = float((contents.size() + std::size_t(xCount) - 1) / std::size_t(xCount));
  // A top margin is added for each row, the first too: 3 rows with a line of 18 and a margin of 4
  // need 54 + 12 = 66.
  const float height = rows * XGUI::SingleLineHeight + rows * float(look.margin.top);
  return XGUI::SelectionGrid(ReserveWide(look, options, {}, LayoutOption::MinHeight(height)), selected,
                             contents, xCount, look);
}

// ---- labelled fields ----

void XGUILayout::LabelField(Caption label, Caption value, OptionalStyle style, LayoutOptions options) {
  // Here the value sets the height, not the label, and `style` serves only to reserve: the twin is
  // called without it.
  XGUI::LabelField(GetRect(value, style, options), label, value);
}

std::string XGUILayout::TextField(Caption label, std::string_view value, OptionalStyle style,
                                  LayoutOptions options) {
  return XGUI::TextField(ReserveField(label, style, options), label, value);
}

bool XGUILayout::ToggleField(Caption label, bool value, OptionalStyle style, LayoutOptions options) {
  return XGUI::ToggleField(GetRect(label, style.Or(XGUI::Skin->toggle), options), label, value);
}

std::uint8_t XGUILayout::ByteField(Caption label, std::uint8_t value, OptionalStyle style,
                                   LayoutOptions options) {
  return XGUI::ByteField(ReserveField(label, style, options), label, value, style);
}

std::int16_t XGUILayout::ShotField(Caption label, std::int16_t value, OptionalStyle style,
                                   LayoutOptions options) {
  return XGUI::ShotField(ReserveField(label, style, options), label, value, style);
}

int XGUILayout::IntField(Caption label, int value, OptionalStyle style, LayoutOptions options) {
  return XGUI::IntField(ReserveField(label, style, options), label, value, style);
}

std::int64_t XGUILayout::LongField(Caption label, std::int64_t value, OptionalStyle style,
                                   LayoutOptions options) {
  return XGUI::LongField(ReserveField(label, style, options), label, value, style);
}

float XGUILayout::FloatField(Caption label, float value, OptionalStyle style, LayoutOptions options) {
  return XGUI::FloatField(ReserveField(label, style, options), label, value, style);
}

double XGUILayout::DoubleField(Caption label, double value, OptionalStyle style, LayoutOptions options) {
  return XGUI::DoubleField(ReserveField(label, style, options), label, value, style);
}

Vec2 XGUILayout::Vector2Field(Caption label, Vec2 value, OptionalStyle style, LayoutOptions options) {
  return XGUI::Vector2Field(ReserveVector(true, style, options), label, value, style);
}

Vec3 XGUILayout::Vector3Field(Caption label, Vec3 value, OptionalStyle style, LayoutOptions options) {
  return XGUI::Vector3Field(ReserveVector(true, style, options), label, value, style);
}

Vec4 XGUILayout::Vector4Field(Caption label, Vec4 value, bool wideMode, OptionalStyle style,
                              LayoutOptions options) {
  // The same wideMode goes to both calls, so that the height reserved suits the form the twin is
  // asked for. False reserves two rows.
  return XGUI::Vector4Field(ReserveVector(wideMode, style, options), label, value, wideMode, style);
}

Area XGUILayout::RectField(Caption label, Area value, bool wideMode, OptionalStyle style,
                           LayoutOptions options) {
  return XGUI::RectField(ReserveVector(wideMode, style, options), label, value, wideMode, style);
}

}  // namespace Engine::Ambrel::GUIExtensions
