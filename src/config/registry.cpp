#include "config/registry.h"

#include <algorithm>

#include "base/methods.h"
#include "core/log.h"

namespace TolvekCore {

using platform::Reader;
using platform::Text;
using platform::Type;

namespace {

constexpr int kDeepest = 1000;

// An asset holds the position of its index, then the rows, then the index: their count, and each one's id and
// position.
Reader IndexOf(std::string_view asset) {
  const auto index = Reader(asset).Get<std::uint64_t>();
  if (index > asset.size()) throw platform::EndOfData();
  return Reader(asset.substr(index));
}

bool MeansNoRow(std::int64_t rowId) { return rowId == 0 || rowId == -1; }

std::vector<const ConfigManagerImpl*>& AllRegistries() {  // static initialisers of other files make some
  static std::vector<const ConfigManagerImpl*> all;
  return all;
}

// Whether `value` lies in one of `count` columns of this type, or in what these list.
bool Holds(const Type& type, void* columns, int count, const void* value) {
  auto* at = static_cast<char*>(columns);
  char* const end = at + std::size_t(count) * type.size;
  if (value >= at && value < end) return true;
  for (; type.items && at != end; at += type.size) {
    const platform::Items items = type.items(at);
    if (Holds(*type.element, items.data, items.size, value)) return true;
  }
  return false;
}

std::string ColumnWith(const Type& type, const Config& row, const void* value) {
  for (const Type* part = &type; part; part = part->base) {
    for (const platform::Field& field : part->fields) {
      if (!Holds(*field.type, field.In(const_cast<Config*>(&row)), 1, value)) continue;
      const bool isHidden = type.FindField(field.name) != &field;
      return (isHidden ? std::string(part->Name()) + "." : "") + field.name;
    }
  }
  return "";
}

}  // namespace

// ---- one sheet ----

ConfigManagerImpl::Sheet::Sheet(ConfigManagerImpl& manager, std::string_view name, std::string assetPath,
                                std::int32_t group, const Type& rowType, bool isPersistent)
    : Name(name),
      AssetPath(std::move(assetPath)),
      Group(group),
      RowType(rowType),
      IsPersistent(isPersistent),
      manager_(manager),
      loadTableImpl_(manager.loadTableImpl) {}

void ConfigManagerImpl::Sheet::TryLoadAssetData() {
  if (asset_) return;
  const Text asset = loadTableImpl_(AssetPath);
  if (!asset) return Log::LogFatal("表加载失败:", AssetPath);

  // An unloaded asset that comes back unchanged keeps its index; rows are read into their old objects.
  if (!clearedHash_ || clearedHash_ != std::hash<std::string_view>()(asset)) {
    try {
      places_ = ReadIndex(asset);
    } catch (const std::exception& error) {
      throw DamagedSheet(AssetPath + ", index: " + error.what());
    }
  }
  asset_ = asset;
}

RowTable<ConfigManagerImpl::Sheet::Place> ConfigManagerImpl::Sheet::ReadIndex(std::string_view asset) {
  RowTable<Place> places;
  Reader in = IndexOf(asset);
  const std::uint32_t count = in.Varint();
  in.Need(std::size_t(count) * 2);
  places.Reserve(count);
  for (std::uint32_t i = 0; i < count; ++i) {
    const auto id = std::int64_t(in.Varint64());
    const std::uint64_t position = in.Varint64();
    if (position > asset.size()) throw platform::EndOfData();
    if (!places.Add(0, id, {std::uint32_t(position)}))
      throw std::runtime_error("id twice: " + std::to_string(id));
  }
  return places;
}

const Config* ConfigManagerImpl::Sheet::GetRow(std::int64_t id) {
  TryLoadAssetData();
  Place* place = asset_ ? places_.Find(0, id) : nullptr;
  if (!place) return nullptr;
  return place->load == load_ ? place->row : LoadRow(*place, id);
}

// The row can be found before its fields are read: links may lead back to it.
const Config* ConfigManagerImpl::Sheet::LoadRow(Place& place, std::int64_t id) {
  ConfigManagerImpl& manager = manager_;
  if (!place.row) place.row = manager.rows_->Make(RowType);
  place.load = load_;
  rows_.push_back(place.row);
  const Known known{place.row, &RowType};
  if (!manager.groupRowsCache_.Add(Group, id, known)) *manager.groupRowsCache_.Find(Group, id) = known;

  const std::size_t mark = manager.reading_.size();
  manager.reading_.emplace_back(this, id);
  ++manager.depth_;
  try {
    if (manager.depth_ > kDeepest) throw std::runtime_error("too many rows that link to the next");
    Reader in(asset_.View().substr(place.position));
    in.links = &manager;
    in.chunks = &manager.rows_->chunks;
    ReadFields(in, RowType, place.row);
    if (place.row->id != id) throw std::runtime_error("holds row " + std::to_string(place.row->id));
  } catch (const DamagedSheet&) {
    manager.ForgetSince(mark);
    throw;
  } catch (const std::exception& error) {
    manager.ForgetSince(mark);
    throw DamagedSheet(AssetPath + ", row " + std::to_string(id) + ": " + error.what());
  }
  if (--manager.depth_ == 0) manager.reading_.clear();
  return place.row;
}

void ConfigManagerImpl::Sheet::TryLoadAll() {
  TryLoadAssetData();
  if (!asset_ || rows_.size() == places_.Size()) return;
  Reader in = IndexOf(asset_);
  for (std::uint32_t count = in.Varint(); count; --count) {
    GetRow(std::int64_t(in.Varint64()));
    in.Varint64();
  }
}

const std::vector<const Config*>& ConfigManagerImpl::Sheet::Rows() {
  TryLoadAll();
  return rows_;
}

void ConfigManagerImpl::Sheet::Clear() {
  manager_.MustNotBeReading();
  if (!asset_) return;
  for (const Config* row : rows_) manager_.ForgetInGroup(Group, row->id, row);
  rows_.clear();
  ++load_;
  clearedHash_ = std::hash<std::string_view>()(asset_);
  asset_ = {};
}

// ---- the registry ----

ConfigManagerImpl::ConfigManagerImpl() : rows_(platform::Make<ConfigRows>()) {
  AllRegistries().push_back(this);
}
ConfigManagerImpl::~ConfigManagerImpl() { std::erase(AllRegistries(), this); }

void ConfigManagerImpl::Initialize(LoadTableImpl loadTable, std::string mapAssetPath, bool initMap) {
  MustNotBeReading();
  if (sheets_.empty() && !groupRowsCache_.Size()) rows_ = platform::Make<ConfigRows>();
  loadTableImpl = std::move(loadTable);
  mapAssetPath_ = std::move(mapAssetPath);
  if (initMap) TryLoadMapConfig();
}

std::int32_t ConfigManagerImpl::RegisterSheet(std::string_view group, const Type& row,
                                              std::string_view tableName, bool isPersistent,
                                              std::string assetPath) {
  if (!row.Is(platform::TypeOf<Config>()) || !row.construct)
    throw std::invalid_argument("no row class: " + std::string(row.FullName()));
  const std::int32_t key = platform::Hash31(tableName);
  if (sheetMap_.contains(key))
    throw std::invalid_argument("table registered twice: " + std::string(tableName));
  sheets_.push_back(std::make_unique<Sheet>(*this, tableName, std::move(assetPath), platform::Hash31(group),
                                            row, isPersistent));
  sheetMap_.emplace(key, sheets_.back().get());
  return key;
}

ConfigManagerImpl::Sheet* ConfigManagerImpl::FindSheet(std::int32_t key) const {
  const auto found = sheetMap_.find(key);
  return found == sheetMap_.end() ? nullptr : found->second;
}

// The map: the count of groups, then for each its key and the count of its rows, then the id of each row and
// the key of its sheet.
void ConfigManagerImpl::TryLoadMapConfig() {
  if (!loadTableImpl || std::exchange(mappingLoaded_, true)) return;
  const Text map = loadTableImpl(mapAssetPath_);
  if (!map) return;
  try {
    Reader in(map.View());
    for (std::uint32_t groups = in.Varint(); groups; --groups) {
      const auto group = std::int32_t(in.Varint());
      if (!groups_.insert(group).second) throw std::runtime_error("group twice: " + std::to_string(group));
      const std::uint32_t count = in.Varint();
      in.Need(std::size_t(count) * 2);
      mapConfig_.Reserve(mapConfig_.Size() + count);
      for (std::uint32_t i = 0; i < count; ++i) {
        const auto id = std::int64_t(in.Varint64());
        if (!mapConfig_.Add(group, id, std::int32_t(in.Varint())))
          throw std::runtime_error("id twice: " + std::to_string(id));
      }
    }
  } catch (const std::exception& error) {  // the next lookup fails in the same way
    mappingLoaded_ = false;
    groups_.clear();
    mapConfig_.Clear();
    throw DamagedSheet(mapAssetPath_ + ": " + error.what());
  }
}

void ConfigManagerImpl::LoadAll(bool loadRows) {
  TryLoadMapConfig();
  for (const auto& sheet : sheets_) loadRows ? sheet->TryLoadAll() : sheet->TryLoadAssetData();
}

void ConfigManagerImpl::LoadTable(std::string_view tableName, bool loadRows) {
  TryLoadMapConfig();
  Sheet* sheet = FindSheet(platform::Hash31(tableName));
  if (sheet) loadRows ? sheet->TryLoadAll() : sheet->TryLoadAssetData();
}

const std::vector<const Config*>* ConfigManagerImpl::GetTableRows(std::string_view tableName) {
  TryLoadMapConfig();
  Sheet* sheet = FindSheet(platform::Hash31(tableName));
  return sheet ? &sheet->Rows() : nullptr;
}

const Config* ConfigManagerImpl::SheetRow(Key table, std::int64_t rowId, bool failLog) {
  TryLoadMapConfig();
  Sheet* sheet = FindSheet(table.hash);
  if (const Config* row = sheet ? sheet->GetRow(rowId) : nullptr) return row;
  if (failLog) ReportRow("在表" + std::string(table.name) + ".txt 中找不到", rowId);
  return nullptr;
}

const Config* ConfigManagerImpl::GetTableRow(std::string_view groupName, std::int64_t rowId, bool failLog) {
  if (groupName.empty()) throw std::invalid_argument("GetTableRow: no group name");
  return GroupRow({platform::Hash31(groupName), groupName}, rowId, failLog);
}

const Config* ConfigManagerImpl::GroupRow(Key group, std::int64_t rowId, bool failLog) {
  if (const Known* known = groupRowsCache_.Find(group.hash, rowId)) return known->row;
  TryLoadMapConfig();
  if (const std::int32_t* sheetKey = mapConfig_.Find(group.hash, rowId)) {
    Sheet* sheet = FindSheet(*sheetKey);
    return sheet ? sheet->GetRow(rowId) : nullptr;
  }
  if (!failLog || !loadRowFailure) return nullptr;
  const bool known = groups_.contains(group.hash);
  if (known && MeansNoRow(rowId)) return nullptr;  // frequent: plain hits look up effect 0 for the report
  const std::string name = group.name.empty() ? std::to_string(group.hash) : std::string(group.name);
  if (!known)
    loadRowFailure("配置表错误：找不到分组:" + name);
  else
    ReportRow("在分组" + name + "中 找不到", rowId);
  return nullptr;
}

void ConfigManagerImpl::ReportRow(const std::string& where, std::int64_t rowId) const {
  if (MeansNoRow(rowId) || !loadRowFailure) return;
  loadRowFailure("配置表错误：" + where + " ID:" + std::to_string(rowId) + " 的配置");
}

const Config* ConfigManagerImpl::CheckedGroupRow(Key group, const Type& wanted, std::int64_t rowId) {
  const Config* row = GroupRow(group, rowId, true);
  const Type* type = row ? platform::FindType(*row) : nullptr;
  if (!type || type->Is(wanted)) return row;
  throw std::runtime_error("row " + std::to_string(rowId) + " is a " + std::string(type->FullName()) +
                           ", not a " + std::string(wanted.FullName()));
}

std::string ConfigManagerImpl::PlaceOf(const void* value) {
  for (const ConfigManagerImpl* registry : AllRegistries()) {
    for (const auto& sheet : registry->sheets_) {
      for (const Config* row : sheet->rows_) {
        const std::string column = ColumnWith(sheet->RowType, *row, value);
        if (!column.empty()) return sheet->Name + ", row " + std::to_string(row->id) + ", column " + column;
      }
    }
  }
  return "";
}

platform::Object* ConfigManagerImpl::Find(std::int32_t group, std::int64_t id) {
  return const_cast<Config*>(GetTableRow(group, id));
}

void ConfigManagerImpl::ForgetInGroup(std::int32_t group, std::int64_t id, const Config* row) {
  const Known* known = groupRowsCache_.Find(group, id);
  if (known && known->row == row) groupRowsCache_.Remove(group, id);
}

void ConfigManagerImpl::ForgetSince(std::size_t mark) {
  for (; reading_.size() > mark; reading_.pop_back()) {
    const auto [sheet, id] = reading_.back();
    Sheet::Place& place = *sheet->places_.Find(0, id);
    place.load = 0;
    sheet->rows_.pop_back();
    ForgetInGroup(sheet->Group, id, place.row);
  }
  --depth_;
}

void ConfigManagerImpl::MustNotBeReading() const {
  if (depth_) throw std::logic_error("configuration is being read");
}

void ConfigManagerImpl::UnloadTable(std::string_view tableName) {
  if (Sheet* sheet = FindSheet(platform::Hash31(tableName))) sheet->Clear();
}

void ConfigManagerImpl::UnloadAll(bool includePersistent) {
  MustNotBeReading();
  for (const auto& sheet : sheets_)
    if (includePersistent || !sheet->IsPersistent) sheet->Clear();
  sheetMap_.clear();
  sheets_.clear();
}

void ConfigManagerImpl::Reset() {
  MustNotBeReading();
  sheetMap_.clear();
  sheets_.clear();
  groupRowsCache_.Clear();
  groups_.clear();
  mapConfig_.Clear();
  mappingLoaded_ = false;
  mapAssetPath_.clear();
  loadTableImpl = nullptr;
  loadRowFailure = nullptr;
}

DESCRIBE(ConfigManagerImpl, platform::SharedObject) {
  d.type.construct = nullptr;  // scripts use the one in ConfigManager2
}
DESCRIBE(ConfigManager2) {
  STATICS(Impl, loadTableImpl, loadRowFailure);
  METHODS(Initialize, LoadAll, LoadTable, UnloadTable, UnloadAll, Reset);
  // Scripts pass the names of tables, groups and classes, where C++ also passes types.
  METHOD("GetSheetRow", [](std::string_view tableName, std::int64_t rowId, bool failLog) {
    return ConfigManager2::GetSheetRow(tableName, rowId, failLog);
  });
  METHOD("GetTableRow", [](std::string_view groupName, std::int64_t rowId, bool failLog) {
    return ConfigManager2::GetTableRow(groupName, rowId, failLog);
  });
  METHOD("GetTableRow", [](std::string_view groupType, std::int64_t rowId) {
    return ConfigManager2::GetTableRow(groupType, rowId, true);
  });
  METHOD("GetTableRow",
         [](std::int32_t group, std::int64_t rowId) { return ConfigManager2::GetTableRow(group, rowId); });
  METHOD("GetConfigFromDic",
         [](std::string_view type, std::int64_t id) { return ConfigManager2::GetTableRow(type, id, true); });
  METHOD("Contains", [](std::string_view groupType, std::int64_t id) {
    return ConfigManager2::GetTableRow(groupType, id, true) != nullptr;
  });
  METHOD("GetTableRows", [](std::string_view tableName) {
    const auto* rows = ConfigManager2::GetTableRows(tableName);
    platform::Array<const Config*> result;
    if (rows) std::ranges::copy(*rows, result.Resize(int(rows->size())));
    return result;
  });
}

}  // namespace TolvekCore
