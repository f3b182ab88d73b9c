#include "game/game_sheets.h"

#include <gtest/gtest.h>

#include "config/sheet_writer.h"

// Every table of the demo packs, every row of it can be read, and says the same when written again.
TEST(GameSheets, OfTheDemo) {
  const GameSheets sheets;
  std::size_t rows = 0;
  for (const TableSet& tables : GameSheets::TableSets()) {
    const auto registry = sheets.Open(tables);
    for (const auto& sheet : registry->Sheets()) {
      rows += sheet->Rows().size();
      EXPECT_EQ(TolvekCore::WriteSheet(sheet->Rows()), sheets.Load(tables.folder + sheet->AssetPath).View())
          << tables.folder << sheet->Name;
    }
  }
  EXPECT_GT(rows, 200u);
}
