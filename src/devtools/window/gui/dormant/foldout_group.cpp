/*
 * Draws a toggle as the header of a block and wraps the contents in layout groups, through static
 * calls or as an object drawn into a rectangle. Shared state joins the static calls: a header
 * notes whether it is minimalistic, BeginContents opens the matching groups and puts that flag on
 * a stack, and EndContents takes it off to close the same groups. So BeginContents has to follow
 * its own header directly, and blocks must close in nested order.
 */
#include "devtools/window/gui/dormant/foldout_group.h"

#include "devtools/window/gui/dormant/tab_view.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"
#include "platform/device/preferences.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Preferences;
using platform::Shared;

namespace {

SkinAssetCollection skinAssetCollection;
bool lastMinimalistic = false;  // of the last header
std::vector<bool> indented;  // for each open block, as a header inside changes lastMinimalistic
// An exception skips EndContents, and an entry left on the stack would then be taken for that of a
// later block.
[[maybe_unused]] const bool kForgetsAtReset = bool(XGUI::OnResetGlobalState += [] { indented.clear(); });

Shared<GuiStyle> CommonTitleStyle() {
  return skinAssetCollection.GetOrBuildStyle("title", [] {
    platform::GuiStyleValues style = *XGUI::Skin->label;
    style.margin = {4, 4, 2, 2};
    style.border = {6, 6, 0, 0};
    style.contentOffset = {5, 0};
    style.richText = true;
    style.fixedHeight = XGUI::SkinType() == SkinTarget::Game ? 21 : 17;
    style.normal.background = XGUIUtility::GetBuiltinBackground("group.title.png");
    return style;
  });
}

const GuiStyle& HeaderStyle(OptionalStyle style, bool minimalistic) {
  return style.Or(minimalistic ? XGUI::Skin->label : CommonTitleStyle());
}

// One static caption is reused, so the returned reference shows the text of the latest call.
const GuiContent& WithArrow(std::string_view text, bool open) {
  static GuiContent caption;
  caption.text.assign(open ? "▼\u200A" : "►\u200A").append(text);
  return caption;
}

}  // namespace

// ---- in laid-out code ----

bool FoldoutGroup::DrawHeader(std::string_view text, Flag expand, Flag minimalistic, OptionalStyle style) {
  lastMinimalistic = minimalistic;
  XGUI::BeginChangeCheck();
  expand = XGUILayout::Toggle(WithArrow(text, expand), expand, HeaderStyle(style, minimalistic));
  XGUI::EndChangeCheck();
  return expand;
}

bool FoldoutGroup::DrawHeader(std::string_view key, std::string_view text, Flag defaultExpand,
                              Flag minimalistic, OptionalStyle style) {
  // Nothing is stored until the first toggle, so a changed default still reaches users who never
  // touched this key.
  const bool was = Preferences::GetInt(key, defaultExpand) > 0;
  const bool open = DrawHeader(text, was, minimalistic, style);
  if (open != was) {
    Preferences::SetInt(key, open);
    Preferences::Save();
  }
  return open;
}

bool FoldoutGroup::DrawHeader(std::string_view key, std::string_view text, Flag minimalistic,
                              OptionalStyle style) {
  return DrawHeader(key, text, true, minimalistic, style);
}

bool FoldoutGroup::DrawHeader(std::string_view key, std::string_view text, OptionalStyle style) {
  return DrawHeader(key, text, true, false, style);
}

// The caption doubles as the key: headers with the same text share one state, and a reworded
// header loses its own.
bool FoldoutGroup::DrawHeader(std::string_view text, OptionalStyle style) {
  return DrawHeader(text, text, style);
}

void FoldoutGroup::BeginContents(OptionalStyle style, LayoutOptions options) {
  if (lastMinimalistic) {
    XGUILayout::BeginHorizontal();
    XGUILayout::Space(15);
  }
  XGUILayout::BeginVertical(style.Or(lastMinimalistic ? XGUI::Skin->label : CommonContentStyle()), options);
  indented.push_back(lastMinimalistic);
}

void FoldoutGroup::EndContents() {
  if (!indented.empty()) {
    // A header inside the block may have changed the flag. After a minimalistic one in a plain
    // block, the changed flag would end a horizontal group that was never begun.
    lastMinimalistic = indented.back();
    indented.pop_back();
  }
  XGUILayout::EndVertical();
  if (lastMinimalistic) XGUILayout::EndHorizontal();
}

float FoldoutGroup::GetHeight(float contentHeight, bool expand, bool minimalistic, OptionalStyle titleStyle,
                              OptionalStyle contentStyle) {
  const GuiStyle& title = HeaderStyle(titleStyle, minimalistic);
  const float header = title.fixedHeight + float(title.margin.top);
  if (!expand) return header;
  // With the common padding of 4 on each side, content of 100 adds 8 + 100 - 4 = 104.
  return header + float(contentStyle.Or(CommonContentStyle()).padding.Vertical()) + contentHeight - 4;
}

// ---- as an object ----

void FoldoutGroup::InitStyle() {
  // Every rebuild overwrites both styles, so an owner's own ones belong in StylesInitialized,
  // which runs afterwards.
  TitleStyle = CommonTitleStyle();
  ContentStyle = CommonContentStyle();
}

float FoldoutGroup::TitleHeight() const {
  if (IsMinimalistic) return XGUI::SingleLineHeight;
  // GetHeight can be called before the first draw has built the styles, hence the fallback.
  return (TitleStyle ? TitleStyle : CommonTitleStyle())->fixedHeight;
}

void FoldoutGroup::OnDraw(const Area& rect) {
  const float title = TitleHeight();
  Expand = platform::Gui::Toggle({rect.x, rect.y, rect.width, title}, Expand, WithArrow("这是标题栏", Expand),
                                 (IsMinimalistic ? XGUI::Skin->label : TitleStyle).Get());
  if (!Expand || !DrawContent) return;
  Area content{rect.x, rect.y + title, rect.width, rect.height - title};
  if (IsMinimalistic) {
    // The level is replaced, not raised, so the indent is the same wherever the control is drawn.
    const int level = std::exchange(XGUI::IndentLevel, 1);
    content = XGUI::IndentedRect(content);
    XGUI::IndentLevel = level;
  }
  DrawContent(content, *ContentStyle);
}

float FoldoutGroup::OnGetHeight() {
  return TitleHeight() + (Expand && GetContentHeight ? GetContentHeight() : 0);
}

}  // namespace Engine::Ambrel::GUIExtensions
