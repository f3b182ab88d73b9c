/*
 * Turns positions into cells and back, and keeps lists of the objects that stand in each cell, row
 * and column. The search looks at the type of a cell alone, which the constructor sets for
 * obstacles, so the objects listed in a cell don't block a path.
 */
#include "battle/sim/grid/map_manager.h"

#include <algorithm>

#include "core/math.h"

namespace BattleSystem {

using TolvekCore::QNVector2d;

namespace {

// Removal leaves an object in the lists of its row and column, so one that comes back there is
// found and not listed twice.
void AddOnce(std::vector<SceneObject*>& list, SceneObject* object) {
  if (std::ranges::find(list, object) == list.end()) list.push_back(object);
}

}  // namespace

MapManager::MapManager(int row, int col, QNVector2d cellSize, QNVector2d originalPos,
                       const platform::Array<platform::Array<std::int32_t>>& obstacleData)
    : m_row(row),
      m_col(col),
      m_map(row, col, true),
      m_cellSize(cellSize),
      m_halfCellSize(cellSize / 2),
      m_originalPos(originalPos) {
  for (const auto& obstacle : obstacleData)
    if (obstacle.size() >= 2) m_map.SetObstacleData(obstacle[0], obstacle[1]);
}

MapManager::MapCell* MapManager::GetMapCell(int row, int col) {
  return IsExists(row, col) ? &m_map.MapCells(row, col) : nullptr;
}

Vector2i MapManager::GetMapCellIdx(QNVector2d position) const {
  using TolvekCore::QNMath::ToInteger;
  const QNVector2d way = position - m_originalPos;
  // With origin (0, 0) and cellSize (2, 1), position (3.5, 5) gives row 3.5 / 1 = 3 and column 5 /
  // 2 = 2, and the middle of that cell is (3.5, 5) again.
  const int row = std::min(m_row - 1, ToInteger<int>(way.x / m_cellSize.y));
  const int col = std::min(m_col - 1, ToInteger<int>(way.y / m_cellSize.x));
  // One negative index discards both: (-2, 4) becomes (0, 0).
  return row < 0 || col < 0 ? Vector2i::zero : Vector2i{row, col};
}

QNVector2d MapManager::GetWorldPos(int row, int col) const {
  if (!IsExists(row, col)) return {};
  return m_originalPos +
         QNVector2d(row * m_cellSize.y + m_halfCellSize.y, col * m_cellSize.x + m_halfCellSize.x);
}

void MapManager::AddHodingItem(int row, int col, Objects objects) {
  MapCell* cell = GetMapCell(row, col);
  if (!cell) return;
  for (SceneObject* object : objects) {
    AddOnce(cell->HoldingItem, object);
    AddOnce(m_rowHoldingItems[row], object);
    AddOnce(m_colHoldingItems[col], object);
  }
}

void MapManager::RemoveHodingItem(int row, int col, Objects objects) {
  MapCell* cell = GetMapCell(row, col);
  if (!cell) return;
  for (SceneObject* object : objects) std::erase(cell->HoldingItem, object);
}

CellPath MapManager::FindPath(int startX, int startY, int endX, int endY) {
  return m_map.FindPath(startX, startY, endX, endY);
}

}  // namespace BattleSystem
