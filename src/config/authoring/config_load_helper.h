// Reads and edits tab-separated tables as grids of cells, for BattlePointsHelper. The files lie below the
// program's data folder; their first line is no part of the grid, and lines end with CR LF.
#pragma once

#include <map>
#include <optional>
#include <span>

#include "base/type.h"

struct PathStruct {
  std::string Path;  // below the data folder
  int TitleLine = 0;  // which line of the grid holds the column titles
  int IdColumn = 0;
};

struct ConfigMsg {  // one grid
  std::map<std::string, int> IdDic;  // line by row id
  std::map<std::string, int> TitleDic;  // column by title
  std::vector<std::vector<std::string>> Message;  // all cells
};

struct ConfigMsgInfo {  // one cell
  std::string ConfigName, ID, Title;
  std::string Target;  // its new text
};

// A grid's key is its file's name up to the first dot. Calls for an unknown grid do nothing; a cell's unknown
// row id or title throws std::out_of_range.
class ConfigLoadHelper {
 public:
  explicit ConfigLoadHelper(std::span<const PathStruct> paths);  // throws when a file can't be read
  // Parses the text of an asset, which lacks the extra first line that files have.
  ConfigLoadHelper(std::string_view text, const PathStruct& path);

  void AddToDic(const std::string& key, ConfigMsg value) { dic[key] = std::move(value); }
  static std::string GetKey(std::string_view path);

  std::optional<std::string> GetMsgFromDic(const ConfigMsgInfo& info) const;
  bool SetToDic(const ConfigMsgInfo& info);
  // The ids that are numbers.
  std::optional<std::vector<std::string>> GetIdsFromDic(const std::string& configName) const;
  static bool IsNumber(std::string_view msg);

  // Turns the column's members of the enumeration T into their numbers, whatever their case, and "enum" into
  // "int".
  template <class T>
  void ChangeColType(const std::string& configName, const std::string& colName) {
    ChangeColType(configName, colName, platform::TypeOf<T>());
  }
  void ChangeColType(const std::string& configName, const std::string& colName,
                     const platform::Type& enumeration);
  void RetainColFromDic(const std::string& key, std::span<const std::string> colNames);
  void DeleteColFromDic(const std::string& key, const std::string& colName);

  // False when there is no such grid, and nothing was written.
  bool WriteToPath(const std::string& key, const std::string& path) const;

 private:
  void Init(std::string_view text, const PathStruct& path, bool skipsLine);
  ConfigMsg* Find(const std::string& key);
  const ConfigMsg* Find(const std::string& key) const;

  std::map<std::string, ConfigMsg> dic;
};
