// The registry from which everybody reads configuration rows: by table, or by group, which is all tables
// whose rows may stand for each other, as those of the 71 kinds of effects. A sheet is fetched when one of
// its rows is first asked for; a row is read then too, and with it the rows that it links to.
//   const auto* effect = registry.GetConfigFromDic<BattleEffectConfig>(7);
//
// A row is one object however it is reached. It stays where it is until the registry is reset and initialised
// again, even when its table is unloaded; keep row->Hold() to use it longer. A damaged sheet throws, and no
// half-read row is ever found. Main thread only.
#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "base/delegate.h"
#include "base/hash.h"
#include "config/row.h"
#include "config/row_table.h"

namespace TolvekCore {

// The key under which links name a class and its group: the hash of its short name.
template <class T>
constexpr std::int32_t kGroupKey = platform::Hash31(platform::NameIn(platform::Pretty<T>()));

// Says which sheet and row, and what is wrong.
struct DamagedSheet : std::runtime_error {
  using runtime_error::runtime_error;
};

class ConfigManagerImpl : public platform::SharedObject, private platform::Links {
 public:
  class Sheet;
  using ConfigBinaryReader = platform::Reader;  // its `links` is the registry
  using LoadTableImpl = platform::Delegate<platform::Text(std::string_view assetPath)>;

  LoadTableImpl loadTableImpl;  // gives an asset's content, absent when there is none
  platform::Delegate<void(std::string_view message)> loadRowFailure;  // called when a lookup finds nothing

  ConfigManagerImpl();
  ~ConfigManagerImpl() override;

  // Call this before registering sheets. The asset at `mapAssetPath` tells which sheet holds a row of a
  // group; it is read at the first lookup, or at once with `initMap`.
  void Initialize(LoadTableImpl loadTable, std::string mapAssetPath, bool initMap);
  template <class TGroup, class TConfig = TGroup>
  std::int32_t RegisterSheetConfig(std::string_view tableName, bool isPersistent, std::string assetPath) {
    return RegisterSheet(platform::TypeOf<TGroup>().Name(), platform::TypeOf<TConfig>(), tableName,
                         isPersistent, std::move(assetPath));
  }
  std::int32_t RegisterSheet(std::string_view group, const platform::Type& row, std::string_view tableName,
                             bool isPersistent, std::string assetPath);
  const std::vector<std::unique_ptr<Sheet>>& Sheets() const { return sheets_; }  // in registration order

  void LoadAll(bool loadRows);
  void LoadTable(std::string_view tableName, bool loadRows);

  // By table; null when there is no such row. `failLog` reports that, but never for the ids 0 and -1, which
  // stand for no row.
  const Config* GetSheetRow(std::string_view tableName, std::int64_t rowId, bool failLog) {
    return SheetRow({platform::Hash31(tableName), tableName}, rowId, failLog);
  }
  template <class TTable>
  const TTable* GetSheetRow(std::int64_t rowId) {  // null also for a row of another class
    return dynamic_cast<const TTable*>(SheetRow(Named<TTable>(), rowId, true));
  }
  const std::vector<const Config*>* GetTableRows(std::string_view tableName);  // null: no such table

  // By group.
  const Config* GetTableRow(std::string_view groupName, std::int64_t rowId, bool failLog);
  const Config* GetTableRow(std::int32_t group, std::int64_t rowId) {
    return GroupRow({group, {}}, rowId, true);
  }
  const Config* GetTableRow(const platform::Type& groupType, std::int64_t rowId) {
    return GetTableRow(groupType.Name(), rowId, true);
  }
  template <class TGroup>
  const TGroup* GetTableRow(std::int64_t rowId, bool failLog) {  // null also for a row of another class
    return dynamic_cast<const TGroup*>(GroupRow(Named<TGroup>(), rowId, failLog));
  }
  const Config* GetConfigFromDic(const platform::Type& type, std::int64_t id) {
    return GetTableRow(type, id);
  }
  template <class T>
  const T* GetConfigFromDic(std::int64_t rowId) {  // a row of another class throws
    const platform::Type& type = platform::TypeOf<T>();
    const Known* known = groupRowsCache_.Find(kGroupKey<T>, rowId);
    const bool good = known && known->type->Is(type);
    return static_cast<const T*>(good ? known->row : CheckedGroupRow(Named<T>(), type, rowId));
  }
  bool Contains(const platform::Type& groupType, std::int64_t id) { return GetTableRow(groupType, id); }
  template <class TGroup>
  bool Contains(std::int64_t rowId) {
    return GroupRow(Named<TGroup>(), rowId, true);
  }

  // Says where a value lies that some registry has read, "BuffEffectConfig, row 7, column Duration", or
  // nothing. It looks through all rows: for errors only.
  static std::string PlaceOf(const void* value);

  void UnloadTable(std::string_view tableName);  // it is fetched again when next needed
  // Forgets all sheets. Rows already read from persistent sheets are still found by group, unless
  // `includePersistent`.
  void UnloadAll(bool includePersistent);
  void Reset();  // forgets everything; rows stay in memory until Initialize, for code that is shutting down

