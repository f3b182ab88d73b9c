// The page of load statistics: a row for each path that was loaded, and each template that was copied, since
// the asset monitor was first drawn.
#pragma once

#include "devtools/window/assetmonitor/load_model.h"
#include "devtools/window/assetmonitor/page.h"

namespace Engine::Bundle {

class ResourceAnalysisPanel : public BundleInfoPanel {
 public:
  ResourceAnalysisPanel();

  std::string GetPanelName() const override { return "资源加载统计"; }
  void Initialize() override;
  void OpenPanel() override;
  void OnDraw() override;
  void ResetData() override;
  void RefreshDisplay() { displayList.Mark(); }

 private:
  using Row = const ResAnalysisData*;
  void ListRows(std::vector<Row>& rows) const;
  void DrawTools();
  void DrawTableCell(const Area& rect, int index, bool selected, bool focused);
  void OnItemSelect(int index);

  std::string searchText, selectFullName;
  bool comparedMode = false;
  const platform::Shared<ResAnalysisDataModel> monitorDataModel = platform::Make<ResAnalysisDataModel>();
  TableView table_;
  DisplayList<Row> displayList{[this](std::vector<Row>& rows) { ListRows(rows); }};
};

}  // namespace Engine::Bundle
