#include <gtest/gtest.h>

#include <ranges>

#include "battle/sim/grid/map_manager.h"

namespace BattleSystem {
namespace {

using TolvekCore::QNVector2d;
using Utils::Map::DrellMap;
using Utils::Map::QuendalMap::QuendalMap;

// The row and column of each cell, from the start on: "00 11 22".
std::string Walk(const CellPath& path) {
  std::string text;
  for (const Vector2i cell : path | std::views::reverse)
    text += (text.empty() ? "" : " ") + std::to_string(cell.x) + std::to_string(cell.y);
  return text;
}

TEST(Grid, FindsTheSameWayEveryTime) {
  const struct {
    const char* what;
    bool diagonal;
    std::vector<Vector2i> obstacles;
    Vector2i start, end;
    const char* way;
  } cases[] = {
      {"open", true, {}, {0, 0}, {2, 2}, "00 11 22"},
      {"off the diagonal", true, {}, {0, 0}, {2, 3}, "00 01 12 23"},
      {"already there", true, {}, {1, 2}, {1, 2}, "12"},
      {"of two equal ways the one seen first", true, {{1, 1}}, {1, 0}, {1, 2}, "10 01 12"},
      {"round a wall", true, {{0, 1}, {1, 1}, {2, 1}, {9, 9}}, {0, 0}, {0, 2}, "00 10 20 31 22 12 02"},
      {"without diagonals", false, {}, {0, 0}, {1, 2}, "00 01 02 12"},
      {"a blocked end", true, {{2, 2}}, {1, 1}, {2, 2}, "00"},
      {"a corner is shut without diagonals", false, {{2, 3}, {3, 2}}, {1, 1}, {3, 3}, "00"},
  };
  for (const auto& c : cases) {
    DrellMap map(4, 4, c.diagonal);
    for (const Vector2i cell : c.obstacles) map.SetObstacleData(cell.x, cell.y);
    map.FindPath(3, 0, 0, 3);  // must not affect later searches
    EXPECT_EQ(Walk(map.FindPath(c.start.x, c.start.y, c.end.x, c.end.y)), c.way) << c.what;
  }
}

TEST(Grid, RefusesCellsItDoesNotHave) {
  DrellMap map(2, 2, true);
  EXPECT_THROW(map.FindPath(0, 0, 0, 2), std::out_of_range);
  EXPECT_THROW(map.FindPath(-1, 0, 1, 1), std::out_of_range);
  map.Dispose();
  EXPECT_THROW(map.FindPath(0, 0, 1, 1), std::out_of_range);
}

TEST(Grid, RowsRunAlongXWithTheCellsSecondSize) {
  MapManager map(4, 4, {2, 3}, {10, 0}, {{1}, {3, 2, 7}});
  const std::pair<QNVector2d, Vector2i> cases[] = {
      {{14.5, 5}, {1, 2}}, {{9.5, 3}, {0, 1}}, {{5, 5}, {0, 0}}, {{1e30, 100}, {3, 3}}};
  for (const auto& [position, cell] : cases) EXPECT_EQ(map.GetMapCellIdx(position), cell) << position.x;
  EXPECT_TRUE(map.GetWorldPos(1, 2).Equals({14.5, 5}));
  EXPECT_TRUE(map.GetWorldPos(4, 0).Equals({0, 0}));
  EXPECT_EQ(map.GetMapCell(3, 2)->CellType, Utils::Map::EMapCellType::Block);
  EXPECT_EQ(map.GetMapCell(0, 4), nullptr);
}

TEST(Grid, PlannersWalkTheirRowUntilSomeColumnsAreLeft) {
  EXPECT_EQ(Walk(QuendalMap::RiderPathFinding(0, 6, 3, 2)), "06 05 04 03 32");
  EXPECT_EQ(Walk(QuendalMap::LancerPathFinding(0, 6, 3, 2)), "06 05 04 32");
  EXPECT_EQ(Walk(QuendalMap::BatteringRamPathFinding(0, 2, 3, 6)), "02 03 36");
  EXPECT_EQ(Walk(QuendalMap::ArcherPathFinding(0, 4, 3, 2)), "04 32");
  EXPECT_EQ(Walk(QuendalMap::OrdnancePathFinding(1, 9, 1, 0)), "19 10");
  EXPECT_EQ(Walk(QuendalMap(4, 9).FindPath(0, 8, 3, 2, 1)), "08 32");
}

}  // namespace
}  // namespace BattleSystem
