#include "battle/config/skills.h"

#include "base/methods.h"

namespace BattleSystem {

DESCRIBE(BattleSkillConfig, Config) {
  INTERFACES(TolvekCore::IConfigRef);
  PROPERTY(ConfigRef, ConfigRef);
}

DESCRIBE(EffectSkillConfig, BattleSkillConfig) {
  COLUMNS((describe, "note for designers"), (MaxHitCount, "most targets; 0: none, or no limit for revivals"),
          (AttackRange, "how far it reaches; 0: no limit, but for circles"),
          (EffectProbability, "only for conditions that count its targets: chance of each, 0 to 1"),
          (EffectInterval, "unused"), (HitObjectMask, "what it can hit"), (RelationType, "whom it looks for"),
          (AreaType, "rows of the formation; None: all"), (TargetPosLimit, "lines it can hit"),
          (Effects, "effects on each target"), (Bullets, "bullets at each target"));
}
DESCRIBE(AggroSkillConfig, EffectSkillConfig) {}
DESCRIBE(TargetLockSkillConfig, EffectSkillConfig) {}
DESCRIBE(CircleSkillConfig, EffectSkillConfig) {
  COLUMNS((AttackInnerRange, "radius inside which nobody is hit"), (AoeEffectId, "view effect of the area"),
          (EffectDelayTime, "seconds before that"));
}
DESCRIBE(RaySkillConfig, EffectSkillConfig) {
  COLUMNS((Width, "width"), (Offset, "where it starts: aside, unused, ahead"));
}
DESCRIBE(SectorSkillConfig, EffectSkillConfig) { COLUMNS((Angle, "opening, in degrees")); }
DESCRIBE(ConditionFilterSkillConfig, EffectSkillConfig) {
  COLUMNS((SortStyle, "what decides who goes first"), (SortOrder, "most or least first"),
          (CheckArmyType, "troops it can hit; none given: all"),
          (CheckEffectStatus, "statuses that a target has, all of them"),
          (CheckEffectTypes, "marks of effects that a target has, one of them"),
          (SelectedSid, "the only units it can hit, of whatever army"),
          (ExArmyType, "kind of army it can hit; None: all"));
}
DESCRIBE(SplitSkillConfig, EffectSkillConfig) {
  COLUMNS((SortStyle, "what decides who goes first"), (SortOrder, "most or least first"),
          (ExMaxHitCount, "most of the others"), (ExAttackRange, "how far the others may be"),
          (ExRelationType, "who the others are"), (ExTargetPosLimit, "lines of the others"),
          (ExEffects, "effects on the others"), (ExBullets, "bullets at the others"));
}
DESCRIBE(SummonSkillConfig, EffectSkillConfig) {
  COLUMNS((SortStyle, "unused"), (SortOrder, "unused"),
          (Properties, "properties that the summoned are given"), (PropertyValues, "their values"),
          (MaxCountAtTheSameTime, "most alive at once"),
          (SummonIndex, "who comes: places among the unit's summons; no battle calls them yet"),
          (RandomIndex, "the chance of each, added up"));
}
DESCRIBE(ResurrectSkillConfig, EffectSkillConfig) {
  COLUMNS((SortStyle, "what decides who goes first"), (SortOrder, "most or least first"),
          (CheckArmyType, "troops that can come back; none given: all"),
          (Properties, "Hp; nothing else changes"),
          (PropertyValues, "share of their full hit points that they come back with"),
          (SelectedSid, "the only units that can come back"),
          (MaxCountAtTheSameTime, "most revived ones at once"));
}

DESCRIBE(BulletSkillConfig, BattleSkillConfig) { LOCALS(describe, Bullets); }
DESCRIBE(BombSkillConfig, BulletSkillConfig) {
  LOCALS(Effects, MaxHitCount, AttackRange, HitObjectMask, RelationType, TargetPosLimit, SortStyle,
         SortOrder);
}

DESCRIBE(CooperationSkillConfig, Config) {
  COLUMNS((describe, "note for designers"), (Participants, "units that take part"),
          (Effects, "ids of its effects"), (Duration, "seconds it is shown"), (EffectPic, "picture"),
          (EffectNamePic, "picture of its name"), (ViewConfigID, "how it is shown"));
}
DESCRIBE(PassiveSkillConfig, Config) {
  COLUMNS((Effects, "its effects"), (RoleSid, "units that have it"));
  LOCALS(describe);
}

}  // namespace BattleSystem
