#include "worldmap/renderer/slots.h"

#include "base/methods.h"

using namespace platform;

namespace {

[[noreturn]] void ThrowNoTable(int drawId) {
  throw NullReference("null reference: piece table of draw id " + std::to_string(drawId));
}

// Calls visit(a neighbour's mask, its bit that points back at the tile).
template <class F>
void EachNeighbour(TerrainElement* tile, std::ptrdiff_t row, F visit) {
  using To = eTileDirection;
  visit(tile[-row - 1].direction, To::RD);
  visit(tile[-row].direction, To::Down);
  visit(tile[-row + 1].direction, To::LD);
  visit(tile[-1].direction, To::Right);
  visit(tile[1].direction, To::Left);
  visit(tile[row - 1].direction, To::RU);
  visit(tile[row].direction, To::Up);
  visit(tile[row + 1].direction, To::LU);
}

// Calls visit(index) for each cell, the last first. The window's first cell is never drawn.
template <class F>
void EachDrawn(std::span<const int> list, F visit) {
  for (std::size_t i = list.size(); i-- > 0;)
    if (list[i]) visit(list[i]);
}

}  // namespace

// ---- terrains ----

Shared<TerrainTableRegistry> TiledMapTerrain::tiledDrawsTerrainMap = Make<TerrainTableRegistry>();

PieceTable TiledMapTerrain::TableOf(int drawId) {
  PieceTable table = tiledDrawsTerrainMap->Find(drawId);
  if (!table) ThrowNoTable(drawId);
  return table;
}

void TiledMapTerrain::BlendDatas() {
  if (!(tileBlendType & int(eTileBlendType::Full))) return;
  const Interior interior(*this);
  for (const int index : First(drawArray, drawArrayOffset))
    EachNeighbour(interior.At(index), interior.row, [](std::int16_t& mask, int bit) { mask |= bit; });
  for (int sweep = 0; sweep < AllowDissociatedCount && CutStrandsLoose();) ++sweep;
}

bool TiledMapTerrain::CutStrandsLoose() {
  const Interior interior(*this);
  const std::span<const int> list = First(drawArray, drawArrayOffset);
  bool cut = false;
  for (std::size_t i = list.size(); i-- > 0;) {
    TileElement* tile = interior.At(list[i]);
    if (eTileDirection::SidesNumber(tile->direction) != 1 || tile->range > outDissociatedRange) continue;
    tile->direction = 0;
    EachNeighbour(tile, interior.row, [](std::int16_t& mask, int bit) { mask &= ~bit; });
    cut = true;
  }
  return cut;
}

void TiledMapTerrain::DrawDatas() {
  if (drawArrayOffset <= 0) return;
  const Shared<TiledMapTerrain> self(this);  // drawing can run scripts: keeps slot, table and list alive
  const PieceTable table = TableOf(drawId);
  const Array<int> list = drawArray;
  TileRun run;
  EachDrawn(First(list, drawArrayOffset), [&](int index) {
    const TileElement tile = CellAt(index);
    if (tile.range >= outDrawRange || run.Add(table, tile.direction, tile.u, tile.v)) return;
    if (tile.range <= outDissociatedRange) run.Add(table, 0, tile.u, tile.v);
  });
  run.Finish();
}

void TiledMapTerrain::ImmediatelyAddDrawUV(int u, int v, int direction) {
  DrawPiece(TableOf(drawId), direction, u, v);
}

bool TiledMapTerrain::Differs(std::int64_t pos, int mask) const {
  const TileElement& cell = CellAt(pos);
  return IsPresent(cell) && cell.direction != mask;
}

int TiledMapTerrain::GetDirection(int pos, int checkD) const {
  const auto side = [&](std::int64_t step, int bit) { return Differs(pos + step, checkD) ? bit : 0; };
  const std::int64_t row = sceneWidth;
  return side(-row, eTileDirection::Up) | side(row, eTileDirection::Down) | side(-1, eTileDirection::Left) |
         side(1, eTileDirection::Right);
}

// ---- edges ----

Shared<EdgeTableRegistry> TiledMapTerrainEdge::tiledDrawsTerrainMap = Make<EdgeTableRegistry>();

TiledDrawData TiledMapTerrainEdge::TableOf(int drawId) {
  TiledDrawData tables = tiledDrawsTerrainMap->Find(drawId);
  if (!tables.edge) ThrowNoTable(drawId);
  return tables;
}

// The neighbour of a covered tile, made an edge cell unless it is present.
TerrainEdgeElement& TiledMapTerrainEdge::Claim(int index, int du, int dv) {
  const std::int64_t beside = index + du + std::int64_t(sceneWidth) * dv;
  TileElement &tile = CellAt(index), &cell = CellAt(beside);
  if (!IsPresent(cell)) {
    Enlist(drawArrayEdge, drawArrayOffsetEdge, beside, tile.u + du, tile.v + dv, TileElement::kEdge).corner =
        0;
  }
  return cell;
}

