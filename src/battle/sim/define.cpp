#include "battle/sim/define.h"

#include "base/methods.h"
#include "battle/sim/rect.h"

namespace BattleSystem {

void BattleDefine::DoActionWithoutWebFlag(const platform::Delegate<void()>& action) {
  if (action && !BATTLE_WEB_FLAG) action();
}

DESCRIBE(BattleDefine) {
  STATICS(FRAME_DELTA, FPS, MY_CAMP, ENEMY_CAMP, VERSION, DISTANCE_DELTA, THIRTY_SIX_CAST_INTERVAL,
          BATTLE_TROOP_MAXCOUNT, FORMATION_LINE, Mine_ROLE_ALERT_RANGE, ROLE_ALERT_RANGE,
          ORDNANCE_ALERT_RANGE, TROOP_ALERT_RANGE, COMMON_ALERT_RANGE, BOSS_ALERT_RANGE, ATTACKER_ALERT_RANGE,
          FOOT_TROOP, RIDER_TROOP, ARCHER_TROOP, MAGIC_TROOP, BATTLE_WEB_FLAG, ShowBattleLog, BattleLogType);
  METHODS(DoActionWithoutWebFlag);
}
DESCRIBE(QNRect) { FIELDS(x, y, xMax, yMax, width, height); }

DESCRIBE_ENUM(EBattleLogType, None, OtherDamageFormula, SkillDamageFormula, HealFormula, VampireFormula,
              RealDamage, RealHeal)
DESCRIBE_ENUM(EBattleType, None, Duplicate, PVP, ArmamentCompetitionFight, SecretLand, AttackChallenge, SLG,
              Boss, ChessGame, Report)
DESCRIBE_ENUM(EBattleState, OpenStart, March, Attack, Skill, End, Duel, Strategy)
DESCRIBE_ENUM(EExtraType, None, Battle, BattleText, BattlePlayBack, BattleRecord)
DESCRIBE_ENUM(EFightUnitType, Role, Ordnance, Wall, Unknown)
DESCRIBE_ENUM(EModelType, Chief, Troop, Ordnance)
DESCRIBE_ENUM(EBattleRoleType, Chief, Troop)
DESCRIBE_ENUM(EBattleBehaviorType, None, Attack, HeroSkill, BossSkill, PetSkill)
DESCRIBE_ENUM(EAvatarEvent, BehaviorReady, BehaviorStart, BehaviorActivity, BehaviorEnd, EffectStart,
              EffectTrigger, EffectEnd, EffectAdd, EffectBeAdd, CasterEffectStart, CasterEffectEnd,
              StatusChanged, RgbChanged, EffectCountChange, ShowEffectChange, Enable, Disable,
              AudioEffectStart)

}  // namespace BattleSystem
