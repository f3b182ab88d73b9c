/*
 * Keeps a grid of cells and finds ways through it. Find clears the traces of the last search,
 * opens the start, then closes the cheapest open cell and looks at its neighbours until the end is
 * opened; FindPath follows Father from there back to the start. The search writes into the cells
 * themselves, so what Find returns holds only until the next search on the same grid. QuendalMap
 * shares the cells but works its paths out by arithmetic.
 */
#include "battle/sim/grid/map.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

namespace BattleSystem::Utils::Map {
namespace {

constexpr int kStraightCost = 10, kDiagonalCost = 14;

// Builds the stack from the end backwards. From (2, 0) to (5, 6) with 2 columns left it holds (5,
// 6), (2, 4), (2, 3), (2, 2), (2, 1), (2, 0): the way keeps to row 2 up to column 4, then goes
// straight to the end.
CellPath AlongTheRow(Vector2i start, Vector2i end, int columnsLeft) {
  // Were the columns closer than columnsLeft, the loop below would begin past start.y and step
  // away from it.
  if (start.x == end.x || std::abs(start.y - end.y) <= columnsLeft) return {end, start};
  const int backwards = start.y > end.y ? 1 : -1;
  CellPath path{end};
  for (int column = end.y + columnsLeft * backwards; column != start.y; column += backwards)
    path.push_back({start.x, column});
  path.push_back(start);
  return path;
}

}  // namespace

void BaseObj::Dispose() { Dispose(true); }

void BaseObj::Dispose(bool disposing) {
  if (!disposing || disposed) return;
  OnDispose();
  disposed = true;
}

// CellType and HoldingItem stay, so obstacles and occupants outlast a search.
void MapCell::Reset() {
  Father = nullptr;
  G = H = F = 0;
}

void MapCell::OnDispose() {
  Father = nullptr;
  HoldingItem.clear();
}

CellGrid::CellGrid(int mapRow, int mapCol) : m_Row(mapRow), m_Col(mapCol) {
  if (mapRow < 0 || mapCol < 0) throw std::invalid_argument("a grid of negative size");
  m_MapCells.reserve(std::size_t(mapRow) * std::size_t(mapCol));
  for (int x = 0; x < mapRow; ++x)
    for (int y = 0; y < mapCol; ++y) m_MapCells.emplace_back(x, y);
}

MapCell& CellGrid::MapCells(int x, int y) {
  if (!Contains(x, y)) throw std::out_of_range("a cell outside the grid");
  // With 5 columns, cell (2, 3) lies at 2 * 5 + 3 = 13.
  return m_MapCells[std::size_t(x) * std::size_t(m_Col) + std::size_t(y)];
}

void CellGrid::OnDispose() {
  for (MapCell& cell : m_MapCells) cell.Dispose();
  m_MapCells.clear();
  m_Row = m_Col = 0;
}

CellPath Map::FindPath(int startX, int startY, int endX, int endY) {
  CellPath path;
  for (const MapCell* cell = &Find(startX, startY, endX, endY); cell; cell = cell->Father)
    path.push_back({cell->X, cell->Y});
  return path;
}

// A start that is also the end is open at once and has no father, which gives a path of one cell.
// Any other blocked end is never opened, so the open cells run out first.
const MapCell& Map::Find(int startX, int startY, int endX, int endY) {
  static const MapCell nowhere(0, 0);
  const MapCell& end = MapCells(endX, endY);
  Reset();
  Open(MapCells(startX, startY));
  while (SeenOf(end) != Seen::Open) {  // the first way that touches the end is taken
    MapCell* current = GetMinFMapCell();
    if (!current) return nowhere;
    std::erase(m_OpenList, current);
    SeenOf(*current) = Seen::Closed;
    CheckAround(*current, end);
  }
  return end;
}

void Map::Reset() {
  m_OpenList.clear();
  seen_.assign(m_MapCells.size(), Seen::Not);
  for (MapCell& cell : m_MapCells) cell.Reset();
}

void Map::Open(MapCell& cell) {
  SeenOf(cell) = Seen::Open;
  m_OpenList.push_back(&cell);
}

MapCell* Map::GetMinFMapCell() const {
  const auto best = std::ranges::min_element(m_OpenList, {}, [](MapCell* cell) { return cell->G + cell->H; });
  return best == m_OpenList.end() ? nullptr : *best;
}

void Map::CheckAround(MapCell& current, const MapCell& end) {
  for (int x = current.X - 1; x <= current.X + 1; ++x) {
    for (int y = current.Y - 1; y <= current.Y + 1; ++y) {
      if (!Contains(x, y) || (!m_Use8Dir && x != current.X && y != current.Y)) continue;
      MapCell& next = MapCells(x, y);
      const Seen seen = SeenOf(next);
      // Only the cell stepped into must be free: a diagonal step may pass between two blocks.
      if (seen == Seen::Closed || next.CellType == EMapCellType::Block || &next == &current) continue;

      next.H = GetHCost(x, y, end);
      const int cost = GetGCost(x, y, current);
      // From (0, 0), cell (1, 1) is opened at 14; by way of (0, 1) it would cost 10 + 10 = 20, so
      // its father stays.
      if (seen == Seen::Open && cost >= next.G) continue;
      next.Father = &current;
      next.G = cost;
      if (seen == Seen::Not) Open(next);
    }
  }
}

// For 3 rows and 5 columns that is 3 diagonal and 2 straight steps, 42 + 20 = 62, or 80 without
// diagonals.
int Map::GetHCost(int x, int y, const MapCell& end) const {
  const int rows = std::abs(x - end.X), columns = std::abs(y - end.Y);
  const int diagonals = m_Use8Dir ? std::min(rows, columns) : 0;
  return kStraightCost * (rows + columns - 2 * diagonals) + kDiagonalCost * diagonals;
}

int Map::GetGCost(int x, int y, const MapCell& cell) {
  return cell.G + (x == cell.X || y == cell.Y ? kStraightCost : kDiagonalCost);
}

void Map::OnDispose() {
  m_OpenList.clear();
  seen_.clear();
  CellGrid::OnDispose();
}

void DrellMap::SetObstacleData(int x, int y) {
  if (Contains(x, y)) MapCells(x, y).CellType = EMapCellType::Block;
}

namespace QuendalMap {

CellPath QuendalMap::FindPath(int startX, int startY, int endX, int endY, int /*armsType*/) {
  const MapCell& end = Find({startX, startY}, {endX, endY});
  return OtherPathFinding(startX, startY, end.X, end.Y);
}

CellPath QuendalMap::OtherPathFinding(int startX, int startY, int endX, int endY) {
  return {{endX, endY}, {startX, startY}};
}
CellPath QuendalMap::RiderPathFinding(int startX, int startY, int endX, int endY) {
  return AlongTheRow({startX, startY}, {endX, endY}, 1);
}
CellPath QuendalMap::LancerPathFinding(int startX, int startY, int endX, int endY) {
  return AlongTheRow({startX, startY}, {endX, endY}, 2);
}
CellPath QuendalMap::OrdnancePathFinding(int startX, int startY, int endX, int endY) {
  return AlongTheRow({startX, startY}, {endX, endY}, 2);
}
CellPath QuendalMap::ArcherPathFinding(int startX, int startY, int endX, int endY) {
  return AlongTheRow({startX, startY}, {endX, endY}, 2);
}
CellPath QuendalMap::BatteringRamPathFinding(int startX, int startY, int endX, int endY) {
  return AlongTheRow({startX, startY}, {endX, endY}, 3);
}

}  // namespace QuendalMap
}  // namespace BattleSystem::Utils::Map
