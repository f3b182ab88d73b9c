/*
 * Bridges developers' tools to the script functions that word a text report. A call looks its
 * function up by path, runs it if it is there, and turns the answer into plain strings. Nothing is
 * kept between calls, so scripts that are opened or reloaded later are found by the next one.
 */
#include "battleview/runtime/records/editor_text_battle.h"

#include "base/methods.h"
#include "battle/data/record.h"
#include "battle/sim/zr_battle.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"

using platform::Any, platform::ScriptTable;

namespace {

// Asks whether scripts are open before searching, and gives null in both cases of failure, so
// callers need a single test.
template <class Signature>
platform::Delegate<Signature> FindScript(std::string_view path) {
  return platform::ScriptsAreOpen() ? platform::FindScript<Signature>(path) : nullptr;
}

}  // namespace

void EditorTextBattleHelper::GetOneData(BattleSystem::ZRBattle& battle) {
  // Goes through all consumers and picks by the result's name; `result` lives until SetBattleTest
  // returns, so its bytes stay valid.
  for (BattleSystem::IExtraFunction* consumer : battle.ExtraFunctions)
    if (const auto result = consumer->GetResult(); result.name == "TextBattle") SetBattleTest(result.bytes);
}

void EditorTextBattleHelper::SetBattleTest(std::string_view bytes) {
  std::string room;
  BattleSystem::UnpackRecord(bytes, room);
}

void EditorTextBattleHelper::SetParseData(std::string_view path, const Any& value) {
  if (const auto function = FindScript<void(const Any&)>(path)) function(value);
}

std::vector<std::string> EditorTextBattleHelper::GetPassiveData(std::string_view path, const Any& value) {
  const auto function = FindScript<ScriptTable(const Any&)>(path);
  const ScriptTable table = function ? function(value) : ScriptTable();
  std::vector<std::string> texts;
  // Lua counts from 1, so a table of length 3 is read at 1, 2 and 3 into texts[0] to texts[2]. No
  // table counts as length 0.
  for (int i = 1, length = table ? table.Length() : 0; i <= length; ++i)
    texts.push_back(table.Get<std::string>(i));
  return texts;
}

std::vector<std::string> EditorTextBattleHelper::GetPassiveText(int relegation) {
  return GetPassiveData("TextBattleHelper.GetPassiveText", relegation);
}

std::string EditorTextBattleHelper::GetLuaValue(std::string_view path, std::int64_t dataLogicId,
                                                int relegation) {
  const auto function = FindScript<Any(std::int64_t, int)>(path);
  // The script may answer with a value of another type than a string; ToString makes text of it.
  return function ? function(dataLogicId, relegation).ToString() : "";
}

std::string EditorTextBattleHelper::GetText(std::int64_t dataLogicId, int relegation) {
  return GetLuaValue("TextBattleHelper.BattleTestGetDesc", dataLogicId, relegation);
}

DESCRIBE(EditorTextBattleHelper) {
  METHODS(GetOneData, SetBattleTest, SetParseData, GetPassiveData, GetPassiveText, GetLuaValue, GetText);
}
