// What the panels of the server's messages and of the SDK's traffic share: a table of a monitor's records
// that can be searched and sorted, and in its place the details of one record. A new record only marks the
// rows as outdated.
#pragma once

#include <compare>
#include <string>
#include <utility>
#include <vector>

#include "devtools/remote/capture/record_monitor.h"
#include "devtools/remote/link/remote_net_helper.h"
#include "devtools/window/debugger_panel.h"
#include "devtools/window/gui/table_view.h"

namespace Engine::Ambrel::DebugGUI {

// The drawing, the same for all records.
class TrafficPanel : public DebuggerPanel {
 public:
  int Priority() const override { return 99; }
  void OnDraw() override;

 protected:
  enum Column { kDirection, kTime, kCommand, kNumber, kAction };
  TrafficPanel(GUIExtensions::GUIButton command, GUIExtensions::GUIButton number);

  struct Cells {
    bool sent = false;
    RemoteNetDebug::Ticks time = 0;
    std::string command, number;
  };
  virtual bool HasMonitor() const = 0;
  virtual void Refresh() = 0;
  virtual void Clear() = 0;
  virtual int RowCount() = 0;
  virtual Cells CellsAt(int index) = 0;
  virtual std::string DetailAt(int index) = 0;

  std::string searchText;
  GUIExtensions::TableView table_;

 private:
  void DrawTools();
  void DrawTable();
  void DrawRow(const platform::Area& rect, int index, bool selected, bool focused);
  void DrawDetail();

  std::string selectFullName;  // the details; empty while the table is shown
  int clickedRow_ = -1;
};

// The rows. They share ownership of the records, which others may clear from the monitor.
template <class Record>
class TrafficPanelOf : public TrafficPanel {
 public:
  void OnEnter() override {
    Monitor::SetUpdateHandle({this, &TrafficPanelOf::Refresh});
    Refresh();
  }
  void OnLeave() override { Monitor::RemoveUpdateHandle(); }
  void OnDraw() override {
    // The monitor may have been created after OnEnter.
    if (HasMonitor() && !std::exchange(hadMonitor_, true)) OnEnter();
    TrafficPanel::OnDraw();
  }

 protected:
  using TrafficPanel::TrafficPanel;

  virtual bool Matches(const Record& record) const = 0;  // called only with a search text
  virtual std::strong_ordering Compare(int column, const Record& a, const Record& b) const = 0;
  virtual Cells CellsOf(const Record& record) const = 0;
  virtual std::string DetailOf(const Record& record) const = 0;

 private:
  using Monitor = RemoteNetDebug::RecordMonitor<Record>;
  using Row = RemoteNetDebug::Captured<Record>;

  bool HasMonitor() const final { return !Monitor::IsNotInitialization(); }
  void Refresh() final { displayList.Mark(); }
  void Clear() final { Monitor::ClearList(); }
  int RowCount() final { return displayList.Count(); }
  Cells CellsAt(int index) final { return CellsOf(*displayList.At(index)); }
  std::string DetailAt(int index) final { return DetailOf(*displayList.At(index)); }

  void ListRows(std::vector<Row>& rows) const {
    for (const Row& record : Monitor::GetOrigionList())
      if (searchText.empty() || Matches(*record)) rows.push_back(record);
    table_.Sort(rows, [this](int column, const Record& a, const Record& b) { return Compare(column, a, b); });
  }

  GUIExtensions::DisplayList<Row> displayList{[this](std::vector<Row>& rows) { ListRows(rows); }};
  bool hadMonitor_ = false;
};

}  // namespace Engine::Ambrel::DebugGUI
