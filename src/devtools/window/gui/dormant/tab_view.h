// A row of tabs over framed content, which the owner draws with XGUILayout: an object that keeps the
// selection, or three static calls.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "devtools/window/gui/gui_control.h"

namespace Engine::Ambrel::GUIExtensions {

class TabView : public GUIControl {
 public:
  float ContentHeight = 100;
  platform::Shared<GuiStyle> TabButtonStyle, ContentStyle;
  platform::Delegate<void(int tab)> DrawLayoutContent, SelectIndexChanged;

  using Captions = std::optional<std::vector<GuiContent>>;  // nullopt: nothing is drawn, not even the frame
  const Captions& Tabs() const { return tabs; }
  void SetTabs(Captions value);  // brings the selection into their range; -1 when there are none
  int SelectIndex() const { return selectIndex; }
  void SetSelectIndex(int value);

  static int DrawTabs(std::span<const GuiContent> tabs, int selectIndex, OptionalStyle style = {});
  static void BeginContent(OptionalStyle style = {}, LayoutOptions options = {});
  static void EndContent();

 protected:
  void InitStyle() override;
  void OnDraw(const Area& rect) override;
  float OnGetHeight() override { return ContentHeight + XGUI::SingleLineHeight; }
  virtual void DrawContent(int index);

 private:
  int selectIndex = 0;
  Captions tabs;
};

platform::Shared<GuiStyle> CommonContentStyle();  // the frame round the content of tabs and foldouts

}  // namespace Engine::Ambrel::GUIExtensions
