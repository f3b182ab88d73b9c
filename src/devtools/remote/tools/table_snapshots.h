// Finds leaks in the scripts by snapshots of all tables that the globals lead to, through string keys and
// upvalues, and by comparing two of them. Needs LuaProfilerMgr::env. What the latest snapshot has reached
// stays alive until the next. Main thread only.
#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/script/script_contents.h"

namespace LumoProfilerEditor {

struct LuaTableInfo {
  std::string table;  // unique among living tables
  std::string refs;  // the way by which it was first reached: "Global|Town|Open|Town.lua->36|cache"
  int len = 0;  // number of string keys; in a comparison, its growth, or the old number if the table is gone
};

class LuaTableContainer : public platform::SharedObject {
 public:
  static constexpr std::size_t kLongestPath = 4096;  // bytes; a longer one keeps its two ends

  std::vector<LuaTableInfo> list;  // the latest snapshot: tables with string keys, inner ones first
  std::map<std::string, std::vector<LuaTableInfo>> allList;  // by time, 12-hour clock: "24-03-07-09-05-03"

  const std::vector<LuaTableInfo>& Colloect();
  // Tables of snapshot `left` that have another length in `right`, or are gone there. Null for two equal
  // names; throws std::out_of_range for an unknown one.
  platform::Array<LuaTableInfo> Compare(const std::string& left, const std::string& right) const;
  void Clear() { allList.clear(); }

  // Each adds to `list` the tables that it reaches for the first time. GetAllTable returns the length of
  // `tb`.
  int GetAllTable(const std::string& parent, const platform::ScriptValue& tb) { return Walk(parent, tb); }
  void GetAllUpValue(const std::string& k, const platform::ScriptValue& fun) { Walk(k, fun); }
  void GetAll(const std::string& k, const platform::ScriptValue& v);

 private:
  friend void Describe(platform::Describer<LuaTableContainer>);
  struct Visit {
    std::string path;
    platform::ScriptContents contents;
    bool listed = false;
    std::size_t next = 0;  // the next of the links to follow
  };
  int Walk(const std::string& path, const platform::ScriptValue& value);
  void Enter(std::vector<Visit>& stack, const std::string& path, const platform::ScriptValue& value);
  void Finish(std::vector<Visit>& stack);

  std::unordered_map<const platform::ScriptFunction*, platform::ScriptValue> info;  // all that was reached
};

}  // namespace LumoProfilerEditor
