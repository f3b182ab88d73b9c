#include "battle/config/control_effects.h"

namespace BattleSystem {

DESCRIBE(ChargeEffectConfig, BattleEffectConfig) {
  COLUMNS((HitType, "whom it can hit on the way"), (SpeedFactor, "factor of the speed"),
          (EndChargeDistance, "how near it must come"), (BeHitEffects, "effects on who is hit"),
          (ChargeEndEffects, "effects on the caster, at the end"),
          (BeChargeEndEffects, "effects on the target, at the end"));
}
DESCRIBE(BlinkEffectConfig, BattleEffectConfig) {
  COLUMNS((BlinkEndEffects, "effects on the caster, once there"),
          (BlinkEndTargetEffects, "effects on the target then"));
}
DESCRIBE(DragingEffectConfig, BattleEffectConfig) {
  COLUMNS((AffectType, "Hero or All; with Troop nobody is pulled"), (AffectRadius, "unused"),
          (HorizontalSpeed, "speed"), (HorizontalTime, "seconds; the effect lasts as long"),
          (TargetsSelection, "who is pulled"));
}
DESCRIBE(FloatingEffectConfig, BattleEffectConfig) {
  COLUMNS((AffectType, "Hero or All; with Troop nobody is pushed back"), (AffectRadius, "how far it reaches"),
          (VerticalHight, "how high; the effect lasts as long as the fall"),
          (HorizontalSpeed, "speed backwards"), (HorizontalTime, "seconds, when it throws nobody up"));
}
DESCRIBE(AOECastEffectConfig, BattleEffectConfig) {
  COLUMNS((PosType, "middle of the area"), (EffectOffset, "offset of the view effect"));
}
DESCRIBE(SkillCastEffectConfig, BattleEffectConfig) {
  COLUMNS((CasterSkills, "skills that the unit casts at once"),
          (CasterBehaviorConfig, "what it does when it is free"), (IsAttack, "whether that is an attack"),
          (IsInterrupted, "whether that can be interrupted"));
}
DESCRIBE(SwitchSkillEffectConfig, BattleEffectConfig) {
  COLUMNS((SwitchBehavior, "what the unit does"), (BehaviorType, "in place of this"),
          (MaxHitCount, "so many times; 0: while the effect lasts"));
}
DESCRIBE(DelayUseSkillEffectConfig, BattleEffectConfig) {
  COLUMNS((CasterSkills, "skills that the unit casts at the end"));
}
DESCRIBE(BattleBehaviorChangeEffectConfig, BattleEffectConfig) {
  COLUMNS((TargetSID, "behaviour that looks different"), (ChangeEffect, "its first view effect meanwhile"),
          (NativeEffect, "and afterwards"));
}
DESCRIBE(BulletEffectChangeConfig, BattleEffectConfig) {
  COLUMNS((TargetSID, "bullet that looks different"), (ChangeEffectTypes, "which of its view effects"),
          (ChangeEffect, "the new one"));
}
DESCRIBE(CasterEffectConfig, BattleEffectConfig) { COLUMNS((CasterEffects, "effects on the caster")); }

}  // namespace BattleSystem
