// A formation of troops: where each soldier stands, runs and fights. Scripts make it from rows.
#pragma once

#include "base/type.h"
#include "base/vector.h"

namespace BattleNew::Views::Components {

class PhalanxInfo : public platform::SharedObject {
 public:
  using Points = platform::Array<platform::Array<float>>;  // x, y and z of each slot

  platform::Array<platform::Vec3> IdlePositions, RunPositions, FightPositions;
  platform::Array<std::int32_t> TurnArray;  // shared with the caller
  std::int32_t Count;

  // `troopsphalanx` sets Count. Shorter lists, and points of fewer than three numbers, throw.
  PhalanxInfo(Points troopsphalanx, Points runTroops, Points troopbattlepoints,
              platform::Array<std::int32_t> troopsTurn);
};

}  // namespace BattleNew::Views::Components
