/*
 * Forwards a service's stages to the functions of a script's table. Those kept in a Stage are
 * looked up at their first call, so a later replacement in the table isn't noticed.
 */
#include "battleview/runtime/lua_service.h"

#include <utility>

#include "base/methods.h"

namespace BattleNew::Views::Services {

// Holds copies of table and function during the call, since the script may call Release, which
// empties both members.
void LuaService::Call(Stage& stage, const char* name) {
  const platform::ScriptTable table = luaTable;
  if (!table) return;
  if (!stage) stage = table.Get<Function>(name);
  if (const Function function = *stage) function(table);
}

void LuaService::Prepare() { Call(prepare, "Prepare"); }
void LuaService::Prepared() { Call(prepared, "Prepared"); }
void LuaService::Reset() { Call(reset, "Reset"); }

void LuaService::Release() {
  SceneService::Release();
  const platform::ScriptTable table = std::exchange(luaTable, {});  // first: the script may release it again
  prepare = prepared = reset = Function();
  if (const Function release = table ? table.Get<Function>("Release") : nullptr) release(table);
}

DESCRIBE(LuaService, SceneService) { CONSTRUCTORS((platform::ScriptTable)); }

}  // namespace BattleNew::Views::Services
