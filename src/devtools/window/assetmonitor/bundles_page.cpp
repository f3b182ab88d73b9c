/*
 * Draws the open bundles, their assets and the loader's counters, and leads from a row to the
 * details of its bundle. The rows are raw pointers to records that the model owns, so whatever
 * adds or recycles records has to mark the lists, which are then filled again through ListBundles
 * and ListAssets. Initialize must run before the first draw, because it creates the model. Each
 * draw first checks that the model still watches the installed loader. The detail panel reads its
 * bundle and search text from here.
 */
#include "devtools/window/assetmonitor/bundles_page.h"

#include <fmt/format.h>

#include <algorithm>
#include <compare>
#include <utility>

namespace Engine::Bundle {

using Page = RuntimeInfoPanel;

namespace {

// These values index the table's columns, so their order must match the headers given in the
// constructor.
enum Column { kName, kReferences, kBindings, kAssets, kWaiting, kAction };

// Reads live counts, so a record whose bundle is gone throws here, except for the name and action
// columns, which give 0 without touching the bundle.
int CountIn(int column, const ABRuntimeMonitorData& data) {
  switch (column) {
    case kReferences:
      return data.ReferenceCount();
    case kBindings:
      return data.WeakBindCount();
    case kAssets:
      return data.AssetsCount();
    case kWaiting:
      return data.WaitLoadCount();
    default:
      return 0;
  }
}

}  // namespace

Page::RuntimeInfoPanel()
    : bundleTable_(
          TableView::Headers::SortAtOnce,
          {{"包名"}, {"被依赖", 80}, {"弱引用绑定", 80}, {"已加载", 80}, {"等待完成", 80}, {"操作", 120}}) {
  bundleTable_.OnSortChanged = {this, &Page::RefreshDisplay};
  bundleTable_.List().OnDrawItem = {this, &Page::DrawTableCell};
  bundleTable_.List().OnSelectChanged = {this, &Page::OnSelectChanged};
  assetTable_.List().OnDrawItem = {this, &Page::OnDrawResMonitor};
  assetTable_.List().OnSelectChanged = {this, &Page::OnResMonitorSelectChange};
}

void Page::Initialize() {
  comparedMode = false;
  // Replacing the model destroys the old records. The rows still point to them until
  // ResetDetalData and RefreshABResInfoDisplay below mark both lists.
  monitorDataModel.emplace().Initialize();
  monitorDataModel->OnBundleLoadedHandle = {this, &Page::RefreshDisplay};
  monitorDataModel->OnBundleUnLoadHandle = {this, &Page::OnBundleUnLoad};
  titleInfoText = fmt::format(
      "加载器:{}", monitorDataModel->isAssetBundleLoadMode ? ASSETBUNDLELOADMODE : RESOURCELOADMODE);
  runtimeDetailPanel.Initialize();
  ResetDetalData();
  RefreshABResInfoDisplay();
  // This follows ResetDetalData, which would clear the selection again.
  if (const BundleRow first = displayList.At(0)) selectedId_ = first->ID;
}

void Page::OpenPanel() {
  bundleTable_.RenewList();
  RefreshDisplay();
}

// ---- rows ----

void Page::ListBundles(std::vector<BundleRow>& rows) const {
  int column = 0, dir = 0;
  // Only the count columns need unloaded records kept apart, because sorting by the others never
  // reads a bundle. With bundle 3 unloaded, 5 at 2 references and 8 at 1, sorting by references
  // puts 3 last in either direction; unsorted, the rows run 3, 5, 8.
  const bool sorted = bundleTable_.NeedSort(column, dir) && column != kName && column != kAction;
  std::vector<BundleRow> unloaded;  // they have no counts to sort by, and come last
  for (const auto& [id, record] : monitorDataModel->RuntimeBundleDataMap())
    if (Matches(record->CacheName, searchText))
      (sorted && record->IsNull() ? unloaded : rows).push_back(record.get());
  bundleTable_.Sort(rows, [](int by, auto& a, auto& b) { return CountIn(by, a) <=> CountIn(by, b); });
  rows.insert(rows.end(), unloaded.begin(), unloaded.end());
}

// The model's asset records are made here and nowhere else, so the rows cannot outlive them.
void Page::ListAssets(std::vector<AssetRow>& rows) {
  monitorDataModel->RefreshABResMonitorData();
  using enum RuntimeBundleInfoLoadType;
  // One pass for each load type groups the rows: loaded assets first, then those not loaded, then
  // None, by asset id within a group. Without a loader the map is empty, so LoadTypeOf never
  // dereferences a null one.
  for (const RuntimeBundleInfoLoadType type : {Loaded, NotLoaded, None}) {
    for (const auto& [id, record] : monitorDataModel->RuntimeResMonitorDataMap())
      if (LoadTypeOf(record.get()) == type && Matches(record->CacheName, detalSearchText))
        rows.push_back(record.get());
  }
}

RuntimeBundleInfoLoadType Page::LoadTypeOf(AssetRow row) const {
  return ResourceMonitorUtils::GetAssetinfoLoadType(*monitorDataModel->assetBundleLoader, row->AssetID,
                                                    row->RuntimeBundleID);
}

// ---- the selection ----

int Page::RowOf(std::optional<int> bundleId) {
  const std::vector<BundleRow>& rows = displayList.All();
  const auto found = std::ranges::find_if(rows, [&](BundleRow row) { return row->ID == bundleId; });
  return found == rows.end() ? -1 : int(found - rows.begin());
}

void Page::TryGetInfoByID(int runtimeID) {
  const BundleRow row = displayList.At(RowOf(runtimeID));
  if (row && !row->IsNull()) selectedId_ = runtimeID;
}

// The details tab opens even if the selection did not change. Its lists are renewed by DrawDetails
// when it sees the new tab.
void Page::JumpToRuntimeBundleListPanel(int id) {
  if (RowOf(id) >= 0) selectedId_ = id;
  tabIndex = BundleDetailsPanel;
  path.clear();
}

// Also clears the selection and the search text shared by the assets and details tabs, so a caller
// that wants to select a bundle must do so afterwards.
void Page::ResetDetalData() {
  runtimeDetailPanel.ResetData();
  path.clear();
  detalSearchText.clear();
  selectedId_.reset();
  RefreshDisplay();
}

// The model may already have recycled the record, so only ids are compared here. The rows must be
// listed again even when another bundle was selected, since one of them may point to that record.
void Page::OnBundleUnLoad(RuntimeBundleInfo& obj) {
  if (selectedId_ == obj.BundleId()) ResetDetalData();
  RefreshDisplay();
}

void Page::OnSelectChanged(int index) {
  const BundleRow row = displayList.At(index);
  path = row ? row->CacheName : "";
}

void Page::OnResMonitorSelectChange(int index) {
  if (const AssetRow row = assetDisplayList.At(index)) path = row->CacheName;
}

// ---- drawing ----

void Page::OnDraw() {
  const platform::Ref<AssetBundleLoader> loader = InstalledBundleLoader();
  // A different loader means the records and counters belong to the old one, so the page starts
  // over before it draws from them.
  if (loader.Id() != monitorDataModel->assetBundleLoader.Id()) Initialize();
  // The tabs below dereference the loader, so without a bundle loader the page ends here.
  if (monitorDataModel->isResourceLoadMode) return XGUILayout::Label(titleInfoText, {}, {Option::Width(150)});

  tabContents[RuntimeBundleListPanel].text =
      fmt::format("已加载包({})", monitorDataModel->RuntimeBundleDataMap().size());
  tabIndex = XGUILayout::Toolbar(tabIndex, tabContents, {}, {Option::ExpandWidth()});
  // True in the first draw of a tab, whether the toolbar or a row's button chose it. If a button
  // sets tab 3 while tab 1 is drawn, the next draw compares 1 with 3 and gets true, and the one
  // after gets false.
  const bool theTabChanged = std::exchange(lastTabIndex, tabIndex) != tabIndex;
  switch (tabIndex) {
    case OverViewPanel:
      return DrawOverview();
    case RuntimeBundleListPanel:
      return DrawBundles();
    case AllAssetInfoPanel:
      return DrawAssets();
    default:
      return SelectData() ? DrawDetails(theTabChanged) : XGUILayout::Label("没有选择任何数据或者对象被销毁");
  }
}

void Page::DrawOverview() const {
  const ABRuntimeMonitorModel& model = *monitorDataModel;
  {
    const XGUILayout::VerticalScope box(XGUI::Skin->box, {Option::Width(200)});
    XGUILayout::Label("概览");
    XGUILayout::Label(fmt::format("并行数量:{}", model.Concurrent()));
    XGUILayout::Label(fmt::format("未完成的加载请求数量:{}", model.UncompleteLoadAssetsMapCount()));
    XGUILayout::Label(fmt::format("等待加载资源数量:{}", model.WaitLoadAssetRequestsCount));
  }
  const XGUILayout::VerticalScope box(XGUI::Skin->box, {Option::Width(300)});
  XGUILayout::Label("池信息");
  XGUILayout::Label(fmt::format("运行时包信息池数量:{}", model.RuntimeBundleInfoPoolCount));
  XGUILayout::Label(fmt::format("包子资源池数量:{}", model.BundleSubAssetsCachePoolCount()));
  XGUILayout::Label(fmt::format("子资源池数量:{}", model.SubAssetsPoolCount()));
  // This repeats the figure for unfinished requests above: 4 of them show as 4 in both places.
  XGUILayout::Label(fmt::format("等待异步加载信息资源池数量:{}", model.WaitAsyncLoadAssetInfoPoolCount()));
  XGUILayout::Label(fmt::format("弱引用池数量:{}", model.WeakReferencePoolCount));
}

void Page::DrawBundleTools() {
  const XGUILayout::HorizontalScope row(XGUI::Skin->box);
  DrawSearchField(searchText, 400);
  if (Button("搜索", 100)) RefreshDisplay();
  XGUILayout::Space(5);
  const bool toggled = DrawComparisonToggle(comparedMode);
  XGUILayout::FlexibleSpace();
  const bool cleared = Button("清除", 100);
  if (cleared) {
    searchText.clear();
    comparedMode = false;
  }
  // Typing alone does not list the rows again; the search button does. A toggle or a clear goes
  // through the model first, which recycles the records of unloaded bundles, and the rows must
  // then be marked because they may point to those records.
  if (!toggled && !cleared) return;
  monitorDataModel->OnComparisonModeChange(comparedMode);
  RefreshDisplay();
}

void Page::DrawBundles() {
  DrawBundleTools();
  const XGUILayout::VerticalScope box(XGUI::Skin->box, {Option::ExpandHeight()});
  bundleTable_.DrawHeaders();
  {
    const XGUILayout::ScrollViewlScope view({}, {Option::ExpandHeight()});
    bundleTable_.DrawRows(displayList.Count());
  }
  XGUILayout::Label(path);
}

void Page::DrawTableCell(const Area& rect, int index, bool, bool) {
  const BundleRow row = displayList.At(index);
  if (!row) return;
  // Without its bundle a record has only its id and cached name. Name() and the counts below would
  // throw.
  if (row->IsNull()) {
    const TextColorScope red(kRed);
    return XGUI::Label(rect, row->CacheName);
  }
  const TextColorScope color(
      ColorOf(comparedMode ? monitorDataModel->GetABStatus(row->ID) : ABStatusType::None));
  bundleTable_.Label(kName, rect, row->Name());
  for (const int column : {kReferences, kBindings, kAssets, kWaiting})
    bundleTable_.Label(column, rect, std::to_string(CountIn(column, *row)));
  if (!XGUI::Button({bundleTable_.Cell(kAction, rect).x, rect.y + 1, 80, rect.height - 2}, "详情")) return;
  // The reset comes first because it clears the selection. The row stays readable after it, since
  // it points to the model's record and the list is only marked.
  ResetDetalData();
  selectedId_ = row->ID;
  tabIndex = BundleDetailsPanel;
}

void Page::DrawAssets() {
  // Relisting waits for the layout event so that the row count stays the same for the events that
  // follow it. With a search text the list is rebuilt at each layout and so follows the typing;
  // without one it stays until a refresh, unless it is empty.
  if (IsLayoutEvent() && (!detalSearchText.empty() || assetDisplayList.Count() == 0))
    RefreshABResInfoDisplay();
  const XGUILayout::VerticalScope box(XGUI::Skin->box, {Option::ExpandHeight()});
  {
    const XGUILayout::HorizontalScope row;
    DrawSearchField(detalSearchText, 300);
    if (Button("刷新", 120)) RefreshABResInfoDisplay();
    XGUILayout::FlexibleSpace();
    if (Button("Clear", 120)) {
      detalSearchText.clear();
      RefreshABResInfoDisplay();
    }
  }
  assetTable_.DrawHeaders();
  assetTable_.DrawRows(assetDisplayList.Count());
  XGUILayout::Label(path, {}, {Option::Height(20)});
}

void Page::OnDrawResMonitor(const Area& rect, int index, bool, bool) {
  const AssetRow row = assetDisplayList.At(index);
  if (!row) return;
  // The load type is asked for at each draw, so colour and button can change without the list
  // being rebuilt.
  const bool canJump = LoadTypeOf(row) != RuntimeBundleInfoLoadType::None;
  const TextColorScope color(canJump ? kGreen : XGUI::ContentColor);
  assetTable_.Label(0, rect, row->CacheName);
  if (canJump && CellButton(assetTable_.Cell(1, rect), "跳转"))
    JumpToRuntimeBundleListPanel(row->RuntimeBundleID);
}

void Page::DrawDetails(bool theTabChanged) {
  if (theTabChanged) runtimeDetailPanel.OpenPanel();
  const XGUILayout::VerticalScope page;
  {
    const XGUILayout::HorizontalScope row(XGUI::Skin->box);
    DrawSearchField(detalSearchText, 300);
    if (Button("刷新", 120)) runtimeDetailPanel.Update();
    XGUILayout::FlexibleSpace();
    if (Button("Close", 120)) {
      // The table's selected row is looked up before the reset, which forgets the id. The detail
      // panel's OnDraw below then finds no bundle and draws nothing.
      bundleTable_.List().SetSelectIndex(RowOf(selectedId_));
      ResetDetalData();
      tabIndex = RuntimeBundleListPanel;
    }
  }
  runtimeDetailPanel.OnDraw();
}

}  // namespace Engine::Bundle
