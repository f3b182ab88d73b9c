// A service that a script writes: a table with any of the functions Prepare, Prepared, Release and Reset,
// each called with the table. It serves one battle: after Release it does nothing.
//   manager.SceneManager:AddService(CS.BattleNew.Views.Services.LuaService(Weather))
#pragma once

#include <optional>

#include "battleview/runtime/scene_service.h"
#include "platform/script/script_table.h"

namespace BattleNew::Views::Services {

class LuaService : public SceneService {
 public:
  explicit LuaService(platform::ScriptTable table) : luaTable(std::move(table)) {}

  void Prepare() override;
  void Prepared() override;
  void Release() override;
  void Reset() override;

 private:
  using Function = platform::Delegate<void(platform::ScriptTable self)>;
  using Stage = std::optional<Function>;  // looked up once, even when it is missing
  void Call(Stage& stage, const char* name);

  platform::ScriptTable luaTable;
  Stage prepare, prepared, reset;
};

}  // namespace BattleNew::Views::Services
