// Reads the demo's battles and the configuration rows that they need, without starting the game.
#pragma once

#include "base/files.h"
#include "battle/config/register.h"
#include "battle/sim/headless.h"
#include "config/game_rows.h"
#include "config/text_sheets.h"

inline void RegisterDemoRows(TolvekCore::ConfigManagerImpl& rows) {
  static std::map<std::string, std::string> sheets;
  rows.Initialize([](std::string_view path) { return platform::Text(sheets.at(std::string(path))); }, "map",
                  false);
  GameConfigRegister().Initialize(rows, "");
  BattleSystem::ConfigBattleConfigRegister().Initialize(rows, "");
  if (sheets.empty()) sheets = PackTextSheets(rows, "demo/sheets", "map");
}

inline TolvekCore::ConfigManagerImpl& DemoBattleRows() {
  static const auto registry = [] {
    const auto rows = platform::Make<TolvekCore::ConfigManagerImpl>();
    RegisterDemoRows(*rows);
    return rows;
  }();
  return *registry;
}

inline std::string DemoBattleFile(const std::string& name) {
  return platform::ReadFile("demo/battles/" + name).value();
}
inline platform::Shared<FightWeb> DemoBattle(const std::string& name) {
  return BattleSystem::ReadBattleRecord(DemoBattleFile(name));
}
