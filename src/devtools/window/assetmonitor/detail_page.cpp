/*
 * Shows one bundle, the one selected in the owning page, on four tabs: its basics, its assets, the
 * bundles it depends on, and open bundles that share its dependencies. OnDraw takes the bundle
 * from the page, refills the current tab's lists at the layout event, and then draws from those
 * lists. ResetData only empties them; the next layout fills them again. Row buttons can empty a
 * list or change the selection in the middle of a draw, so each cell looks its row up by index and
 * accepts that it may be gone.
 */
#include "devtools/window/assetmonitor/detail_page.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "core/string_utils.h"
#include "core/text.h"
#include "devtools/window/assetmonitor/bundles_page.h"
#include "platform/scene/scene.h"

namespace Engine::Bundle {

using Page = RuntimeDetailPanel;

namespace {

// Null when a row's button has emptied the list while it is drawn.
template <class Row>
const Row* RowAt(const std::vector<Row>& rows, int index) {
  // A negative index becomes a huge unsigned number, so this one comparison rejects it as well as
  // an index past the end.
  return std::size_t(index) < rows.size() ? &rows[std::size_t(index)] : nullptr;
}

}  // namespace

Page::RuntimeDetailPanel(RuntimeInfoPanel& panel) : runTimeInfoPanel(panel) {
  weakTable_.List().OnDrawItem = {this, &Page::DrawWeakReferenceCell};
  mainSubAssetListView.OnDrawItem = {this, &Page::DrawDetailsAssetTableCell};
  assetInfoListView.OnDrawItem = {this, &Page::DrawDetailsTableCell};
  reverseTable_.List().OnDrawItem = {this, &Page::OnDrawReverseDependence};
}

void Page::OpenPanel() {
  // The old lists go first and the tab is set before RefreshTab, which chooses by tab what to
  // fill.
  ResetData();
  tabIndex = BasePanel;
  if (const auto bundle = Selected()) RefreshTab(*bundle);
}

void Page::ResetData() {
  weakReferences.clear();
  mainSubAssetsDisplayList.clear();
  assetInfoDisplayList.clear();
  reverseDependenceOrigionList.clear();
  reverseDependenceDisplayList.clear();
}

platform::Ref<RuntimeBundleInfo> Page::Selected() const {
  const ABRuntimeMonitorData* data = runTimeInfoPanel.SelectData();
  // Null both without a selected row and for a record whose bundle was unloaded, so callers need a
  // single test.
  return data ? data->runtimeBundleInfo : nullptr;
}

bool Page::IsWanted(std::string_view name) const { return Matches(name, runTimeInfoPanel.SearchText()); }

std::string Page::GetWeakReferanceTargetName(Binder weakReference) {
  if (!IsAlive(weakReference)) return {};
  const platform::Object& target = *weakReference;
  // A component goes by the name of its object, another target by its asset name, and one without
  // a name by its class. The result is in lower case: a component on an object "Player" gives
  // "player". A dead target gives an empty string.
  const auto component = weakReference.As<platform::Component>();
  const std::string name = component ? component->object->name : platform::NameOfAsset(weakReference);
  return TolvekCore::StringUtils::LowerCase(name.empty() ? ResourceMonitorUtils::ClassNameOf(target) : name);
}

// ---- the lists ----

void Page::RefreshTab(const RuntimeBundleInfo& bundle) {
  // On other tabs the list is built only while it is empty, which includes just after ResetData. A
  // bundle for which nothing is found is therefore searched again at each layout.
  if (tabIndex == ReserveDependPackagePanel || reverseDependenceOrigionList.empty())
    RefreshReverseDisplay(bundle);  // the tab's title shows its count
  if (tabIndex == BasePanel) {
    RefreshWeakReferaceDisplay(bundle);
    RefreshMainSubAssetInfoDisplay(bundle);
  }
  RefreshDetalInfoDisplay(bundle);
}

void Page::RefreshWeakReferaceDisplay(const RuntimeBundleInfo& bundle) {
  weakReferences.clear();
  // Without a search text the names are not worked out at all. Holders already dead are then
  // listed too and drawn as missing.
  for (const RuntimeBundleInfo::Binding& binding : bundle.references)
    if (runTimeInfoPanel.SearchText().empty() || IsWanted(GetWeakReferanceTargetName(binding.holder)))
      weakReferences.push_back(binding.holder);
}

void Page::RefreshMainSubAssetInfoDisplay(const RuntimeBundleInfo& bundle) {
  mainSubAssetsDisplayList = ResourceMonitorUtils::ParsingRuntimeBundleInfo(bundle, true);
  std::erase_if(mainSubAssetsDisplayList, [this](const AssetData& row) { return !IsWanted(row.Name); });
}

void Page::RefreshDetalInfoDisplay(const RuntimeBundleInfo& bundle) {
  // The asset and dependency tabs share this list. On the other two it is left empty.
  assetInfoDisplayList.clear();
  if (tabIndex == DependPackagePanel) AddPositiveDependence(bundle.info);
  if (tabIndex == ResourcePanel)
    for (const AssetInfo& asset : bundle.info.assetInfos)
      assetInfoDisplayList.push_back({asset.id, std::string(asset.loadPath)});
  std::erase_if(assetInfoDisplayList, [this](const DisplayData& row) { return !IsWanted(row.Name); });
}

void Page::AddPositiveDependence(const BundleInfo& info) {
  if (!loader->database) return;
  for (const int id : info.depends) {
    // A dependency's id is also its index in the database's table; an id outside the table is
    // skipped. For dependencies 2 and 9 with only 2 open, 2 is listed normally and 9 is marked
    // Error, which draws it in red.
    const BundleInfo* needed = RowAt(loader->database->bundleInfos, id);
    if (!needed) continue;
    const bool open = loader->loadedBundleMap.contains(id);
    assetInfoDisplayList.push_back(
        {id, std::string(needed->Name()), open ? DisplayInfoType::None : DisplayInfoType::Error});
  }
}

// For each dependency only the open bundle with the lowest id that needs it counts: if that is the selected
// one, none is listed.
void Page::RefreshReverseDisplay(const RuntimeBundleInfo& bundle) {
  reverseDependenceOrigionList.clear();
  reverseDependenceDisplayList.clear();
  for (const int id : bundle.info.depends) {
    ABRuntimeMonitorData data;
    if (!FindDependInRuntimeInfos(id, data) || data.ID == bundle.BundleId()) continue;
    // A bundle found through several dependencies gets one row, since the second emplace fails: if
    // bundle 3 shares both dependencies of the selected bundle 5, it is listed once. The first
    // list ignores the search text, so the count in the tab's title does not change with it.
    if (reverseDependenceOrigionList.emplace(data.ID, data).second && IsWanted(data.CacheName))
      reverseDependenceDisplayList.push_back(data);
  }
}

bool Page::FindDependInRuntimeInfos(int dependID, ABRuntimeMonitorData& data) const {
  RuntimeBundleInfo* first = nullptr;
  for (const auto& [id, bundle] : loader->loadedBundleMap) {
    // The lowest id wins whatever order the map has. If 8, 3 and 5 all need the dependency and
    // come in that order, 3 replaces 8 and 5 is skipped. When none is found, the caller's data
    // stays untouched.
    if (first && first->BundleId() < id) continue;
    const auto& depends = bundle->info.depends;
    if (std::find(depends.begin(), depends.end(), dependID) != depends.end()) first = bundle.Get();
  }
  if (first) data.Fill(*first);
  return first;
}

// ---- drawing ----

void Page::OnDraw() {
  const platform::Ref<RuntimeBundleInfo> bundle = Selected();
  if (!bundle) return;
  // The lists change at layout only, so that later events of the same frame meet the same number
  // of rows.
  if (IsLayoutEvent()) RefreshTab(*bundle);
  const XGUILayout::VerticalScope box(XGUI::Skin->box);
  // After a click the lists still hold the rows of the former tab. They are emptied so that the
  // new tab does not draw them by its own rules, and it stays empty until the next layout.
  if (DrawTabs(*bundle)) ResetData();
  if (tabIndex == BasePanel) return DrawBase(*bundle);
  tabIndex == ReserveDependPackagePanel ? DrawReverse() : DrawList();
}

bool Page::DrawTabs(const RuntimeBundleInfo& bundle) {
  const platform::GuiContent tabContents[] = {
      "基础信息", fmt::format("资源列表({})", bundle.info.assetInfos.size()),
      fmt::format("依赖包列表({})", bundle.info.depends.size()),
      fmt::format("反向依赖包列表({})", reverseDependenceOrigionList.size())};
  const int chosen = XGUILayout::Toolbar(tabIndex, tabContents);
  // The exchange stores the new tab and returns the former one, so the result is true only for the
  // draw in which the tab changed.
  return std::exchange(tabIndex, chosen) != chosen;
}

void Page::DrawBase(const RuntimeBundleInfo& bundle) {
  XGUILayout::Label(fmt::format("AB名称:{}", bundle.Name()));
  const XGUILayout::HorizontalScope halves;
  {
    const XGUILayout::VerticalScope left;
    XGUILayout::Label(fmt::format("资源数量:{}", bundle.AssetsCount()));
    XGUILayout::Label(fmt::format("被依赖数:{}", bundle.ReferenceCount));
    XGUILayout::Space(8);
    weakTable_.DrawHeaders(XGUI::Skin->box);
    const XGUILayout::ScrollViewlScope view({}, {Option::Height(150)});
    weakTable_.DrawRows(int(weakReferences.size()));
  }
  const XGUILayout::VerticalScope right;
  const XGUILayout::ScrollViewlScope view({}, {Option::Height(280)});
  // The row count is set before each draw, because the list may have been refilled or emptied
  // since the last one.
  mainSubAssetListView.SetRows(int(mainSubAssetsDisplayList.size()));
  mainSubAssetListView.DrawLayout({Option::ExpandHeight()});
}

void Page::DrawWeakReferenceCell(const Area& rect, int index, bool, bool) {
  const Binder* holder = RowAt(weakReferences, index);
  if (!holder) return;
  // A holder can die after the list was built, so it is tested at each draw, before its name is
  // read.
  if (!IsAlive(*holder)) {
    const TextColorScope red(kRed);
    return XGUI::Label(rect, "Target miss");
  }
  const std::string name = GetWeakReferanceTargetName(*holder);
  weakTable_.Label(0, rect, name);
  if (CellButton(weakTable_.Cell(1, rect), "打印")) platform::LogInfo(name);
}

void Page::DrawDetailsAssetTableCell(const Area& rect, int index, bool, bool) {
  if (const AssetData* row = RowAt(mainSubAssetsDisplayList, index)) XGUI::Label(rect, row->Name);
}

void Page::DrawList() {
  if (assetInfoDisplayList.empty()) return XGUILayout::Label("这儿没有任何数据");
  const XGUILayout::ScrollViewlScope view(XGUI::Skin->box, {Option::Height(300)});
  assetInfoListView.SetRows(int(assetInfoDisplayList.size()));
  assetInfoListView.DrawLayout({Option::ExpandHeight()});
}

void Page::DrawDetailsTableCell(const Area& rect, int index, bool, bool) {
  const DisplayData* row = RowAt(assetInfoDisplayList, index);
  const auto bundle = Selected();
  if (!row || !bundle) return;
  platform::Color color = row->InfoType == DisplayInfoType::Error ? kRed : XGUI::ContentColor;
  // Both tabs that use this list view come here, so the tab decides the colour. For assets the
  // current load type replaces the row's own mark: red when not loaded or uninstalled, white
  // otherwise.
  if (tabIndex == ResourcePanel) {
    using enum RuntimeBundleInfoLoadType;
    const RuntimeBundleInfoLoadType type =
        ResourceMonitorUtils::GetAssetTypeByID(loader.Get(), row->ID, bundle->BundleId());
    color = type == NotLoaded || type == Uninstall ? kRed : kWhite;
  }
  const TextColorScope colored(color);
  XGUI::Label(rect, row->Name);
}

void Page::DrawReverse() {
  const XGUILayout::VerticalScope box(XGUI::Skin->box, {Option::Height(300)});
  reverseTable_.DrawHeaders(XGUI::Skin->box);
  reverseTable_.DrawRows(int(reverseDependenceDisplayList.size()));
  // DrawRows keeps the count it was given even if a row's button empties the list. After a jump
  // from the first of 4 rows the cells drawn later find no row and set the flag; clearing it here
  // gives one warning for the whole draw.
  if (std::exchange(reverseListChanged_, false)) platform::LogWarning("列表发生了变化！！！！");
}

void Page::OnDrawReverseDependence(const Area& rect, int index, bool, bool) {
  const ABRuntimeMonitorData* row = RowAt(reverseDependenceDisplayList, index);
  reverseListChanged_ |= !row;
  if (!row) return;
  reverseTable_.Label(0, rect, row->CacheName);
  if (!CellButton(reverseTable_.Cell(1, rect), "跳转")) return;
  // The id must be passed on before ResetData, which empties the list that the row points into. If
  // the bundle has no row on the page or is no longer open, the selection stays and the basics of
  // the present bundle are shown.
  runTimeInfoPanel.TryGetInfoByID(row->ID);
  ResetData();
  tabIndex = BasePanel;
}

}  // namespace Engine::Bundle
