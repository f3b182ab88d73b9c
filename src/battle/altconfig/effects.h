// What every effect has in common, and what is seen of it. The kinds lie in the headers beside:
// damage_effects, life_effects, status_effects, check_effects, passive_effects, control_effects.
#pragma once

#include "battle/altconfig/rows.h"

namespace BattleSystemConfig {

// Something seen on the battlefield: fixed to a unit, at a place, or flying.
struct EffectViewConfig : Config {
  Text EffectPath;
  ESpecialEffectType SpecialEffectType{};
  Text ParentPath;
  Array<float> LocalPosOffset;
  ESpecialEffectFlyType FlyType{};
  float SourceFlyHeight = 0, DestFlyHeight = 0;
  std::int64_t EffectAudio = 0;
  float EffectDuration = 0, Speed = 1;
};

// Base of all effects that a unit can carry; links to them use this class.
struct BattleEffectConfig : Config, RowWords {
  Text describe;
  double Duration = 0;
  Array<IVaryingNumber> GrowthDuration;
  double Interval = 0;
  const EffectViewConfig *StartEffect = nullptr, *TriggerEffect = nullptr, *ContinueEffect = nullptr,
                         *EndEffect = nullptr;
  bool IsCover = false;
  Array<ERoleStatus> EffectStatus = kEmpty;
  Array<EEffectType> EffectTypes = kEmpty;
  Text Icon;
  std::int32_t MaxLayers = 0, InitialLayers = 0, OverlyingLayers = 0, BuffMarkId = 0;
  Array<Array<std::int32_t>> CoverEventCheckerParams = kEmpty;
  Text MyImagePathIcon;
  Array<float> MyImageOffest;
  Text EnemyImagePathIcon;
  Array<float> EnemyImageOffset;
  Text MyFloatingEffectPath;
  Array<float> MyFloatingEffectOffest;
  Text EnemyFloatingEffectPath;
  Array<float> EnemyFloatingEffectOffest;
  Array<std::int64_t> startTextId, triggerTextId, endTextId;
  bool IsLayersDetonate = false;
  std::int32_t DetonateLayer = 0;
  bool IsDetonateClear = false;
  EffectRows DetonateConfigs;
  Array<EArmsType> IgnoreArmsType;
  EffectRows AfterEffectStartConfigs, AfterOverLayerConfigs, AfterEffectEndConfigs;
  Array<EEffectType> ControlTypeTimeStop;

 protected:
  BattleEffectConfig() = default;
};

}  // namespace BattleSystemConfig
