// The panel of the log that the console monitor has captured, filtered by level and search text, with the
// details of one record. Even while the window is closed it counts records, and colours the frame-rate button
// by the worst level seen.
#pragma once

#include <deque>

#include "devtools/remote/capture/monitors.h"
#include "devtools/window/debugger_panel.h"
#include "devtools/window/gui/list_view.h"

namespace Engine::Ambrel::DebugGUI {

class Console : public DebuggerPanel {
 public:
  enum class LogLevel : std::int32_t { Log = 1, Warning, Error, Exception };
  using Record = RemoteNetDebug::Captured<::LogInfo>;

  bool infoFilter = true, warningFilter = true, errorFilter = true, fatalFilter = true;
  int infoLogCount = 0, warningLogCount = 0, errorLogCount = 0, fatalLogCount = 0;
  bool lockScroll = false;  // the monitor drops nothing while a record is selected
  bool errorJump = true;  // a click on an error opens its details
  std::string searchText;  // applies to new records at once, to the others from the next refresh
  std::deque<Record> displays;  // no more than the monitor keeps
  Record currentSelectLogInfo, needShowInfo;  // needShowInfo fills the panel

  std::string Name() const override { return "Console"; }
  int Priority() const override { return 100; }
  void Initialize() override;
  void Shutdown() override;
  void OnEnter() override { RefreshDisplays(); }
  void OnDraw() override;

  void AddLog(const Record& info);
  int SelectedRow() const { return listView.SelectIndex(); }  // in `displays`; -1: none
  bool CanRemoveData() { return !lockScroll || !currentSelectLogInfo; }
  void RefreshDisplays();
  void Clear();
  static platform::Color32 GetLogStringColor(LogType logType);

 private:
  void RefreshCount();
  bool FilterLog(const ::LogInfo& info) const;
  bool FilterStr(const ::LogInfo& info) const;
  void DropOldest();
  void FollowSelection();  // marks the row of currentSelectLogInfo, wherever it went
  void DrawFilters();
  void DrawTools(bool withKinds);
  void DrawKinds();
  void DrawDetail();
  void DrawList();
  void DrawLogItem(const platform::Area& rect, int index, bool selected, bool focused);
  void OnSelectChanged(int index);
  void OnLogItemClicked(int index);

  GUIExtensions::ListView listView;
  LogLevel maxLogLevel{};
};

}  // namespace Engine::Ambrel::DebugGUI
