// The grid that a battle can lay over its field: where the cells lie, who stands in them, and the way from
// one to another round the obstacles. Rows run along x and columns along y; a cell is `cellSize.y` long in x
// and `cellSize.x` long in y. A battle has none until ZRBattle::CreateMap is called.
#pragma once

#include <map>
#include <span>

#include "base/array.h"
#include "battle/sim/grid/map.h"
#include "core/vector.h"

namespace BattleSystem {

class MapManager {
 public:
  using MapCell = Utils::Map::MapCell;
  using Objects = std::span<SceneObject* const>;

  // Each obstacle is a row and a column; shorter entries and cells outside the grid are passed over.
  MapManager(int row, int col, TolvekCore::QNVector2d cellSize, TolvekCore::QNVector2d originalPos,
             const platform::Array<platform::Array<std::int32_t>>& obstacleData);

  int RowCount() const { return m_row; }
  int ColCount() const { return m_col; }
  bool IsExistsRow(int row) const { return row >= 0 && row < m_row; }
  bool IsExistsCol(int col) const { return col >= 0 && col < m_col; }
  bool IsExists(int row, int col) const { return IsExistsRow(row) && IsExistsCol(col); }
  bool IsExists(Vector2i cell) const { return IsExists(cell.x, cell.y); }
  MapCell* GetMapCell(int row, int col);  // null outside

  // Positions past the far edges give the last row or column, those a cell or more before the origin (0, 0).
  Vector2i GetMapCellIdx(TolvekCore::QNVector2d position) const;
  // The middle of a cell; (0, 0) outside.
  TolvekCore::QNVector2d GetWorldPos(int row, int col) const;
  TolvekCore::QNVector2d GetWorldPos(Vector2i cell) const { return GetWorldPos(cell.x, cell.y); }

  // Who stands in a cell; ignored outside the grid. Removing leaves the lists of rows and columns unchanged.
  void AddHodingItem(int row, int col, Objects objects);
  void AddHodingItem(Vector2i cell, Objects objects) { AddHodingItem(cell.x, cell.y, objects); }
  void AddHodingItem(const MapCell& cell, Objects objects) { AddHodingItem(cell.X, cell.Y, objects); }
  void RemoveHodingItem(int row, int col, Objects objects);
  void RemoveHodingItem(Vector2i cell, Objects objects) { RemoveHodingItem(cell.x, cell.y, objects); }
  void RemoveHodingItem(const MapCell& cell, Objects objects) { RemoveHodingItem(cell.X, cell.Y, objects); }

  // Both cells lie inside. Without a way, the path is the one cell (0, 0).
  CellPath FindPath(int startX, int startY, int endX, int endY);
  CellPath FindPath(Vector2i start, Vector2i end) { return FindPath(start.x, start.y, end.x, end.y); }

 private:
  int m_row, m_col;
  Utils::Map::DrellMap m_map;
  TolvekCore::QNVector2d m_cellSize, m_halfCellSize, m_originalPos;
  std::map<int, std::vector<SceneObject*>> m_rowHoldingItems, m_colHoldingItems;
};

}  // namespace BattleSystem
