// A formation of troops: where each soldier stands, runs and fights. Scripts make it from rows.
#pragma once

#include "base/type.h"
#include "base/vector.h"

namespace BattleNew::Views::Components {

class PhalanxInfo : public platform::SharedObject {
 public:
  using Points = platform::Array<platform::Array<float>>;  // x, y and z of each slot

  platform::Array<platform::Vec3> IdlePositions, RunPositions, FightPositions;
  platform::Array<std::int32_t> TurnArray;  // the caller's own
  std::int32_t Count;

  // The first list says how many slots there are. Too few points or numbers throw.
  PhalanxInfo(Points troopsphalanx, Points runTroops, Points troopbattlepoints,
              platform::Array<std::int32_t> troopsTurn);
};

}  // namespace BattleNew::Views::Components
