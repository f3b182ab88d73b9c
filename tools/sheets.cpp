// Shows rows of the game's tables.
#include <CLI/CLI.hpp>
#include <iostream>

#include "base/files.h"
#include "battle/altconfig/exports.h"
#include "config/text_sheets.h"
#include "game/game_sheets.h"

static void Show(const TolvekCore::Config& row) {
  std::cout << TolvekCore::RowText(row) << "\n";
  for (const auto write : {BattleSystemConfig::WriteBaseLuaLine, BattleSystemConfig::WriteLuaLine}) {
    std::string line;
    if (write(line, row)) std::cout << line << "\n";
  }
}

static bool ShowRows(const std::string& table, const std::string& id) {
  const GameSheets sheets;
  bool found = false;
  for (const TableSet& tables : GameSheets::TableSets()) {
    if (!table.starts_with(tables.folder)) continue;
    const auto registry = sheets.Open(tables);
    const auto* rows = registry->GetTableRows(table.substr(tables.folder.size()));
    if (!rows) continue;
    for (const TolvekCore::Config* row : *rows) {
      if (!id.empty() && id != std::to_string(row->id)) continue;
      Show(*row);
      found = true;
    }
  }
  return found;
}

int main(int count, char** arguments) {
  std::string table, id;
  CLI::App line(
      "Prints rows of a table as they are written in its file, and the lines for the export tools.");
  line.footer("To change a table, edit sheets/TABLE.json; a column left out has its default.");
  line.add_option("--game", platform::GetFolders().packaged, "A game that lies open, in place of demo/")
      ->check(CLI::ExistingDirectory);
  line.add_option("table", table, "Its name, such as BuffEffectConfig")->required();
  line.add_option("id", id, "One row in place of all");
  CLI11_PARSE(line, count, arguments);
  try {
    if (ShowRows(table, id)) return 0;
    std::cerr << (id.empty() ? "no such table, or an empty one\n" : "no such table or row\n");
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
  }
  return 1;
}
