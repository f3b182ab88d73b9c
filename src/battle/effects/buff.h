// The effect that raises or lowers a unit's properties. Its end and a ban take back exactly what it gave; a
// stackable buff hands that on to the next of its id. On its unit it raises:
//   RoleCalm, RoleInjured, RoleBlind        unit, buff; when its chance came and it carries that status
//   RoleBuffed, RoleDRChange, RoleMSChange  buff, unit, origin caster; even when its chance failed
//   RoleBuffEnd                             buff, unit
#pragma once

#include "battle/config/status_effects.h"
#include "battle/effects/effect.h"

namespace BattleSystem {

class BuffEffect : public EffectOf<BuffEffectConfig, SpecialEffect> {
 public:
  double Probability = 1;
  std::int32_t currentLayers = 0;  // layers before this one
  bool isEffectWork = false;  // whether its chance came
  bool isThorns = false;  // a reflected copy, never reflected again
  bool isShowFloating = false;
  BattleRole* originCasterRole = nullptr;

  // Throws if the row's lists differ in length.
  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  bool OnEffectCover(Effect& incomingEffect) override;
  void BanEffect() override;
  void RecoverEffect() override;  // also when it isn't banned: after overlapping bans its change counts twice

  bool GetProbabilityResult(const BattleRole& target) const;  // draws a random number even for 0 or 1
  void AddFixedValue(BattleRole& target, ERoleProperty property, double value);
  void AddFactorValue(BattleRole& target, ERoleProperty property, double value);
  void AddDynamicValue(BattleRole& target, ERoleProperty property, double value);
  void CheckPropChange(ERoleProperty roleProperty, BattleRole* target);  // notifies what depends on it
  // Undoes its changes but for Hp and Rage; `isRecover` false: redoes them.
  void RecoverBuff(BattleRole& target, bool isRecover);

 private:
  struct Amount {
    ERoleProperty property;
    double sum;
  };
  using Amounts = List<Amount>;  // in the order of their first change
  static void Remember(Amounts& amounts, ERoleProperty property, double value);
  void AnnounceStatuses(BattleRole& target);
  void Apply(BattleRole& target, int entry);

  Amounts recoverFactorPropDic, recoverFixedPropDic, recoverDynamicPropDic;
  BattleRole* self = nullptr;
};

}  // namespace BattleSystem
