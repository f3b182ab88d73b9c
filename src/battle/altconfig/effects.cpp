/*
 * Describes the columns of the two rows that other effects build on: EffectViewConfig says how
 * something is shown, and BattleEffectConfig holds what effects have in common. An effect refers
 * to view rows for its start, trigger, duration and end, and to further effects that it gives at
 * certain moments. The derived effects name BattleEffectConfig as their base, so a change to its
 * columns touches them as well.
 */
#include "battle/altconfig/effects.h"

namespace BattleSystemConfig {

DESCRIBE(EffectViewConfig, Config) {
  // SpecialEffectType decides which columns count: those marked ParentAndLocalPos or Fly matter
  // for that placing. Endless showing is written as 999 here, but as 0 in Duration below.
  COLUMNS((EffectPath, "view effect", Exported("string")),
          (SpecialEffectType, "how it is placed", Exported("int")),
          (ParentPath, "ParentAndLocalPos: part of the unit that it hangs on", Exported("string")),
          (LocalPosOffset, "ParentAndLocalPos: offset from there", Exported("float[]")),
          (FlyType, "Fly: its path", Exported("int")),
          (SourceFlyHeight, "Fly: height above the start", Exported("float")),
          (DestFlyHeight, "Fly: height above the end", Exported("float")),
          (EffectAudio, "sound", Exported("long")),
          (EffectDuration, "seconds it is shown; 999: until somebody takes it away", Exported("float")),
          (Speed, "speed", Exported("float")));
}
DESCRIBE(BattleEffectConfig, Config) {
  // Layers work together: with InitialLayers 1, OverlyingLayers 2 and MaxLayers 4, giving the
  // effect three times leads to 1, 3 and then 4 layers. DetonateLayer counts just when
  // IsLayersDetonate is set. Each "its offset" belongs to the column before it, so move such pairs
  // together.
  COLUMNS(
      (describe, "note for designers", Exported("string")), (Duration, "seconds it lasts; 0: without end"),
      (GrowthDuration, "the same, growing with the level"),
      (Interval, "seconds between its triggers; 0: every update"),
      (StartEffect, "shown when it starts", Exported("long"), Asset),
      (TriggerEffect, "shown when it triggers", Exported("long"), Asset),
      (ContinueEffect, "shown while it lasts", Exported("long"), Asset),
      (EndEffect, "shown when it ends", Exported("long"), Asset),
      (IsCover, "whether it replaces the same effect on the unit"),
      (EffectStatus, "statuses it gives the unit"), (EffectTypes, "marks by which other effects find it"),
      (Icon, "icon", Exported("string")), (MaxLayers, "most layers"), (InitialLayers, "layers at first"),
      (OverlyingLayers, "layers added when it is given again"),
      (BuffMarkId, "effects with the same mark replace each other"),
      (CoverEventCheckerParams, "what replacing it depends on"),
      (MyImagePathIcon, "image that floats up on the own side", Exported("string")),
      (MyImageOffest, "its offset"),
      (EnemyImagePathIcon, "image that floats up on the enemy's side", Exported("string")),
      (EnemyImageOffset, "its offset"), (MyFloatingEffectPath, "view effect that floats up on the own side"),
      (MyFloatingEffectOffest, "its offset"),
      (EnemyFloatingEffectPath, "view effect that floats up on the enemy's side"),
      (EnemyFloatingEffectOffest, "its offset"), (startTextId, "texts of the report when it starts"),
      (triggerTextId, "texts of the report when it works"), (endTextId, "texts of the report when it ends"),
      (IsLayersDetonate, "whether a number of layers sets it off"), (DetonateLayer, "that number"),
      (IsDetonateClear, "whether it is gone once set off"),
      (DetonateConfigs, "effects given when it is set off"), (IgnoreArmsType, "troops that it spares"),
      (AfterEffectStartConfigs, "effects given after it starts"),
      (AfterOverLayerConfigs, "effects given after it gains layers"),
      (AfterEffectEndConfigs, "effects given after it ends"),
      (ControlTypeTimeStop, "while the unit has effects with these marks, this one stands still"));
}

}  // namespace BattleSystemConfig
