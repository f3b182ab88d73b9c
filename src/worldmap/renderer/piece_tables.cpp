/*
 * Passes a decoration's tiles to the single piece registered under its draw id, and describes the
 * draw data and the registries of all three kinds to scripts through one shared template.
 */
#include "worldmap/renderer/piece_tables.h"

#include "base/methods.h"

using namespace platform;

Shared<DecorateRegistry> TiledMapDecorate::tiledDrawsDecorateMap = Make<DecorateRegistry>();

void TiledMapDecorate::AddData(int drawId, int u, int v) {
  if (const TiledPiece piece = tiledDrawsDecorateMap->Item(drawId)) piece->AddDraw(u, v);
}

void TiledMapDecorate::AddDatas(int drawId, Array<UVData> array, int arrayLength) {
  if (arrayLength < 1) return;
  // This copy is held for the whole loop, so the piece lives on if a draw leads to its id being
  // removed.
  const TiledPiece piece = tiledDrawsDecorateMap->Item(drawId);
  for (int i = arrayLength - 1; piece && i >= 0; --i) piece->AddDraw(array[i].u, array[i].v);
}

// The element type is taken from what Item returns, so registries of tables, of table pairs and of
// single pieces all fit.
template <class Registry>
void DescribeRegistry(Describer<Registry> d) {
  using Item = decltype(std::declval<Registry>().Item(0));
  HIDDEN(map_);
  METHOD("Item", [](Registry& self, int drawId) { return self.Item(drawId); });
  METHOD("Add", [](Registry& self, Item item) { return self.Add(item); });
  METHOD("Remove", [](Registry& self, int drawId) { self.Remove(drawId); });
  METHOD("Count", [](Registry& self) { return self.Count(); });
}

DESCRIBE(TiledDrawData) {
  LOCALS(edge, corner);
  CONSTRUCTORS((), (PieceTable, PieceTable));
}
DESCRIBE(TerrainTableRegistry, SharedObject) { DescribeRegistry(d); }
DESCRIBE(EdgeTableRegistry, SharedObject) { DescribeRegistry(d); }
DESCRIBE(DecorateRegistry, SharedObject) { DescribeRegistry(d); }

DESCRIBE(TiledMapDecorate) {
  STATICS(tiledDrawsDecorateMap);
  METHODS(AddData, AddDatas);
}
