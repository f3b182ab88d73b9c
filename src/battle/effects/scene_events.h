// The trigger for any event of a unit, the scene or the battle's phases; and the effect that starts a story.
#pragma once

#include "battle/config/passive_effects.h"
#include "battle/effects/listening.h"

namespace BattleSystem {

// Gives its four lists: to the unit that the event is about, to its caster, to that one's target and to its
// holder. Each receiver counts as the caster of what it gets. Conditions among them learn a number of the
// event. For the battle's start there is neither gate nor chance, and it ends a second later.
class SceneEventEffect : public ListeningEffect<SceneEventEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { MaxHitCount = Row().MaxHitCount; }
  void OnEffectStart(BattleRole& target) override;

  void OnEvent(EventArgs args);
  void OnEffectAdd(EventArgs args);  // needs a cast's SkillChooseRoleList, which no rule fills yet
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

  FastIterationDictionary<BattleRole*, std::int64_t> _lastRoleDic;  // the id that counts for each chosen unit
};

class SceneEventListen : public EffectOf<SceneEventListenConfig, PassiveEffect> {
 public:
  void OnEffectStart(BattleRole& target) override;
};

}  // namespace BattleSystem
