/*
 * Makes an unseen unit that lends its numbers to the effects of a cooperation skill. DoInit
 * averages the numbers of the participating chiefs into a new data object, hangs the skill's
 * effects on the unit, announces the cast and runs one update. The chiefs must therefore be in the
 * battle with their data built before DoInit is called, and later changes to them don't reach the
 * caster.
 */
#include "battle/sim/units/cooperation.h"

#include <algorithm>

#include "base/methods.h"
#include "battle/config/effects.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

BattleCooperationSkillCaster::BattleCooperationSkillCaster(ZRBattle& battle,
                                                           const CooperationSkillConfig& config,
                                                           std::int32_t level, std::int32_t camp,
                                                           std::int32_t battleIndex)
    : BattleRole(battle), Config(&config), level(level), battleIndex(battleIndex) {
  Camp = camp;
}

void BattleCooperationSkillCaster::DoInit() {
  Init(RoleBehaviors[EBehaviorType::Idle], CreateDummyRoleData());
  Name = "羁绊技马甲" + std::to_string(Config->id);
  SetPassiveSkills();
  // Added effects wait for the unit's next update, so this one starts them at once.
  Update();
}

BattleRoleData* BattleCooperationSkillCaster::CreateDummyRoleData() {
  auto* data = Battle->New<BattleRoleData>();
  data->PosType = ERolePosType::None;
  const Scratch participants = Battle->Borrow();
  for (BattleChief* chief :
       Camp == BattleDefine::MY_CAMP ? Battle->ChiefAttackers : Battle->ChiefDefensers.at(battleIndex)) {
    // Matches by Sid alone: two chiefs with the same Sid both count, and a chief's death is not
    // looked at.
    if (std::ranges::count(Config->Participants, chief->Data->Sid)) participants->push_back(chief);
  }
  // Also keeps mean from dividing by zero.
  if (participants->empty()) return data;

  // Takes a function that picks one number from a chief's data, so it serves both the RealMaxHp
  // field and the properties: 100 and 300 give 200.
  const auto mean = [&](auto number) {
    double sum = 0;
    for (const BattleRole* chief : *participants) sum += number(*chief->Data);
    return sum / double(participants->size());
  };
  data->RealMaxHp = mean([](const BattleRoleData& chief) { return chief.RealMaxHp; });
  using enum ERoleProperty;
  // clang-format off
  for (const ERoleProperty property : {
           // Rage, level, aggro and move speed are not averaged and keep the values of a new
           // BattleRoleData.
           Hp, MaxHp, OriginMaxHp, OriginRealMaxHp, Attack, Defense, Hit, Dodge, Crit, Tenacity, F_Attack,
           F_Defense, T_Attack, T_Defense, E_Attack, E_Defense, TX_Attack, TX_Defense, I_Attack, I_Defense, DR,
           MS, RA, RHP, SB, LD, II, DD, S_AT, A_RA, S_RA, CU, ED}) {
    // clang-format on
    data->SetInitValue(property, mean([property](const BattleRoleData& chief) { return chief[property]; }));
  }
  return data;
}

void BattleCooperationSkillCaster::SetPassiveSkills() {
  PassiveSkills.clear();
  for (const std::int64_t id : Config->Effects) {
    const auto* row = Battle->ConfigManagerImpl->GetConfigFromDic<BattleEffectConfig>(id);
    if (row) PassiveSkills.push_back(row);
    SpawnEffect(row, {level, Data->Stage, kEmpty}, *this);
  }
  // Comes after the loop, so listeners find the effects already handed over. Both calls are made
  // even when the skill has no effects or none of their rows exist.
  Scene->Raise(ECooperationSkillEvent::SkillCast, this);
  Battle->BattleLogicEventManager.CooperationSkillCast(UUID, std::int32_t(Config->id), Camp);
}

DESCRIBE_ENUM(ECooperationSkillEvent, Charge, SkillCast)
DESCRIBE(BattleCooperationSkillCaster, BattleRole) { READ_ONLY_LOCALS(Config); }

}  // namespace BattleSystem
