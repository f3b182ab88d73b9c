// The base of the asset monitor's pages, with the controls that they share. Pages are no panels of the
// window: the asset monitor, or another page, makes and drives them.
#pragma once

#include <string>
#include <string_view>

#include "base/any.h"
#include "devtools/window/assetmonitor/monitor_utils.h"
#include "devtools/window/gui/table_view.h"
#include "devtools/window/gui/xgui_layout.h"

namespace Engine::Bundle {

class BundleInfoPanel : public platform::Object {
 public:
  virtual std::string GetPanelName() const { return {}; }
  virtual void Initialize() {}
  virtual void OnDraw() {}
  virtual void ClosePanel() {}
  virtual void OpenPanel() {}  // called at each switch to the page
  // Called after OpenPanel when the switch came with an argument.
  virtual void OnCreate(const platform::Any& /*info*/) {}
  virtual void BackgroundUpdate() {}  // each frame, whichever page is shown
  virtual void Update() {}
  virtual bool Active() const { return true; }
  virtual void ResetData() {}

 protected:
  using Area = platform::Area;
  using Option = Ambrel::GUIExtensions::LayoutOption;
  using XGUI = Ambrel::GUIExtensions::XGUI;
  using XGUILayout = Ambrel::GUIExtensions::XGUILayout;
  using TableView = Ambrel::GUIExtensions::TableView;
  using TextColorScope = Ambrel::GUIExtensions::TextColorScope;
  template <class Row>
  using DisplayList = Ambrel::GUIExtensions::DisplayList<Row>;

  static constexpr platform::Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kWhite{1, 1, 1, 1},
      kYellow{1, .92156863f, .015686275f, 1};

  static platform::Color ColorOf(ABStatusType status);  // of a row's text
  static bool Matches(std::string_view name, std::string_view search);  // ignores case; empty `search`: all
  static bool IsLayoutEvent();  // the first event of a frame, in which the lists are refreshed
  static void DrawSearchField(std::string& text, float width);
  static bool Button(std::string_view text, float width);
  static bool CellButton(const Area& cell, std::string_view text);
  static bool DrawComparisonToggle(bool& comparedMode);  // true when it was switched
};

}  // namespace Engine::Bundle
