// Areas and groups; the controls are in xgui_layout_controls.cpp.
#include "devtools/window/gui/xgui_layout.h"

#include <stdexcept>

#include "devtools/window/gui/gui_pool.h"
#include "devtools/window/gui/layout_groups.h"
#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::GuiLayout;
using platform::GuiOption;

namespace {

// RootScope is the first group opened in the area and takes its rectangle; CurrentScope is the
// innermost group still open. Neither is owned here.
struct LayoutGroupInfo {  // an open area
  Area rect;
  BasicGUILayout *RootScope = nullptr, *CurrentScope = nullptr;
};
// Innermost area last. While it is empty, the group calls go to the platform's layout instead.
std::vector<LayoutGroupInfo> layoutGroupStack;

// Options converted for the platform's layout, for the length of a call.
class Converted {
 public:
  explicit Converted(LayoutOptions options) {
    bool hasHeight;
    XGUILayout::ConvertOptions(options, hasHeight, *list_);
  }
  // The span points into list_, so it is valid while this object lives. A temporary made in the
  // argument list lasts until the call has returned.
  operator platform::GuiOptions() const { return std::span<const GuiOption>(*list_); }

 private:
  PooledList<GuiOption> list_;
};

}  // namespace

// ---- areas ----

bool XGUILayout::IsPrimitiveGUI() { return layoutGroupStack.empty(); }

BasicGUILayout* XGUILayout::CurrentScope() {
  // Null without an area, and also inside one whose groups have all been closed.
  return layoutGroupStack.empty() ? nullptr : layoutGroupStack.back().CurrentScope;
}

void XGUILayout::BeginLayout(const Area& rect, LayoutOverflowMode overflowMode, OptionalStyle style) {
  // The area must be on the stack before BeginVertical, which would otherwise open a group of the
  // platform's layout.
  layoutGroupStack.push_back({rect});
  BeginVertical(overflowMode, style, {});
}

void XGUILayout::BeginLayout(const Area& rect, OptionalStyle style) {
  BeginLayout(rect, LayoutOverflowMode::Hidden, style);
}

void XGUILayout::EndLayout() {
  Endlayout();
  // Endlayout should have closed the root. If a horizontal group was left open, that one was
  // closed instead, the root is still current, and this throws with the area still on the stack.
  if (CurrentScope()) ThrowScopeStackError();
  layoutGroupStack.pop_back();
}

// Remembers how many areas were open, so that those left behind when an exception passes can be
// dropped.
XGUILayout::AreaGuard::AreaGuard() : open_(layoutGroupStack.size()) {}

XGUILayout::AreaGuard::~AreaGuard() {
  // The test matters, because resize would otherwise add blank areas when fewer are open than
  // before.
  if (layoutGroupStack.size() > open_) layoutGroupStack.resize(open_);
}

void XGUILayout::ThrowScopeStackError() { throw std::logic_error("GUI stack error, scope type not match"); }

// ---- groups ----

void XGUILayout::Beginlayout(BasicGUILayout& layout, LayoutOverflowMode overflowMode, OptionalStyle style,
                             LayoutOptions options) {
  // Reset in the layout event alone; the frame's other events work with what that event gathered.
  if (platform::Gui::Event().type == GuiEvent::Layout) layout.Reset();
  layout.SetOverflowMode(overflowMode);
  layout.SetStyle(style);
  LayoutGroupInfo& area = layoutGroupStack.back();
  // The first group fills the area. Those that follow get their place through their parent.
  if (!area.RootScope) {
    area.RootScope = &layout;
    layout.X = area.rect.x;
    layout.Y = area.rect.y;
    layout.Width = area.rect.width;
    layout.Height = area.rect.height;
  }
  // The previous innermost group becomes the parent, and Endlayout goes back to it. The link is
  // made before BeginLayout runs.
  layout.parent = std::exchange(area.CurrentScope, &layout);
  if (layout.parent) layout.parent->AddElement(layout);
  layout.BeginLayout(options);
}

void XGUILayout::Endlayout() {
  BasicGUILayout* group = CurrentScope();
  // Reached without an area, or after its last group was closed. Whichever End call led here, the
  // innermost group is the one closed.
  if (!group) ThrowScopeStackError();
  group->EndLayout();
  layoutGroupStack.back().CurrentScope = group->parent;
}

