/*
 * Walks the Lua values reachable from the globals and records the tables that have string keys.
 * Colloect starts the walk, which Enter and Finish carry on over an explicit stack, and files the
 * result in allList under the local time. Compare then matches two such snapshots by table
 * identity. The map info marks what has been reached and also keeps it alive, so identities stay
 * distinct between successive snapshots.
 */
#include "devtools/remote/tools/table_snapshots.h"

#include <fmt/core.h>

#include <algorithm>
#include <utility>

#include "application/script/lumo_manager.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/methods.h"
#include "devtools/remote/tools/function_sampler.h"

using platform::ScriptValue;

namespace LumoProfilerEditor {
namespace {

// Appends a step to a path. Above 4096 bytes it keeps up to 2046 bytes from each end around the
// gap, at most 4095 in all.
std::string Joined(const std::string& parent, std::string_view step) {
  const std::string path = fmt::format("{}|{}", parent, step);
  if (path.size() <= LuaTableContainer::kLongestPath) return path;
  constexpr std::string_view kGap = "...";
  constexpr std::size_t kEnd = (LuaTableContainer::kLongestPath - kGap.size()) / 2;
  const auto insideCharacter = [&](std::size_t at) { return (path[at] & 0xC0) == 0x80; };
  // Both cuts move outwards, off UTF-8 continuation bytes, so that no character is split. The tail
  // stops at the string's terminating null at the latest.
  std::size_t head = kEnd, tail = path.size() - kEnd;
  while (head > 0 && insideCharacter(head)) --head;
  while (insideCharacter(tail)) ++tail;
  const std::string_view whole = path;
  return fmt::format("{}{}{}", whole.substr(0, head), kGap, whole.substr(tail));
}

std::string SnapshotName() {
  // The hour runs from 1 to 12: 0 gives 12, and 13 gives 1.
  const platform::DateTime now = platform::LocalTime(platform::UnixMilliseconds());
  return fmt::format("{:02}-{:02}-{:02}-{:02}-{:02}-{:02}", now.year % 100, now.month, now.day,
                     (now.hour + 11) % 12 + 1, now.minute, now.second);
}

}  // namespace

const std::vector<LuaTableInfo>& LuaTableContainer::Colloect() {
  if (!LumoProfiler::LuaProfilerMgr::env) throw platform::NullReference("null reference: LuaProfilerMgr.env");
  list.clear();
  const auto metBefore =
      std::exchange(info, {});  // held meanwhile, so that no new table takes an old identity
  GetAllTable("Global", platform::ScriptGlobals());
  // A second snapshot under the same name replaces the first.
  allList[SnapshotName()] = list;
  return list;
}

void LuaTableContainer::GetAll(const std::string& k, const ScriptValue& v) {
  std::vector<Visit> stack;
  Enter(stack, k, v);
  Finish(stack);
}

int LuaTableContainer::Walk(const std::string& path, const ScriptValue& value) {
  if (!value) return 0;
  // The root is pushed directly, not through Enter, so this visit neither lists it nor marks it as
  // reached.
  std::vector<Visit> stack{{path, platform::ContentsOf(*value.Get())}};
  // Must be read before Finish, which empties the stack.
  const int named = stack[0].contents.named;
  Finish(stack);
  return named;
}

void LuaTableContainer::Enter(std::vector<Visit>& stack, const std::string& path, const ScriptValue& value) {
  // Marks the value before its links are followed, so cycles end and a table reached by several
  // ways keeps the first path.
  if (!value || !info.try_emplace(value.Get(), value).second) return;
  platform::ScriptContents contents = platform::ContentsOf(*value.Get());
  std::string own =
      contents.isTable ? path : Joined(path, fmt::format("{}->{}", contents.source, contents.line));
  const bool listed = contents.named > 0;
  stack.push_back({std::move(own), std::move(contents), listed});
}

// Depth first, with a stack of its own: recursion would go as deep as a linked list of tables is long.
void LuaTableContainer::Finish(std::vector<Visit>& stack) {
  while (!stack.empty()) {
    Visit& visit = stack.back();
    if (visit.next < visit.contents.links.size()) {
      const auto link = std::move(visit.contents.links[visit.next++]);
      // Enter may push and so move the stack's elements: visit must not be used after this call.
      // The link was moved out beforehand for the same reason.
      Enter(stack, Joined(visit.path, link.name), link.value);
      continue;
    }
    if (visit.listed)
      list.push_back({std::to_string(visit.contents.identity), std::move(visit.path), visit.contents.named});
    stack.pop_back();
  }
}

platform::Array<LuaTableInfo> LuaTableContainer::Compare(const std::string& left,
                                                         const std::string& right) const {
  if (left == right) {
    platform::LogInfo("=======比较数据相同=====");
    return {};
  }
  for (const std::string& name : {left, right})
    if (!allList.contains(name)) throw std::out_of_range("no snapshot " + name);
  // The keys are views into the strings of allList, which stays unchanged during this method.
  std::unordered_map<std::string_view, const LuaTableInfo*> later;
  for (const LuaTableInfo& table : allList.at(right)) later.try_emplace(table.table, &table);

  std::vector<LuaTableInfo> changes;
  for (const LuaTableInfo& before : allList.at(left))
    if (const auto found = later.find(before.table); found == later.end())
      changes.push_back(before);
    else if (const LuaTableInfo& after = *found->second; after.len != before.len)
      changes.push_back({after.table, after.refs, after.len - before.len});
  platform::Array<LuaTableInfo> result;
  std::ranges::move(changes, result.Resize(int(changes.size())));
  return result;
}

DESCRIBE(LuaTableInfo) { FIELDS(table, refs, len); }
DESCRIBE(LuaTableContainer, platform::SharedObject) {
  READ_ONLY_LOCALS(list);
  HIDDEN(allList, info);
  CONSTRUCTORS(());
  METHODS(Colloect, Compare, Clear);
  METHOD("GetNames", [](LuaTableContainer& self) {
    std::vector<std::string> names;
    for (const auto& [name, tables] : self.allList) names.push_back(name);
    return names;
  });
}

}  // namespace LumoProfilerEditor
