#include "battle/effects/scene_events.h"

#include "battle/effects/checks.h"
#include "battle/effects/timing_triggers.h"
#include "battle/sim/story.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

using enum EActionEvent;

void SceneEventEffect::OnEffectStart(BattleRole& target) {
  using Self = SceneEventEffect;
  Base::OnEffectStart(target);
  BattleScene& scene = *target.Scene;
  const EActionEvent condition = Row().ConditionType;
  const auto among = [&](EActionEvent first, EActionEvent last) {
    return condition >= first && condition <= last;
  };
  if (among(BeHurt, SkillBeKill) || among(Kill, BeKilled) || among(BeHurtByStrategy, Duel))
    Listen(target, condition, &Self::OnEvent);
  if (among(SkillChooseTarget, SkillChooseEnemyTeam))
    Listen(target, EAvatarEvent::EffectAdd, &Self::OnEffectAdd);
  if (condition == BattleStart) Listen(scene, EBattleEvent::BattleDelayStart, &Self::OnBattleStart, true);
  if (condition == BattleRoundStart) Listen(scene, EBattleEvent::BattleRoundStart, &Self::OnBattleRoundStart);
  if (condition == BattleRoundFight) Listen(scene, EBattleEvent::BattleFight, &Self::OnBattleRoundFight);
  if (among(CastSkill, CastSkillEnemyTeam))
    Listen(scene, EBattleRoleEvent::RoleSkillCast, &Self::OnSkillCast);
  if (among(RoleDead, EnemyTeamMemberDead)) Listen(scene, EBattleRoleEvent::RoleDead, &Self::OnRoleDead);
}

void SceneEventEffect::OnEvent(EventArgs args) {
  if (const HitEvent event(args, *self); !event.IsPassive()) AddEffect(*event.target, args);
}

void SceneEventEffect::OnEffectAdd(EventArgs args) {
  BattleRole* unit = &Carried<BattleRole>(args, 0);
  Effect* effect = &Carried<Effect>(args, 1);
  if (!effect->ProcessData || !effect->ProcessData->SkillChooseRoleList) return;
  ProcessData = effect->ProcessData;
  if (!_lastRoleDic.ContainsKey(unit)) {
    if (dynamic_cast<DelayEffect*>(effect)) return;
    _lastRoleDic.Add(unit, effect->ID);
  }
  if (_lastRoleDic[unit] == effect->ID) OnUnit(args);
}

void SceneEventEffect::OnBattleStart(EventArgs args) {
  AddEffect(*self, args);
  Battle->Trigger.WaitForTime(1.0, [this] { OnEffectEnd(*self); });
}

void SceneEventEffect::OnUnit(EventArgs args) {
  if (BattleRole& unit = Carried<BattleRole>(args, 0); IsMeant(unit)) AddEffect(unit, args);
}

bool SceneEventEffect::IsMeant(const BattleRole& unit) const {
  switch (Row().ConditionType) {
    case CastSkill:
      return &unit == self;
    case SkillChooseMyTeam:
    case CastSkillMyTeam:
    case TeamMemberDead:
      return unit.Camp == self->Camp;
    case SkillChooseEnemyTeam:
    case CastSkillEnemyTeam:
    case EnemyTeamMemberDead:
      return unit.Camp != self->Camp;
    default:
      return true;
  }
}

void SceneEventEffect::AddEffect(BattleRole& target, EventArgs args) {
  const bool gated = Row().ConditionType != BattleStart;
  if (gated && !(CheckResult(*self) && GetProbabilityResult(target))) return;
  HandOut(Row().WorkingEffects, target, args);
  HandOut(Row().CasterWorkingEffects, *Caster, args);
  if (BattleRole* fought = AggroTargetOf(*Caster)) HandOut(Row().AggroWorkingEffects, *fought, args);
  HandOut(Row().SelfEffects, *self, args);
  if (gated) CheckMaxEnd(*self);
}

void SceneEventEffect::HandOut(const EffectRows& rows, BattleRole& receiver, EventArgs args) {
  for (const BattleEffectConfig* row : rows) {
    Effect* effect = Battle->BattleCreater.CreateEffect(row, LvExtension);
    if (!effect) continue;
    if (auto* condition = dynamic_cast<SceneEventReader*>(effect))
      condition->SceneEventParam = GetSceneEventParam(args, Row().ConditionType);
    effect->Init(&receiver, ProcessData);
    receiver.AddEffects(effect);
  }
}

bool SceneEventEffect::GetProbabilityResult(const BattleRole& target) const {
  return BattleUtils::RollChance(target, TolvekCore::QNMath::Clamp02(Value(Row().Probability)));
}

double SceneEventEffect::GetSceneEventParam(EventArgs args, EActionEvent conditionType) const {
  constexpr EActionEvent kWithDamage[] = {BeHurt,    Hurt,          BeCrit,       BeHit,      AtkBeHit,
                                          AtkBeCrit, BeCritBySkill, BeHitBySkill, SkillBeHit, SkillBeCrit};
  constexpr EActionEvent kWithCount[] = {SkillChooseTarget, SkillChooseMyTeam, SkillChooseEnemyTeam,
                                         CastSkill,         CastSkillMyTeam,   CastSkillEnemyTeam};
  if (std::ranges::count(kWithDamage, conditionType)) return double(HitEvent(args, *self).damage);
  const Roles* chosen = ProcessData ? ProcessData->SkillChooseRoleList : nullptr;
  if (!chosen || !std::ranges::count(kWithCount, conditionType)) return 0;
  return double(std::ranges::count_if(*chosen, [&](const BattleRole* unit) {
    return conditionType != (unit->Camp == self->Camp ? SkillChooseEnemyTeam : SkillChooseMyTeam);
  }));
}

void SceneEventListen::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  if (Row().EventType == EBattleEvent::StartStoryBattle || Row().EventType == EBattleEvent::VictoryBattle)
    Battle->StoryManager->OnStoryBattleStart(Row().Args);
  OnEffectEnd(target);
}

DESCRIBE(SceneEventEffect, PassiveEffect) {}
DESCRIBE(SceneEventListen, PassiveEffect) {}

BATTLE_EFFECT(SceneEventEffect, SceneEventEffectConfig);
BATTLE_EFFECT(SceneEventListen, SceneEventListenConfig);

}  // namespace BattleSystem
