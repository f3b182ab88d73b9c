// What every effect that a unit can carry has in common. The kinds lie in the headers beside: damage_effects,
// status_effects, control_effects, passive_effects, check_effects, life_effects.
#pragma once

#include "battle/config/rows.h"

namespace BattleSystem {

// Base of all effects; links to them use this class.
struct BattleEffectConfig : Config, TolvekCore::IConfigRef {
  Text describe;
  IVaryingNumber Duration = ConstantVarNumber(1), Interval;
  std::int32_t StartEffect = 0, ContinueEffect = 0, EndEffect = 0;
  bool IsCover = true;
  EBuffViewType EffectViewType{};
  Array<ERoleStatus> EffectStatus = kEmpty;
  Array<EEffectType> EffectTypes = kEmpty;

  IVaryingNumber Uselevel = ConstantVarNumber::ZERO;  // level of the skills that it makes; not stored

  const std::vector<const Config*>& ConfigRef() const override { return kNoRows; }
  virtual std::string_view GetEffectType() const { return ClassMadeOf(*this); }

 protected:
  BattleEffectConfig() = default;
};

}  // namespace BattleSystem
