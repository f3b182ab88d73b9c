/*
 * Converts rows of numbers into three position arrays of equal length, so that one index means the
 * same slot in each.
 */
#include "battleview/scene/objects/phalanx_info.h"

#include "base/methods.h"

using namespace platform;

namespace BattleNew::Views::Components {

static Array<Vec3> Positions(const PhalanxInfo::Points& points, int count) {
  Array<Vec3> positions;
  positions.Resize(count);
  // Reads just `count` rows: with 5 idle rows and 8 run rows, RunPositions holds 5 and the last 3
  // are ignored.
  for (int i = 0; i < count; ++i) positions[i] = {points[i][0], points[i][1], points[i][2]};
  return positions;
}

// troopsTurn has no say in Count, and its length may differ.
PhalanxInfo::PhalanxInfo(Points troopsphalanx, Points runTroops, Points troopbattlepoints,
                         Array<std::int32_t> troopsTurn)
    : IdlePositions(Positions(troopsphalanx, troopsphalanx.size())),
      RunPositions(Positions(runTroops, troopsphalanx.size())),
      FightPositions(Positions(troopbattlepoints, troopsphalanx.size())),
      TurnArray(std::move(troopsTurn)),
      Count(troopsphalanx.size()) {}

DESCRIBE(PhalanxInfo, SharedObject) {
  using Points = PhalanxInfo::Points;
  LOCALS(IdlePositions, RunPositions, FightPositions, TurnArray, Count);
  CONSTRUCTORS((Points, Points, Points, Array<std::int32_t>));
}

}  // namespace BattleNew::Views::Components
