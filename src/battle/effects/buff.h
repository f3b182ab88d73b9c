// Raises or lowers a unit's numbers, and remembers exactly what it gave: its end and a ban take that back,
// and the next buff of its id takes it over as a layer. On its unit it raises:
//   RoleCalm, RoleInjured, RoleBlind        unit, buff; when it works and carries that status
//   RoleBuffed, RoleDRChange, RoleMSChange  buff, unit, origin caster; even when its chance failed
//   RoleBuffEnd                             buff, unit
#pragma once

#include "battle/config/status_effects.h"
#include "battle/effects/effect.h"

namespace BattleSystem {

class BuffEffect : public EffectOf<BuffEffectConfig, SpecialEffect> {
 public:
  double Probability = 1;
  std::int32_t currentLayers = 0;  // counted before this one
  bool isEffectWork = false;  // its chance came
  bool isThorns = false;  // a reflected copy, never reflected again
  bool isShowFloating = false;
  BattleRole* originCasterRole = nullptr;

  // Lists of different lengths throw.
  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  bool OnEffectCover(Effect& incomingEffect) override;
  void BanEffect() override;
  void RecoverEffect() override;  // doesn't ask whether it was banned: after overlapping bans it counts twice

  bool GetProbabilityResult(const BattleRole& target) const;  // draws whatever the chance is
  void AddFixedValue(BattleRole& target, ERoleProperty property, double value);
  void AddFactorValue(BattleRole& target, ERoleProperty property, double value);
  void AddDynamicValue(BattleRole& target, ERoleProperty property, double value);
  void CheckPropChange(ERoleProperty roleProperty, BattleRole* target);  // tells those who follow it
  void RecoverBuff(BattleRole& target, bool isRecover);  // takes all back but Hp and Rage; or gives it again

 private:
  struct Amount {
    ERoleProperty property;
    double sum;
  };
  using Amounts = List<Amount>;  // in the order of their first coming
  static void Remember(Amounts& amounts, ERoleProperty property, double value);
  void AnnounceStatuses(BattleRole& target);
  void Apply(BattleRole& target, int entry);

  Amounts recoverFactorPropDic, recoverFixedPropDic, recoverDynamicPropDic;
  BattleRole* self = nullptr;
};

}  // namespace BattleSystem