void TiledMapTerrainEdge::MarkBorder(int index, const Interior& interior) {
  using To = eTileEdgeDirection;
  TileElement* tile = interior.At(index);
  const auto side = [](TileElement& cell, int bit) {
    if (cell.range == TileElement::kEdge) cell.direction |= bit;
    return cell.range == TileElement::kEdge;
  };
  const auto corner = [&](int du, int dv, int bit) {
    if (TileElement& cell = Claim(index, du, dv); cell.range == TileElement::kEdge) cell.corner |= bit;
  };
  const bool above = side(tile[-interior.row], To::Down), below = side(tile[interior.row], To::Up);
  const bool left = side(tile[-1], To::Right), right = side(tile[1], To::Left);
  if (above && left) corner(-1, -1, To::LeftUp);
  if (above && right) corner(1, -1, To::RightUp);
  if (below && left) corner(-1, 1, To::LeftDown);
  if (below && right) corner(1, 1, To::RightDown);
}

void TiledMapTerrainEdge::BlendDatas() {
  drawArrayOffsetEdge = 0;
  const Interior interior(*this);
  const std::span<const int> list = First(drawArray, drawArrayOffset);
  for (std::size_t i = list.size(); i-- > 0;)
    for (const auto [du, dv] : {UVData{0, -1}, {0, 1}, {-1, 0}, {1, 0}}) Claim(list[i], du, dv);
  for (std::size_t i = list.size(); i-- > 0;) MarkBorder(list[i], interior);
}

void TiledMapTerrainEdge::DrawDatas() {
  const TiledDrawData tables = tiledDrawsTerrainMap->Find(drawId);
  if (!tables.edge) return LogError("drawId: " + std::to_string(drawId));
  const Shared<TiledMapTerrainEdge> self(this);
  const Array<int> covered = drawArray, border = drawArrayEdge;
  TileRun run;
  EachDrawn(First(covered, drawArrayOffset), [&](int index) {
    const TileElement tile = CellAt(index);
    run.Add(tables.edge, 0, tile.u, tile.v);
  });
  EachDrawn(First(border, drawArrayOffsetEdge), [&](int index) {
    const TileElement cell = CellAt(index);
    if (cell.direction) run.Add(tables.edge, cell.direction, cell.u, cell.v);
    if (cell.corner) run.Add(tables.corner, cell.corner, cell.u, cell.v);
  });
  run.Finish();
}

void TiledMapTerrainEdge::ImmediatelyAddDrawUVEdge(int u, int v, int direction) {
  DrawPiece(TableOf(drawId).edge, direction, u, v);
}

void TiledMapTerrainEdge::ImmediatelyAddDrawUVCorner(int u, int v, int direction) {
  DrawPiece(TableOf(drawId).corner, direction, u, v);
}

// ---- for scripts ----

template <class Slot>
static void DescribeWindow(Describer<Slot> d) {
  STATICS(tiledDrawsTerrainMap, sceneWidth, sceneHeight, defaultArraySize, centreU, centreV, offsetU, offsetV,
          outDrawRange, outDissociatedRange, AllowDissociatedCount);
  CONSTRUCTORS(());
  METHODS(SetCentreUV, BlendDatas, DrawDatas);
  METHOD("AddData", [](Slot& self, int u, int v, int range) { self.AddData(u, v, range); });
}

DESCRIBE(eTileDirection) {
  STATICS(None, Up, Down, Left, Right, LU, LD, RU, RD, SidesAll, CornerAll, Full);
  const auto table = [] {
    std::vector<int> numbers;
    for (int sides = 0; sides < 16; ++sides) numbers.push_back(eTileDirection::SidesNumber(sides));
    return numbers;
  };
  PROPERTY(SidesNumber, (table));
}
DESCRIBE_ENUM(eTileBlendType, None, Corners, Sides, Full)
DESCRIBE(TerrainElement) { FIELDS(direction, range, u, v, drawNumber); }
DESCRIBE(TiledMapTerrain, SharedObject) {
  DescribeWindow(d);
  LOCALS(drawTileAll, drawArray, drawArrayOffset, drawId, isforbidDraw, tileBlendType);
  METHODS(ImmediatelyAddDrawUV, GetDirection, CheckDirection);
}

DESCRIBE(eTileEdgeDirection) {
  STATICS(None, Up, Down, Left, Right, LeftUp, RightUp, LeftDown, RightDown, Full);
}
DESCRIBE(TerrainEdgeElement) { FIELDS(direction, corner, range, u, v, drawNumber); }
DESCRIBE(TiledMapTerrainEdge, SharedObject) {
  DescribeWindow(d);
  LOCALS(drawTileAll, drawArray, drawArrayOffset, drawId, isforbidDraw, drawArrayEdge, drawArrayOffsetEdge);
  METHODS(ImmediatelyAddDrawUVEdge, ImmediatelyAddDrawUVCorner);
}
