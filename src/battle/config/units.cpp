#include "battle/config/units.h"

#include "base/methods.h"

namespace BattleSystem {

DESCRIBE(BattleRoleConfig, Config) {
  COLUMNS((Name, "name"), (MoveSpeed, "moving speed"),
          (Attack, "normal attack; a battle takes the one in its record"),
          (Aggro, "how much it draws attacks"), (PriorityWeight, "rank for targets sorted by priority"),
          (CollisionWeight, "how hard it is to push aside"), (CollisionRadius, "room that it takes"),
          (PostitionType, "line it fights in"), (ChiefType, "kind of unit"), (AttackMinRange, "unused"),
          (AttackMaxRange, "farthest distance of an attack; a boss's is CollisionRadius + 2"),
          (IsCanDuel, "whether it may duel"), (AtkRage, "unused: C2 of BattleConstConfig counts"),
          (BeHitRage, "unused: C3 of BattleConstConfig counts"), (Troop, "troop that it leads"),
          (BossAttacks, "attacks that it takes in turn"),
          (BossAttacksOrder, "their order, as places in that list"), (Summon, "units it can summon"),
          (ExArmyType, "kind of army"), (Definition, "class number, for conditions"),
          (CareerType, "career: each beats another"), (AttributeType, "element"),
          (ChiefOffset, "x and y beside its starting point, by level"),
          (SLGExOffset, "further x and y on the world map"));
}

DESCRIBE(BattleBehaviorConfig, Config) {
  INTERFACES(TolvekCore::IConfigRef);
  COLUMNS((describe, "note for designers"), (BehaviorAnim, "animations"),
          (EffectTimes, "seconds before each view effect"), (BehaviorEffect, "view effects"),
          (ArmyEffect, "view effects of the soldiers"), (ArmyDelayTime, "seconds before each of them"),
          (Duration, "seconds it takes"), (FocusTime, "seconds of the camera's attention"),
          (Cd, "seconds before it can be done again"), (AudioId, "sound"),
          (AudioDelayTime, "seconds before the sound"), (times, "seconds before each skill"),
          (battleSkills, "skills"), (RoleSid, "units that do it"), (icon, "icon"),
          (cameraEffect, "effect on the camera"), (cameraDuration, "its seconds"),
          (skillHeadId, "portrait shown with it"), (skillTextId, "text shown with it"), (skillName, "name"),
          (petSkillPos, "where a pet jumps for it"), (skillOffset, "offset from that place, against a boss"),
          (effectOffset, "offset of the view effects"), (SkillSciptName, "script that shows it"),
          (isCountDown, "whether full rage still waits for the cooldown"));
  PROPERTY(ConfigRef, ConfigRef);
}

}  // namespace BattleSystem
