// The details of the bundle selected in a RuntimeInfoPanel, on four tabs: what holds it and what it has
// cached; its assets; what it needs; and other open bundles that need the same. The lists of the shown tab
// are made anew in each frame, filtered by that panel's search text, and hold only copies and weak
// references.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "devtools/window/assetmonitor/bundle_model.h"
#include "devtools/window/assetmonitor/page.h"

namespace Engine::Bundle {

class RuntimeInfoPanel;

class RuntimeDetailPanel : public BundleInfoPanel {
 public:
  enum DisplayPanel : int { BasePanel, ResourcePanel, DependPackagePanel, ReserveDependPackagePanel };
  enum class DisplayInfoType : std::int32_t { None, Error };  // Error: a dependency that is not open
  struct DisplayData {
    int ID = 0;  // of an asset, or of a bundle
    std::string Name;
    DisplayInfoType InfoType = DisplayInfoType::None;
  };

  explicit RuntimeDetailPanel(RuntimeInfoPanel& panel);

  std::string GetPanelName() const override { return "运行时"; }
  void Initialize() override { loader = InstalledBundleLoader(); }
  void OpenPanel() override;
  void OnDraw() override;
  void ResetData() override;

  bool SelectDataIsNull() const { return !Selected(); }
  static bool IsAlive(Binder weakReference) { return bool(weakReference); }
  // The target's name in lower case, or its class's if it has none. Empty when the target has gone.
  static std::string GetWeakReferanceTargetName(Binder weakReference);

 private:
  platform::Ref<RuntimeBundleInfo> Selected() const;
  bool IsWanted(std::string_view name) const;

  void RefreshTab(const RuntimeBundleInfo& bundle);
  void RefreshWeakReferaceDisplay(const RuntimeBundleInfo& bundle);
  void RefreshMainSubAssetInfoDisplay(const RuntimeBundleInfo& bundle);
  void RefreshDetalInfoDisplay(const RuntimeBundleInfo& bundle);
  void AddPositiveDependence(const BundleInfo& info);
  void RefreshReverseDisplay(const RuntimeBundleInfo& bundle);
  bool FindDependInRuntimeInfos(int dependID, ABRuntimeMonitorData& data) const;

  bool DrawTabs(const RuntimeBundleInfo& bundle);  // true when another tab was chosen
  void DrawBase(const RuntimeBundleInfo& bundle);
  void DrawList();
  void DrawReverse();
  void DrawWeakReferenceCell(const Area& rect, int index, bool selected, bool focused);
  void DrawDetailsAssetTableCell(const Area& rect, int index, bool selected, bool focused);
  void DrawDetailsTableCell(const Area& rect, int index, bool selected, bool focused);
  void OnDrawReverseDependence(const Area& rect, int index, bool selected, bool focused);

  RuntimeInfoPanel& runTimeInfoPanel;
  platform::Ref<AssetBundleLoader> loader;
  int tabIndex = BasePanel;

  std::vector<Binder> weakReferences;
  std::vector<AssetData> mainSubAssetsDisplayList;
  std::vector<DisplayData> assetInfoDisplayList;  // of the second or third tab
  std::map<int, ABRuntimeMonitorData> reverseDependenceOrigionList;  // by bundle id, not filtered
  std::vector<ABRuntimeMonitorData> reverseDependenceDisplayList;
  bool reverseListChanged_ = false;  // while it was being drawn

  TableView weakTable_{TableView::Headers::Labels, {{"弱引用名字"}, {"操作", 80}}};
  TableView reverseTable_{TableView::Headers::Labels, weakTable_.tabButtonList};
  Ambrel::GUIExtensions::ListView mainSubAssetListView, assetInfoListView;
};

}  // namespace Engine::Bundle
