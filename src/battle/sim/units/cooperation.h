// A cooperation skill belongs to a side. Its caster is a unit that nobody sees or finds: it has the mean
// numbers of the chiefs who take part, and carries the skill's effects for the whole battle. Without such
// chiefs it has no hit points, and like all the dead takes no effects.
#pragma once

#include "battle/config/skills.h"
#include "battle/sim/units/role.h"

namespace BattleSystem {

// Raised on the scene, with the caster.
enum class ECooperationSkillEvent : std::int32_t { Charge, SkillCast };

class BattleCooperationSkillCaster : public BattleRole {
 public:
  const CooperationSkillConfig* const Config;

  // Of the defenders, only the wave `battleIndex` takes part.
  BattleCooperationSkillCaster(ZRBattle& battle, const CooperationSkillConfig& config, std::int32_t level,
                               std::int32_t camp, std::int32_t battleIndex);
  void DoInit() override;  // casts at once
  void SetPassiveSkills() override;
  void Update() override { EffectManager.Update(); }  // the battle calls it: it is not in the scene
  BattleRoleData* CreateDummyRoleData();

 private:
  const std::int32_t level, battleIndex;
};

}  // namespace BattleSystem
