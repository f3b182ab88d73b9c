#include "battle/altconfig/traits.h"

namespace BattleSystemConfig {

DESCRIBE(ArmySkillConfig, Config) {
  COLUMNS((describe, "note for designers", Exported("string")), (type, "kind of skill", Exported("int")),
          (effects, "effects", Exported("long[]")), (behaviors, "actions", Exported("long[]")));
}
DESCRIBE(TalentSystemConfig, Config) {
  COLUMNS((describe, "note for designers", Exported("string")),
          (type, "kind of skill; 7: talent", Exported("int")), (Effects, "effects", Exported("long[]")),
          (TeamOnly, "whether only one in a team counts"));
}
DESCRIBE(UpStarSystemConfig, Config) {
  COLUMNS((describe, "note for designers", Exported("string")),
          (type, "kind of skill; 7: talent", Exported("int")), (Effects, "effects", Exported("long[]")),
          (TeamOnly, "whether only one in a team counts"));
}
DESCRIBE(TreasureConfig, Config) {
  COLUMNS((Name, "name", Exported("string")), (type, "kind of skill; 4: treasure", Exported("int")),
          (Effects, "effects", Exported("long[]")),
          (ExclusiveRoleSid, "the only hero it serves", Exported("int")),
          (BattleBehaviorIds, "actions for that hero", Exported("long[]")),
          (triggerType, "1: opening skill, 2: passive, 3: active"), (ArmyLimits, "troops that can use it"));
}
DESCRIBE(MountSkillConfig, Config) {
  COLUMNS((Name, "name", Exported("string")), (type, "kind of skill; 4: treasure", Exported("int")),
          (PreconditionsConfig, "what it needs of the team"), (Effects, "effects", Exported("long[]")),
          (BattleBehaviorIds, "actions", Exported("long[]")));
}
DESCRIBE(WeaponSkillConfig, Config) {
  COLUMNS((describe, "note for designers", Exported("string")),
          (type, "kind of skill; 9: weapon", Exported("int")),
          (TeamOnly, "whether only one in a team counts"), (PreconditionsConfig, "what it needs of the team"),
          (BattleBehaviorIds, "actions", Exported("long[]")), (Effects, "effects", Exported("long[]")));
}
DESCRIBE(BattleFetterConfig, Config) {
  COLUMNS((Desc, "name", Exported("string")), (type, "kind of skill; 5: bond", Exported("int")),
          (FetterEffects, "effects on the battle", Exported("long[]")),
          (RoleIds, "heroes with this bond", Exported("int")), (Behaviors, "actions", Exported("long[]")));
}
DESCRIBE(GolobalEffectConfig, Config) {
  COLUMNS((describe, "name", Exported("string")), (type, "kind of skill; 3: passive", Exported("int")),
          (GlobalEffects, "groups of effects", Exported("long[][]")),
          (GlobalSkills, "the skill of each group", Exported("long[]")),
          (TextBattleEffectsRoot, "first texts of the report", Exported("long[]")));
}

}  // namespace BattleSystemConfig
