// What every part of the battle uses: constants, enumerations that no row stores, and class names.
#pragma once

#include <cstdint>

#include "base/delegate.h"
#include "battle/config/rows.h"
#include "battle/sim/region.h"
#include "core/vector.h"

namespace BattleSystem {

using TolvekCore::LevelVaryingExtension, TolvekCore::QNVector2d;

class Battle;
class ZRBattle;
class BattleScene;
class SceneObject;
class BattleRole;
class BattleChief;
class BattleHero;
class BattleBoss;
class BattlePet;
class BattleSummonHero;
class Bullet;
class Behavior;
class BattleBehavior;
class BattleSkill;
class Effect;
class BattleEffect;
struct ProcessData;

using Roles = List<BattleRole*>;

// Members of a flag enumeration as one mask.
template <class... Flags>
constexpr std::uint32_t Bits(Flags... flags) {
  return (std::uint32_t(flags) | ...);
}

// Which formulas write their steps to the log.
enum class EBattleLogType : std::int32_t {
  None = 0,
  OtherDamageFormula = 1,
  SkillDamageFormula = 2,
  HealFormula = 4,
  VampireFormula = 8,
  RealDamage = 16,
  RealHeal = 32
};

struct BattleDefine {
  // Clocks add this up and compare the sum. Its rounding makes half a second take 16 frames.
  static constexpr double FRAME_DELTA = 0.03333333333333333;
  static constexpr std::int32_t FPS = 30;
  static constexpr std::int32_t MY_CAMP = 0, ENEMY_CAMP = 1;  // attackers, defenders
  static constexpr std::string_view VERSION = "1.1";
  static constexpr double DISTANCE_DELTA = 0.06, THIRTY_SIX_CAST_INTERVAL = 8.0;
  static constexpr std::int32_t BATTLE_TROOP_MAXCOUNT = 8, FORMATION_LINE = 5;
  static constexpr double Mine_ROLE_ALERT_RANGE = 50, ROLE_ALERT_RANGE = 31, ORDNANCE_ALERT_RANGE = 35,
                          TROOP_ALERT_RANGE = 33, COMMON_ALERT_RANGE = 100, BOSS_ALERT_RANGE = 100,
                          ATTACKER_ALERT_RANGE = 500;
  static constexpr std::int64_t FOOT_TROOP = 30111, RIDER_TROOP = 30121, ARCHER_TROOP = 30141,
                                MAGIC_TROOP = 30131;

  // For all battles of the process.
  static inline bool BATTLE_WEB_FLAG = false, ShowBattleLog = false;
  static inline EBattleLogType BattleLogType = EBattleLogType::None;

  static void DoActionWithoutWebFlag(const platform::Delegate<void()>& action);
};

enum class EBattleType : std::int32_t {
  None,
  Duplicate,
  PVP,
  ArmamentCompetitionFight,
  SecretLand,
  AttackChallenge,
  SLG,
  Boss,
  ChessGame,
  Report
};
enum class EBattleState : std::int32_t { OpenStart, March, Attack, Skill, End, Duel, Strategy };
// The kinds of those who consume a frame's records.
enum class EExtraType : std::int32_t {
  None = 0,
  Battle = 1,
  BattleText = 2,
  BattlePlayBack = 4,
  BattleRecord = 8
};

enum class EFightUnitType : std::int32_t { Role, Ordnance, Wall, Unknown = 0xFFFFFF };
enum class EModelType : std::int32_t { Chief, Troop, Ordnance };
enum class EBattleRoleType : std::int32_t { Chief, Troop };
// What the factory makes of a behaviour's row.
enum class EBattleBehaviorType : std::int32_t { None, Attack, HeroSkill, BossSkill, PetSkill };

// Raised on a unit, with these arguments.
enum class EAvatarEvent : std::int32_t {
  BehaviorReady,  // no arguments; also on the scene
  BehaviorStart,  // unit, behaviour
  BehaviorActivity,  // unit, behaviour, action
  BehaviorEnd,  // unit, behaviour
  EffectStart,  // target, effect
  EffectTrigger,
  EffectEnd,  // target, effect
  EffectAdd,  // target, effect; on the effect's caster
  EffectBeAdd,  // target, effect
  CasterEffectStart,  // target, effect; on the effect's caster
  CasterEffectEnd,  // target, effect; on the effect's caster
  StatusChanged,  // unit, its status mask
  RgbChanged,
  EffectCountChange,  // unit, effect id, how many of them are left
  ShowEffectChange,
  Enable,  // unit
  Disable,  // unit
  AudioEffectStart  // effect
};

// The clock of a behaviour or an effect, in seconds.
struct BattleTimer {
  double TimePassed = 0;
  double LastTriggerPassed = 0;  // when it last fired
};

}  // namespace BattleSystem