void XGUILayout::BeginHorizontal(OptionalStyle style, LayoutOptions options) {
  BeginHorizontal(LayoutOverflowMode::None, style, options);
}

void XGUILayout::BeginHorizontal(LayoutOverflowMode overflowMode, OptionalStyle style,
                                 LayoutOptions options) {
  // The platform's group isn't given overflowMode, so that has an effect only inside an area.
  if (IsPrimitiveGUI()) return GuiLayout::BeginHorizontal(&style.Or(GuiStyle::Empty()), Converted(options));
  Beginlayout(XGUIUtility::GetStateObject<Horizontal>(), overflowMode, style, options);
}

void XGUILayout::EndHorizontal() { IsPrimitiveGUI() ? GuiLayout::EndHorizontal() : Endlayout(); }

void XGUILayout::BeginVertical(OptionalStyle style, LayoutOptions options) {
  BeginVertical(LayoutOverflowMode::None, style, options);
}

void XGUILayout::BeginVertical(LayoutOverflowMode overflowMode, OptionalStyle style, LayoutOptions options) {
  if (IsPrimitiveGUI()) return GuiLayout::BeginVertical(&style.Or(GuiStyle::Empty()), Converted(options));
  Beginlayout(XGUIUtility::GetStateObject<Vertical>(), overflowMode, style, options);
}

void XGUILayout::EndVertical() { IsPrimitiveGUI() ? GuiLayout::EndVertical() : Endlayout(); }

Vec2 XGUILayout::BeginScrollView(OptionalStyle style, LayoutOptions options) {
  // The position is kept in a state object between events, for callers that don't store it
  // themselves.
  GUIPoint& point = XGUIUtility::GetStateObject<GUIPoint>();
  const Vec2 position = BeginScrollView({point.X, point.Y}, style, options);
  point = {position.x, position.y};
  return position;
}

Vec2 XGUILayout::BeginScrollView(Vec2 scrollPos, OptionalStyle style, LayoutOptions options) {
  if (IsPrimitiveGUI())
    return GuiLayout::BeginScrollView(scrollPos, &style.Or(GuiStyle::Empty()), Converted(options));
  // Inside an area the position returned is the view's own; outside, the platform derives it from
  // the one passed in.
  ScrollView& view = XGUIUtility::GetStateObject<ScrollView>();
  Beginlayout(view, LayoutOverflowMode::Scroll, style, options);
  return view.ScrollPos;
}

void XGUILayout::EndScrollView() { IsPrimitiveGUI() ? GuiLayout::EndScrollView() : Endlayout(); }

// ---- options for the platform's layout ----

void XGUILayout::ConvertOptions(LayoutOptions options, bool& hasHeight, std::vector<GuiOption>& results) {
  using Type = LayoutOption::Type;
  // Indexed by the number of the Type, so the order must match that enum, with the two stretch
  // types last.
  static constexpr GuiOption::Kind kKinds[] = {GuiOption::Width,       GuiOption::Height,
                                               GuiOption::MinWidth,    GuiOption::MaxWidth,
                                               GuiOption::MinHeight,   GuiOption::MaxHeight,
                                               GuiOption::ExpandWidth, GuiOption::ExpandHeight};  // by Type

  // A minimum or maximum height doesn't count as having one.
  hasHeight = options.Has(Type::FixedHeight) || options.Has(Type::StretchHeight);
  for (const auto [type, value] : options) {
    // A type beyond the table has no counterpart on the platform and is left out.
    if (std::size_t(type) >= std::size(kKinds)) continue;
    // Added to what `results` already holds. The stretch options pass 1 whatever their own value,
    // so StretchWidth becomes ExpandWidth with 1.
    results.push_back({kKinds[std::size_t(type)], type >= Type::StretchWidth ? 1 : value});
  }
}

std::vector<GuiOption> XGUILayout::ConvertOptions(LayoutOptions options) {
  std::vector<GuiOption> results;
  bool hasHeight;
  ConvertOptions(options, hasHeight, results);
  return results;
}

}  // namespace Engine::Ambrel::GUIExtensions
