// Grids of cells and the ways through them. Costs are integers and ties go to the cell that was seen first,
// so a search finds the same way everywhere. A search from or to the outside throws.
#pragma once

#include <cstdint>
#include <vector>

#include "battle/sim/grid/vector2i.h"

namespace BattleSystem {

class SceneObject;

// A stack: the start lies at the back, the end at the front.
using CellPath = std::vector<Vector2i>;

namespace Utils::Map {

enum class EMapCellType : std::int32_t { None, Block };

class BaseObj {
 public:
  virtual ~BaseObj() = default;
  virtual void Dispose();  // only the first call does anything

 protected:
  void Dispose(bool disposing);
  virtual void OnDispose() {}

 private:
  bool disposed = false;
};

class MapCell : public BaseObj {
 public:
  MapCell(int x, int y) : X(x), Y(y) {}
  void Reset();  // forgets the last search

  const int X, Y;  // row and column
  int G = 0;  // the cost from the start
  int H = 0;  // the estimate to the end
  int F = 0;
  EMapCellType CellType = EMapCellType::None;
  MapCell* Father = nullptr;  // the cell it was reached from
  std::vector<SceneObject*> HoldingItem;

 protected:
  void OnDispose() override;
};

// Cells, row by row. After Dispose there are none.
class CellGrid : public BaseObj {
 public:
  CellGrid(int mapRow, int mapCol);
  CellGrid(const CellGrid&) = delete;  // cells point at each other

  bool Contains(int x, int y) const { return x >= 0 && x < m_Row && y >= 0 && y < m_Col; }
  MapCell& MapCells(int x, int y);

 protected:
  void OnDispose() override;

  std::vector<MapCell> m_MapCells;

 private:
  int m_Row, m_Col;
};

// Searches with A*: a straight step costs 10, a diagonal one 14.
class Map : public CellGrid {
 public:
  Map(int mapRow, int mapCol, bool use8Dir) : CellGrid(mapRow, mapCol), m_Use8Dir(use8Dir) {}

  // Without a way, the path is the one cell (0, 0).
  CellPath FindPath(int startX, int startY, int endX, int endY);
  // The end, whose fathers lead back to the start; without a way, a cell (0, 0) of no grid.
  const MapCell& Find(int startX, int startY, int endX, int endY);

  void Reset();
  MapCell* GetMinFMapCell() const;  // of the open cells; null when there is none
  void CheckAround(MapCell& current, const MapCell& end);
  int GetHCost(int x, int y, const MapCell& end) const;
  static int GetGCost(int x, int y, const MapCell& cell);  // of (x, y), reached from its neighbour `cell`

 protected:
  void OnDispose() override;

 private:
  enum class Seen : std::uint8_t { Not, Open, Closed };
  Seen& SeenOf(const MapCell& cell) { return seen_.at(std::size_t(&cell - m_MapCells.data())); }
  void Open(MapCell& cell);

  bool m_Use8Dir;
  std::vector<MapCell*> m_OpenList;
  std::vector<Seen> seen_;  // indexed like m_MapCells
};

class DrellMap : public Map {
 public:
  using Map::Map;
  void SetObstacleData(int x, int y);  // ignored outside the grid
};

namespace QuendalMap {

// Plans without searching: FindPath goes straight to the end, the functions for single arms first along the
// start's row.
class QuendalMap : public CellGrid {
 public:
  using CellGrid::CellGrid;

  MapCell& Find(Vector2i /*start*/, Vector2i end) { return MapCells(end.x, end.y); }
  CellPath FindPath(int startX, int startY, int endX, int endY, int armsType);  // `armsType` is ignored

  static CellPath OtherPathFinding(int startX, int startY, int endX, int endY);
  static CellPath RiderPathFinding(int startX, int startY, int endX, int endY);
  static CellPath LancerPathFinding(int startX, int startY, int endX, int endY);
  static CellPath OrdnancePathFinding(int startX, int startY, int endX, int endY);
  static CellPath ArcherPathFinding(int startX, int startY, int endX, int endY);
  static CellPath BatteringRamPathFinding(int startX, int startY, int endX, int endY);
};

}  // namespace QuendalMap
}  // namespace Utils::Map
}  // namespace BattleSystem
