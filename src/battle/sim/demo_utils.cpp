#include "battle/sim/demo_utils.h"

#include "base/methods.h"
#include "battle/config/effects.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/role.h"
#include "config/registry.h"

namespace BattleSystem {

std::int32_t DemoUtils::GetTrooColumn(std::int32_t index, std::int32_t camp) {
  if (index < 0 || index > 11) return 0;
  return camp == BattleDefine::MY_CAMP ? index % 4 : 3 - index % 4;
}

bool DemoUtils::CheckSkillType(std::int64_t id) {
  using TolvekCore::ConfigManager2;
  return !ConfigManager2::Contains<BattleBehaviorConfig>(id) &&
         ConfigManager2::Contains<BattleEffectConfig>(id);
}

std::int32_t DemoUtils::GetStrategyBattleBehaviorId(std::int32_t behaviorId,
                                                    platform::Out<std::int32_t> level) {
  level = behaviorId % 20 == 0 ? 20 : behaviorId % 20;
  return behaviorId - level.value + 1;
}

bool DemoUtils::CheckIsAttack(const BattleRole*, const Behavior* behavior) {
  return behavior && behavior->Is<AttackBehavior>();
}
bool DemoUtils::CheckIsSuperSkill(const BattleRole*, const Behavior* behavior) {
  return behavior && behavior->Is<HeroSkillBehavior>();
}
bool DemoUtils::CheckIsOrdnanceSkill(const BattleRole*, const Behavior* behavior) {
  return behavior && behavior->Is<PetSkillBehavior>();
}
bool DemoUtils::CheckIsAnySkill(const BattleRole*, const Behavior* behavior) {
  return behavior && behavior->Is<SkillBehavior>();
}

DESCRIBE(DemoUtils) {
  STATICS(BanEnemySkill, ignoreIndex, mIsPetCDSkill, isNotCreateTroop, mIsShowAttackPop, mIsShowPassivePop,
          mIsCameraZoomIn);
  METHODS(GetTrooColumn, GetTrooRow, CheckSkillType, GetStrategyBattleBehaviorId, CheckIsAttack,
          CheckIsSuperSkill, CheckIsOrdnanceSkill, CheckIsAnySkill, CheckIsChief, CheckIsTroop,
          CheckIsOrdnance, CheckIsChiefOrdnance);
}

}  // namespace BattleSystem
