/*
 * Draws a row of tab buttons over framed content. The object sends each change of its selection,
 * by a click or by a new list, through SetSelectIndex, which tells the owner; with the static
 * calls the caller keeps the index.
 */
#include "devtools/window/gui/dormant/tab_view.h"

#include <algorithm>

#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {
namespace {

// With three tabs, 7 becomes 2 and -1 becomes 0. The empty list is caught first because std::clamp
// must not get an upper bound below the lower one.
int Within(std::span<const GuiContent> tabs, int index) {
  return tabs.empty() ? -1 : std::clamp(index, 0, int(tabs.size()) - 1);
}

platform::GuiStyleValues GroupContentStyle() {
  platform::GuiStyleValues style = *XGUI::Skin->label;
  style.normal.background = XGUIUtility::GetBuiltinBackground("group.content.png");
  style.margin = {4, 4, 0, 2};
  style.border = style.padding = {4, 4, 4, 4};
  return style;
}

}  // namespace

platform::Shared<GuiStyle> CommonContentStyle() {
  static SkinAssetCollection skinAssetCollection;
  return skinAssetCollection.GetOrBuildStyle("content", GroupContentStyle);
}

void TabView::SetTabs(Captions value) {
  tabs = std::move(value);
  SetSelectIndex(tabs ? Within(*tabs, selectIndex) : -1);
}

void TabView::SetSelectIndex(int value) {
  // The index is stored before the callback runs, so the callback reads the new one, and setting
  // the same value again there doesn't recurse.
  if (std::exchange(selectIndex, value) != value && SelectIndexChanged) SelectIndexChanged(value);
}

void TabView::InitStyle() {
  ContentStyle = CommonContentStyle();
  // Unlike the frame, a button style set by the owner survives a rebuild.
  if (!TabButtonStyle) TabButtonStyle = XGUI::Skin->button;
}

void TabView::OnDraw(const Area& rect) {
  if (!tabs) return;
  const XGUILayout::AreaGuard guard;
  XGUILayout::BeginLayout(rect, LayoutOverflowMode::Scroll);
  // A click counts at once: the callback runs first, then the content of the new tab is drawn.
  SetSelectIndex(XGUILayout::Toolbar(selectIndex, *tabs, TabButtonStyle));
  XGUILayout::BeginVertical(ContentStyle, {LayoutOption::ExpandHeight()});
  DrawContent(selectIndex);
  XGUILayout::EndVertical();
  XGUILayout::EndLayout();
}

void TabView::DrawContent(int) {
  if (DrawLayoutContent) DrawLayoutContent(selectIndex);
}

int TabView::DrawTabs(std::span<const GuiContent> tabs, int selectIndex, OptionalStyle style) {
  return tabs.empty() ? -1 : XGUILayout::Toolbar(Within(tabs, selectIndex), tabs, style);
}

void TabView::BeginContent(OptionalStyle style, LayoutOptions options) {
  XGUILayout::BeginVertical(style.Or(CommonContentStyle()), options);
}

void TabView::EndContent() { XGUILayout::EndVertical(); }

}  // namespace Engine::Ambrel::GUIExtensions
