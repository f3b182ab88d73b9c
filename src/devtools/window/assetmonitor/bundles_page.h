// The page of open bundles, with four tabs: the loader's counters, the bundles, their assets, and the details
// of one bundle. The selection is a bundle's id, so it stays with that bundle while rows come, go and are
// sorted. After a soft restart the page begins anew with the new loader.
#pragma once

#include <optional>

#include "devtools/window/assetmonitor/bundle_model.h"
#include "devtools/window/assetmonitor/detail_page.h"

namespace Engine::Bundle {

class RuntimeInfoPanel : public BundleInfoPanel {
 public:
  static constexpr std::string_view ASSETBUNDLELOADMODE = "AssetBundle加载模式",
                                    RESOURCELOADMODE = "Resource加载模式", OVER_VIEW = "总览",
                                    PACKAGE_LOADED = "已加载包", PACKAGE_DETAILS = "选中包详细信息",
                                    ASSET_BUNDLES = "资源列表";
  enum AssetBundlePanel : int {
    OverViewPanel,
    RuntimeBundleListPanel,
    AllAssetInfoPanel,
    BundleDetailsPanel
  };

  RuntimeInfoPanel();

  std::string GetPanelName() const override { return "基础信息"; }
  void Initialize() override;
  void OpenPanel() override;
  void OnDraw() override;
  void BackgroundUpdate() override { runtimeDetailPanel.BackgroundUpdate(); }

  void RefreshDisplay() { displayList.Mark(); }
  void RefreshABResInfoDisplay() { assetDisplayList.Mark(); }
  void ResetDetalData();

  // Null without a selection, or while its bundle has no row. Valid until the next load or unload.
  const ABRuntimeMonitorData* SelectData() { return displayList.At(RowOf(selectedId_)); }
  const std::string& SearchText() const { return detalSearchText; }
  // Both leave the selection as it is when the bundle has no row.
  void TryGetInfoByID(int runtimeID);
  void JumpToRuntimeBundleListPanel(int id);

 private:
  using BundleRow = const ABRuntimeMonitorData*;
  using AssetRow = const ABRuntimeResMonitorData*;

  void ListBundles(std::vector<BundleRow>& rows) const;
  void ListAssets(std::vector<AssetRow>& rows);
  int RowOf(std::optional<int> bundleId);  // -1: none
  RuntimeBundleInfoLoadType LoadTypeOf(AssetRow row) const;
  void OnBundleUnLoad(RuntimeBundleInfo& obj);
  void OnSelectChanged(int index);
  void OnResMonitorSelectChange(int index);

  void DrawOverview() const;
  void DrawBundleTools();
  void DrawBundles();
  void DrawTableCell(const Area& rect, int index, bool selected, bool focused);
  void DrawAssets();
  void OnDrawResMonitor(const Area& rect, int index, bool selected, bool focused);
  void DrawDetails(bool theTabChanged);

  std::optional<ABRuntimeMonitorModel> monitorDataModel;  // from Initialize on
  RuntimeDetailPanel runtimeDetailPanel{*this};
  std::string titleInfoText;
  platform::GuiContent tabContents[4] = {OVER_VIEW, PACKAGE_LOADED, ASSET_BUNDLES, PACKAGE_DETAILS};
  int tabIndex = OverViewPanel, lastTabIndex = -1;
  bool comparedMode = false;
  std::string searchText, detalSearchText;  // of the bundles; of the assets and the details
  std::string path;  // shown under the lists: the name in the row selected last
  std::optional<int> selectedId_;

  TableView bundleTable_;
  TableView assetTable_{TableView::Headers::Labels, {{"路径"}, {"操作", 100}}};
  DisplayList<BundleRow> displayList{[this](std::vector<BundleRow>& rows) { ListBundles(rows); }};
  DisplayList<AssetRow> assetDisplayList{[this](std::vector<AssetRow>& rows) { ListAssets(rows); }};
};

}  // namespace Engine::Bundle
