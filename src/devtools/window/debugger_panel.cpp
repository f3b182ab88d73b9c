/*
 * Keeps the debug window's panels as a tree of tabs and passes calls down it. PanelTabs holds
 * siblings and the index of the selected one; a DebuggerPanel forwards entering, leaving, updating
 * and drawing to its selected child. Paths are resolved one segment at a level. The selection is
 * an index, so panels have to be added and sorted before one is selected.
 */
#include "devtools/window/debugger_panel.h"

#include <algorithm>
#include <optional>

#include "base/type.h"
#include "base/utf.h"
#include "core/stable_sort.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"
#include "devtools/window/runtime_debuger.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;

namespace {

constexpr float kTabWidth = 80;  // the least for a short name
constexpr int kFewTabs = 6;

const GuiStyle& SmallTab() {
  // Made once, from the skin's button style at the first call.
  static const auto small = StyleLike(*XGUI::Skin->button, [](GuiStyle& style) { style.fontSize = 11; });
  return *small;
}

// The higher priority comes first; equal ones are sorted by name.
bool StandsBefore(const platform::Shared<DebuggerPanel>& a, const platform::Shared<DebuggerPanel>& b) {
  return a->Priority() != b->Priority() ? a->Priority() > b->Priority() : a->Name() < b->Name();
}

struct SplitPath {
  std::string_view first, rest;
};

std::optional<SplitPath> Split(std::string_view path) {
  const std::size_t slash = path.find('/');
  // The length is counted in UTF-16 units, not bytes. "Information/Other" is split, but "UI/Atlas"
  // stays one name because "UI" has only two. The parts are views into the caller's path.
  if (slash == path.npos || platform::Utf16Length(path.substr(0, slash)) < 3) return std::nullopt;
  return SplitPath{path.substr(0, slash), path.substr(slash + 1)};
}

}  // namespace

// ---- tabs ----

void PanelTabs::Add(platform::Shared<DebuggerPanel> panel) { panels_.push_back(std::move(panel)); }

void PanelTabs::Initialize() {
  TolvekCore::StableSort(panels_, StandsBefore);
  for (const auto& panel : panels_) panel->Initialize();
}

DebuggerPanel* PanelTabs::Find(std::string_view name) const {
  const auto found = std::ranges::find_if(panels_, [&](const auto& panel) { return panel->Name() == name; });
  return found == panels_.end() ? nullptr : found->Get();
}

// Gives null as soon as a segment is unknown or empty, so "Information/" finds nothing.
DebuggerPanel* PanelTabs::FindByPath(std::string_view path) const {
  if (path.empty()) return nullptr;
  const auto split = Split(path);
  if (!split) return Find(path);
  const DebuggerPanel* first = Find(split->first);
  return first ? first->GetPanelByPath(split->rest) : nullptr;
}

DebuggerPanel* PanelTabs::Selected() const {
  return selectTabIndex < 0 ? nullptr : panels_[std::size_t(selectTabIndex)].Get();
}

void PanelTabs::Select(int index) {
  // DrawToolbar calls this on every draw, so choosing the selected tab again must not repeat
  // OnLeave and OnEnter. A grid result of -1 is ignored too.
  if (index < 0 || index >= std::ssize(panels_) || index == selectTabIndex) return;
  // The old panel leaves while it is still the selected one; the new one enters after the index
  // has changed.
  if (DebuggerPanel* left = Selected()) left->OnLeave();
  selectTabIndex = index;
  Selected()->OnEnter();
}

void PanelTabs::Select(std::string_view name) {
  if (name.empty()) return;
  // For an unknown name the search ends at end(), whose index equals the size and is refused by
  // the other Select.
  const auto found = std::ranges::find(panels_, Find(name), &platform::Shared<DebuggerPanel>::Get);
  Select(int(found - panels_.begin()));
}

void PanelTabs::SelectByPath(std::string_view path) {
  const auto split = Split(path);
  if (!split) return Select(path);
  if (DebuggerPanel* first = Find(split->first)) {
    // The outer tab is selected before the rest is followed. If a later segment is unknown, the
    // outer tab stays selected.
    Select(split->first);
    first->SelectByPath(split->rest);
  }
}

// Many tabs get a smaller font, and two lines where the window is too narrow for one.
void PanelTabs::DrawToolbar(float lineHeight) {
  titles_.clear();
  for (const auto& panel : panels_) titles_.push_back(panel->Title());
  const int count = int(titles_.size()), lines = float(count) * kTabWidth > XGUI::WindowSize.x ? 2 : 1;
  const GuiStyle& style = count > kFewTabs ? SmallTab() : *XGUI::Skin->button;
  const Area place = XGUILayout::GetRect(style, {LayoutOption::Height(lineHeight * float(lines))});
  // The column count is rounded up: 21 tabs need 1680 units, so in a window 1280 wide they take
  // two lines of 11 columns.
  Select(XGUI::SelectionGrid(place, selectTabIndex, titles_, (count + lines - 1) / lines, style));
}

// ---- panels ----

void DebuggerPanel::Initialize() { children.Initialize(); }

void DebuggerPanel::Shutdown() {
  for (const auto& child : children) child->Shutdown();
}

void DebuggerPanel::OnEnter() {
  // Select(0) itself calls the child's OnEnter, hence the early return for a child that was
  // selected before. Without children, Select(0) does nothing.
  if (DebuggerPanel* selectTab = children.Selected()) return selectTab->OnEnter();
  children.Select(0);
}

void DebuggerPanel::OnLeave() {
  if (DebuggerPanel* selectTab = children.Selected()) selectTab->OnLeave();
}

void DebuggerPanel::OnUpdate(float elapseSeconds, float realElapseSeconds) {
  if (DebuggerPanel* selectTab = children.Selected()) selectTab->OnUpdate(elapseSeconds, realElapseSeconds);
}

void DebuggerPanel::DrawTabs() {
  if (children.empty()) return;
  children.DrawToolbar(XGUI::SingleLineHeight);
  // Needed for a panel whose own OnEnter did not select a child. The list is not empty here, so
  // Selected cannot be null below.
  if (!children.Selected()) children.Select(0);
  children.Selected()->OnDraw();
}

std::string DebuggerPanel::FullPath() const {
  const std::string above = ParentPath();
  return above.empty() ? Name() : above + "/" + Name();
}

DebuggerPanel* DebuggerPanel::SelectTab(std::string_view name) {
  children.Select(name);
  // This is the child selected now, which for an unknown name is still the previous one.
  return children.Selected();
}

DebuggerPanel* DebuggerPanel::SelectByPath(std::string_view path) {
  const auto split = Split(path);
  if (!split) return SelectTab(path);
  if (DebuggerPanel* child = GetPanel(split->first)) {
    // Goes through the window with the child's full path, so the tabs above this panel are
    // selected as well.
    SelectTab(*child);
    child->SelectByPath(split->rest);
  }
  return children.Selected();
}

DebuggerPanel* DebuggerPanel::SelectTab(const DebuggerPanel& panel) {
  return Debuger->SelectByPath(panel.FullPath());
}

void DebuggerPanel::OpenPanel() { Debuger->OpenPanel(*this); }

DESCRIBE(DebuggerPanel, platform::SharedObject) {}

}  // namespace Engine::Ambrel::DebugGUI