 private:
  friend Sheet;
  struct Known {
    const Config* row;
    const platform::Type* type;  // the row's class, so that lookups needn't touch the row
  };
  struct Key {
    std::int32_t hash;
    std::string_view name;  // for messages; empty: the hash itself
  };
  template <class T>
  static Key Named() {
    return {kGroupKey<T>, platform::NameIn(platform::Pretty<T>())};
  }
  const Config* SheetRow(Key table, std::int64_t rowId, bool failLog);
  const Config* GroupRow(Key group, std::int64_t rowId, bool failLog);
  const Config* CheckedGroupRow(Key group, const platform::Type& wanted, std::int64_t rowId);
  platform::Object* Find(std::int32_t group, std::int64_t id) override;  // for links in rows being read
  Sheet* FindSheet(std::int32_t key) const;
  void TryLoadMapConfig();
  void ReportRow(const std::string& where, std::int64_t rowId) const;
  void ForgetInGroup(std::int32_t group, std::int64_t id, const Config* row);
  void ForgetSince(std::size_t mark);  // after a failed read: forgets the rows in `reading_` from `mark` on
  void MustNotBeReading() const;

  std::vector<std::unique_ptr<Sheet>> sheets_;
  std::unordered_map<std::int32_t, Sheet*> sheetMap_;  // by the hash of the table's name
  RowTable<Known> groupRowsCache_;
  std::string mapAssetPath_;
  bool mappingLoaded_ = false;  // true also when there was no map to read
  std::unordered_set<std::int32_t> groups_;
  RowTable<std::int32_t> mapConfig_;  // the sheet of every row
  platform::Shared<ConfigRows> rows_;
  std::vector<std::pair<Sheet*, std::int64_t>> reading_;  // rows found since the outermost read began
  int depth_ = 0;  // of nested reads: a row's links are read with it
};

class ConfigManagerImpl::Sheet {
 public:
  const std::string Name, AssetPath;
  const std::int32_t Group;
  const platform::Type& RowType;
  const bool IsPersistent;

  Sheet(ConfigManagerImpl& manager, std::string_view name, std::string assetPath, std::int32_t group,
        const platform::Type& rowType, bool isPersistent);

  void TryLoadAssetData();
  const Config* GetRow(std::int64_t id);
  void TryLoadAll();
  const std::vector<const Config*>& Rows();  // all of them, in the order in which they were read
  void Clear();

 private:
  friend ConfigManagerImpl;
  struct Place {
    std::uint32_t position = 0;  // in the asset
    std::uint32_t load = 0;  // the sheet's `load_` when the row was read
    Config* row = nullptr;  // made by the first read, refilled by later ones
  };
  static RowTable<Place> ReadIndex(std::string_view asset);
  const Config* LoadRow(Place& place, std::int64_t id);

  ConfigManagerImpl& manager_;
  LoadTableImpl loadTableImpl_;
  platform::Text asset_;  // absent until loaded
  std::size_t clearedHash_ = 0;  // of the asset that was unloaded
  RowTable<Place> places_;
  std::vector<const Config*> rows_;
  std::uint32_t load_ = 1;  // counts how often the sheet was cleared
};

// The one registry of the game.
class ConfigManager2 {
 public:
  static inline const platform::Shared<ConfigManagerImpl> Impl = platform::Make<ConfigManagerImpl>();
  static inline auto& loadTableImpl = Impl->loadTableImpl;
  static inline auto& loadRowFailure = Impl->loadRowFailure;

  static void Initialize(ConfigManagerImpl::LoadTableImpl loadTable, std::string mapAssetPath, bool initMap) {
    Impl->Initialize(std::move(loadTable), std::move(mapAssetPath), initMap);
  }
  template <class TGroup, class TConfig = TGroup>
  static std::int32_t RegisterSheetConfig(std::string_view tableName, bool isPersistent,
                                          std::string assetPath) {
    return Impl->RegisterSheetConfig<TGroup, TConfig>(tableName, isPersistent, std::move(assetPath));
  }
  static void LoadAll(bool loadRows) { Impl->LoadAll(loadRows); }
  static void LoadTable(std::string_view tableName, bool loadRows) { Impl->LoadTable(tableName, loadRows); }
  static const Config* GetSheetRow(std::string_view tableName, std::int64_t rowId, bool failLog) {
    return Impl->GetSheetRow(tableName, rowId, failLog);
  }
  template <class TTable>
  static const TTable* GetSheetRow(std::int64_t rowId) {
    return Impl->GetSheetRow<TTable>(rowId);
  }
  static const std::vector<const Config*>* GetTableRows(std::string_view tableName) {
    return Impl->GetTableRows(tableName);
  }
  static const Config* GetTableRow(std::string_view groupName, std::int64_t rowId, bool failLog) {
    return Impl->GetTableRow(groupName, rowId, failLog);
  }
  static const Config* GetTableRow(std::int32_t group, std::int64_t rowId) {
    return Impl->GetTableRow(group, rowId);
  }
  static const Config* GetTableRow(const platform::Type& groupType, std::int64_t rowId) {
    return Impl->GetTableRow(groupType, rowId);
  }
  template <class TGroup>
  static const TGroup* GetTableRow(std::int64_t rowId, bool failLog) {
    return Impl->GetTableRow<TGroup>(rowId, failLog);
  }
  static const Config* GetConfigFromDic(const platform::Type& type, std::int64_t id) {
    return Impl->GetConfigFromDic(type, id);
  }
  template <class T>
  static const T* GetConfigFromDic(std::int64_t rowId) {
    return Impl->GetConfigFromDic<T>(rowId);
  }
  static bool Contains(const platform::Type& groupType, std::int64_t id) {
    return Impl->Contains(groupType, id);
  }
  template <class TGroup>
  static bool Contains(std::int64_t rowId) {
    return Impl->Contains<TGroup>(rowId);
  }
  static void UnloadTable(std::string_view tableName) { Impl->UnloadTable(tableName); }
  static void UnloadAll(bool includePersistent) { Impl->UnloadAll(includePersistent); }
  static void Reset() { Impl->Reset(); }
};

}  // namespace TolvekCore
