#include "battle/config/status_effects.h"

namespace BattleSystem {

DESCRIBE(BuffEffectConfig, BattleEffectConfig) {
  COLUMNS((Properties, "properties that change"), (PropertyValues, "by how much"),
          (IsMults, "whether that is a share of the property"),
          (CasterProperties, "properties of the caster that add to the change"),
          (CasterPropertyValues, "factor of each"), (IsStackable, "whether the same buff again adds a layer"),
          (MaxLayers, "most layers; 0: no limit"), (Probability, "chance, 0 to 1"),
          (isPassive, "whether it is a passive"), (isShowFloating, "whether a text floats up"));
}
DESCRIBE(FixSpeedBuffConfig, BattleEffectConfig) {
  COLUMNS((attackType, "speed of attacks, of skills, or both"), (attackSpeed, "added by each layer"),
          (IsStackable, "whether the same buff again adds a layer"), (MaxLayers, "most layers; 0: no limit"),
          (IsGain, "whether it is shown as a gain"), (EProperty, "what it is shown as"));
}
DESCRIBE(SkillPropertyChangeEffectConfig, BattleEffectConfig) {
  COLUMNS((TargetSkillId, "skill that changes; so far none does"),
          (SkillProperties, "its columns, with ^ between them"), (ChangeValues, "a value for each"),
          (SkillType, "behaviour that has the skill"), (Operators, "how each value counts"),
          (ValueType, "whether values grow with a level, and whose"), (isPassive, "whether it is a passive"));
}
DESCRIBE(EffectPropertyChangeEffectConfig, BattleEffectConfig) {
  LOCALS(TargetEffectId, EffectProperties, ChangeValues, SkillType, Operators, ValueType, isPassive);
}
DESCRIBE(InmunityEffectConfig, BattleEffectConfig) {
  COLUMNS((isPassive, "whether it is a passive"), (InmunityStatus, "statuses whose effects are refused"),
          (InmunityTypes, "marks of effects that are refused"));
}
DESCRIBE(DispelEffectConfig, BattleEffectConfig) {
  COLUMNS((DispelEffectStatus, "statuses whose effects end"),
          (DispelEffectTypes, "marks of effects that end"),
          (DispelEffectSid, "the one effect that ends instead; 0: all of those"),
          (IsShowFloating, "whether a text floats up"));
}
DESCRIBE(ExtandEffectConfig, BattleEffectConfig) {
  COLUMNS((TargetStatus, "statuses whose effects last longer"), (OverTime, "by so many seconds"));
}
DESCRIBE(ExtandTypeEffectConfig, BattleEffectConfig) {
  COLUMNS((TargetTypes, "marks of effects that last longer"),
          (IsForSelf, "effects that the unit gets, or those that it gives"), (OverTime, "by so many seconds"),
          (IsMults, "or by this share of their time"));
}
DESCRIBE(StacksEffectConfig, BattleEffectConfig) {
  COLUMNS((StackEndTime, "seconds that a stack lasts"),
          (IsDecrement, "whether one stack goes then, or all of them"), (StartEffects, "unused"),
          (EndEffects, "effects when the stacks are complete"),
          (ContinueEffects, "the effect for one stack, for two, and so on"), (MaxStacks, "most stacks"));
}
DESCRIBE(PetrifyEffectConfig, BattleEffectConfig) { COLUMNS((TotalTime, "unused: Duration counts")); }
DESCRIBE(BanPassiveEffectConfig, BattleEffectConfig) {
  COLUMNS((SID, "passive effect that rests; 0: all of them"));
}
DESCRIBE(RoleDisappearEffectConfig, BattleEffectConfig) {
  COLUMNS((IsHideTroops, "whether its troops vanish, too"));
}
DESCRIBE(TroopEffectConfig, BattleEffectConfig) {
  COLUMNS((TroopEffect, "unused: no battle makes this effect"));
}
DESCRIBE(InvincibleEffectConfig, BattleEffectConfig) {}
DESCRIBE(StiffEffectConfig, BattleEffectConfig) {}
DESCRIBE(TauntEffectConfig, BattleEffectConfig) {}
DESCRIBE(LockTargetEffectConfig, BattleEffectConfig) {}

}  // namespace BattleSystem
