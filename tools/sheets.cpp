// Shows rows of the game's tables.
#include <algorithm>
#include <iostream>

#include "app/game_sheets.h"
#include "base/files.h"
#include "battle/altconfig/exports.h"
#include "config/text_sheets.h"

constexpr std::string_view kUsage = R"(usage: sheets [--game FOLDER] TABLE [ID]
Prints a row of a table, or all of them, as they are written in FOLDER/sheets/TABLE.json, and
the lines that go to the export tools. Without FOLDER it is demo/.
To change a table, edit its file; a column left out has its default. `pack` packs all of them.
)";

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
  std::vector<std::string> words(arguments + 1, arguments + count);
  if (words.size() > 2 && words[0] == "--game") {
    platform::GetFolders().packaged = words[1];
    words.erase(words.begin(), words.begin() + 2);
  }
  if (words.empty() || words.size() > 2 || words[0].starts_with('-')) {
    std::cerr << kUsage;
    return 2;
  }
  try {
    if (ShowRows(words[0], words.size() > 1 ? words[1] : "")) return 0;
    std::cerr << "no such row\n";
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
  }
  return 1;
}
