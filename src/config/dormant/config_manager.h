// ConfigManager: an older store of rows, by class and id, beside the registry from which the game reads. It
// is filled from text tables and binary records, and makes a row when that is first asked for.
//
// A text table has three header lines: the columns' types, comments and names. Then one line a row, which
// begins with the id. Lines end with CR LF, cells are separated by tabs; empty lines don't count.
//   int     string   int[]@;     EnemyConfig
//   id      name     strengths   whom it fears
//   id      name     power       fears
//   12      wolf     3;4         13
// Main thread only. A row stays in memory as long as the manager, or as somebody keeps row->Hold().
#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>

#include "base/any.h"
#include "base/delegate.h"
#include "config/row.h"

namespace TolvekCore {

// May replace the text of a cell while a table is imported. `id` counts the table's lines from 0, its header
// included.
using ConfigDataCallBack =
    platform::Delegate<void(std::int64_t id, std::string_view fieldname, std::string& data)>;

class ConfigManager {
 public:
  using Type = platform::Type;
  struct FileLineInfo {
    std::vector<std::string> LineData;  // its cells
    const Type* DerivedType = nullptr;  // the class that it becomes, when that isn't the table's
  };
  using Header = std::array<std::vector<std::string>, 3>;  // types, comments, names
  using Objects = std::map<std::int64_t, Config*>;

  static inline bool IsDebug = true;  // whether faults in tables are logged

  static ConfigManager& Instance();
  static void Reset();  // the next Instance is new and empty
  void Destroy() { Reset(); }

  static bool IsConfigClass(const Type& type);

  // ---- filling ----

  // A second import of `type` changes nothing. With `derivedType`, the lines join those of `type` as rows of
  // that class.
  void ImportStrInfo(const Type& type, std::string_view strInfo, const Type* derivedType = nullptr,
                     const ConfigDataCallBack& callBack = nullptr);
  void ImportBinaryInfo(const Type& type, std::string_view readBytes);
  // Replaces the lines of a table, or those of one derived class. Rows already made take the new values as
  // the same objects; one that the new lines lack throws. A table whose header is refused changes nothing.
  void RefreshStrInfo(const Type& type, std::string_view strInfo) { Refresh(type, nullptr, strInfo); }
  void RefreshStrInfo(const Type& baseType, const Type& derivedType, std::string_view strInfo) {
    Refresh(baseType, &derivedType, strInfo);
  }
  void addConfigToDic(std::unique_ptr<Config> c);  // into the table of its class; never replaces a row

  // These also log the class when the import throws.
  template <class T>
  void ImportStrInfo(std::string_view strInfo, const ConfigDataCallBack& callBack = nullptr) {
    try {
      ImportStrInfo(platform::TypeOf<T>(), strInfo, nullptr, callBack);
    } catch (...) {
      if (IsDebug) LogImportError(platform::TypeOf<T>());
      throw;
    }
  }
  template <class T, class T2>
  void ImportStrInfo(std::string_view strInfo, const ConfigDataCallBack& callBack = nullptr) {
    try {
      ImportStrInfo(platform::TypeOf<T>(), strInfo, &platform::TypeOf<T2>(), callBack);
    } catch (...) {
      LogImportError(platform::TypeOf<T2>());
      throw;
    }
  }

  // ---- looking up ----

  // Null when the row is missing or can't be read; `tryGet` keeps exceptions out of the log.
  Config* GetConfigFromDic(const Type& type, std::int64_t id, bool tryGet = false);
  template <class T>
  T* GetConfigFromDic(std::int64_t id, bool tryGet = false) {
    return dynamic_cast<T*>(GetConfigFromDic(platform::TypeOf<T>(), id, tryGet));
  }
  const std::vector<Config*>& GetConfigDic(const Type& type);  // all rows, as they were when first asked for
  const Objects* GetConfigs(const Type& type);  // all rows by id; null when nothing was ever imported
  std::optional<Objects> GetDic(const Type& type);
  std::optional<Objects> GetDic(std::string_view typeName);  // "TolvekCore.ConfigLevelVar"
  std::optional<std::map<std::string, Config*>> GetConfigDictForStr(const Type& type);

  bool Contains(const Type& type) const;  // whether there is anything to make rows from
  bool Contains(const Type& type, std::int64_t id) const;
  std::vector<std::int64_t> GetAllId(const Type& type) const;
  int GetCount(const Type& type) const { return int(GetAllId(type).size()); }
  bool IsExistDic(const Type& type) const;  // whether an import was tried, or a row added
  bool IsExistConfigFromDic(const Type& type, std::int64_t id) const;  // whether the row was made
  bool removeConfigFromDic(const Type& type, std::int64_t id);
  bool ClearConfigDic(const Type& type);  // forgets the rows made; they can be made again. Always false

  // The classes to whose rows `t` refers, and theirs, the deepest first: the order in which to import them.
  static std::optional<std::vector<const Type*>> GetConfigTypePriorityArray(const Type& t);
  std::string GetStatusReport() const;
  static std::string GetUniformCheckReport();

  // ---- text tables: config_manager_text.cpp ----

  // The headers of imported tables, by short class name.
  const std::map<std::string, Header>& getDicFileFieldInfo() const { return headers_; }
  static bool CheckConfig(const Type& t, const std::vector<std::string>& arrFieldName,
                          const std::vector<std::string>& arrFieldType);
  static std::string RuntimeTypeChangeToTypeName(const Type& t);  // "int[]"; empty: tables can't hold it
  static std::string GetConfigClassName(const Type& t);  // for people to read: "intList" for std::vector<int>
  // Reads a cell that is no list, and looks up links in Instance(). False when `data` is no such value.
  static bool ParseConfigField(std::string_view data, const Type& fieldType, void* value);
  // The rows made so far, as a text table of the columns marked ReadOnly. Null for an unknown table.
  std::optional<std::string> ExportStrInfo(const Type& type) const;
  static std::string ConfigFieldValueChangeToStr(const Type& type, const void* value);  // as a cell holds it
  static std::string InfoToStr(std::span<const platform::Any> objs);  // [1,2]

 private:
  friend struct RowCells;
  struct Table {
    const Type* type;
    Objects objects;
    std::optional<std::map<std::int64_t, FileLineInfo>> lines;
    std::optional<std::map<std::int64_t, std::string>> records;
  };
  Table* Find(const Type& type) const;
  Table& TableOf(const Type& type);
  void Refresh(const Type& type, const Type* derived, std::string_view text);
  Config* Make(Table& table, std::int64_t id);
  Config* MakeFromRecord(const Table& table, std::int64_t id);
  Config* MakeFromLine(const Table& table, std::int64_t id);
  static std::unique_ptr<Config> ParseRow(const Header& header, const std::vector<std::string>& cells,
                                          const Type& type);
  static void LogImportError(const Type& type);

  std::vector<std::unique_ptr<Table>> tables_;
  std::map<const Type*, std::vector<Config*>> parsed_;  // what GetConfigDic once gave
  std::map<std::string, Header> headers_;
  platform::Shared<ConfigRows> rows_ = platform::Make<ConfigRows>();
  std::set<std::pair<const Type*, std::int64_t>> making_;  // being made, to refuse rows that need themselves
};

}  // namespace TolvekCore
