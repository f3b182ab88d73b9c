// All of the demo's tables: every sheet opened, every row read; and packed from their text.
#include "game/game_sheets.h"

#include "benches/bench.h"

FIGURE("config.demo", "ms") {
  const GameSheets sheets;
  return Nanoseconds([&] {
           for (const TableSet& tables : GameSheets::TableSets()) sheets.Open(tables)->LoadAll(true);
         }) /
         1e6;
}
FIGURE("config.demo_pack", "ms") {
  return Nanoseconds([] { Keep(GameSheets::Pack("demo/sheets")); }) / 1e6;
}
