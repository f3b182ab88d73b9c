// The trigger for any event of a unit, the scene or the battle's phases; and the effect that starts a story.
#pragma once

#include "battle/config/passive_effects.h"
#include "battle/effects/listening.h"

namespace BattleSystem {

// Gives four lists of effects: to the unit that the event is about, to the caster, to the unit that the
// caster fights and to the holder. Each receiver counts as the caster of what it gets. Conditions among them
// get the number that the event carries. At the battle's start it fires without limit or chance, and ends a
// second later.
class SceneEventEffect : public ListeningEffect<SceneEventEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { MaxHitCount = Row().MaxHitCount; }
  void OnEffectStart(BattleRole& target) override;

  void OnEvent(EventArgs args);
  void OnEffectAdd(EventArgs args);  // does nothing yet: no rule fills SkillChooseRoleList
  void OnBattleStart(EventArgs args);
  void OnBattleRoundStart(EventArgs args) { AddEffect(*self, args); }
  void OnBattleRoundFight(EventArgs args) { AddEffect(*self, args); }
  void OnSkillCast(EventArgs args) { OnUnit(args); }
  void OnRoleDead(EventArgs args) { OnUnit(args); }

  void AddEffect(BattleRole& target, EventArgs args);
  bool GetProbabilityResult(const BattleRole& target) const;
  double GetSceneEventParam(EventArgs args, EActionEvent conditionType) const;  // a damage, a count or 0

 private:
  void OnUnit(EventArgs args);
  bool IsMeant(const BattleRole& unit) const;
  void HandOut(const EffectRows& rows, BattleRole& receiver, EventArgs args);

  FastIterationDictionary<BattleRole*, std::int64_t> _lastRoleDic;  // by unit: the effect id that fires this
};

class SceneEventListen : public EffectOf<SceneEventListenConfig, PassiveEffect> {
 public:
  void OnEffectStart(BattleRole& target) override;
};

}  // namespace BattleSystem
