// Finds leaks in the scripts: snapshots of all tables that the globals lead to, through texts as keys and
// through upvalues, and what has changed between two. Needs LuaProfilerMgr::env. What the latest snapshot has
// met stays alive until the next. Main thread only.
#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/script/script_contents.h"

namespace LumoProfilerEditor {

struct LuaTableInfo {
  std::string table;  // its identity
  std::string refs;  // the way by which it was first reached: "Global|Town|Open|Town.lua->36|cache"
  int len = 0;  // its entries under a text; in a comparison, how many more
};

class LuaTableContainer : public platform::SharedObject {
 public:
  static constexpr std::size_t kLongestPath = 4096;  // bytes; a longer one keeps its two ends

  std::vector<LuaTableInfo> list;  // the latest: no empty tables, and each behind those inside it
  std::map<std::string, std::vector<LuaTableInfo>> allList;  // by time: "24-03-07-09-05-03", of 12 hours

  const std::vector<LuaTableInfo>& Colloect();
  // Tables of the left one that have another length in the right one, or have gone. Absent for one name given
  // twice; throws std::out_of_range for an unknown one.
  platform::Array<LuaTableInfo> Compare(const std::string& left, const std::string& right) const;
  void Clear() { allList.clear(); }

  // Each adds to `list` what it leads to and hasn't been met. The first gives the table's length.
  int GetAllTable(const std::string& parent, const platform::ScriptValue& tb) { return Walk(parent, tb); }
  void GetAllUpValue(const std::string& k, const platform::ScriptValue& fun) { Walk(k, fun); }
  void GetAll(const std::string& k, const platform::ScriptValue& v);

 private:
  friend void Describe(platform::Describer<LuaTableContainer>);
  struct Visit {
    std::string path;
    platform::ScriptContents contents;
    bool listed = false;
    std::size_t next = 0;  // of its links
  };
  int Walk(const std::string& path, const platform::ScriptValue& value);
  void Enter(std::vector<Visit>& stack, const std::string& path, const platform::ScriptValue& value);
  void Finish(std::vector<Visit>& stack);

  std::unordered_map<const platform::ScriptFunction*, platform::ScriptValue> info;  // all that was met
};

}  // namespace LumoProfilerEditor
