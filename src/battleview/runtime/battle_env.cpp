#include "battleview/runtime/battle_env.h"

#include <numeric>

#include "base/methods.h"

namespace BattleNew {
namespace {

using Counts = platform::Array<std::int32_t>;
using platform::PlainRecord;

// Counts come from scripts: sums wrap.
unsigned At(const Counts& counts, int kind) { return kind < counts.size() ? unsigned(counts[kind]) : 0; }
unsigned Sum(const Counts& counts) { return std::accumulate(counts.begin(), counts.end(), 0u); }

}  // namespace

std::int64_t BattleEnv::GetConfigId(int key) const {
  if (GetConfigIdFunc) return GetConfigIdFunc(std::uint8_t(key));
  if (!ConvertDic->ContainsKey(key)) throw std::out_of_range("no row has the key " + std::to_string(key));
  return ConvertDic->Find(key);
}

int FormationHeroSoldierNum::GetAllSniperSoldierNum() const {
  return int(At(ownnerSoldierNum, 2) + At(enemySoldierNum, 2));
}

int FormationHeroSoldierNum::GetAllFlamSoldierNum() const {
  return int(At(ownnerSoldierNum, 3) + At(enemySoldierNum, 3));
}

int FormationHeroSoldierNum::GetAllSoldierNum() const {
  return int(Sum(ownnerSoldierNum) + Sum(enemySoldierNum));
}

int FormationHeroSoldierNum::GetAllHeroSoldierNum() const {
  return int(unsigned(ownnerHeroNum) + unsigned(enemyHeroNum) + unsigned(GetAllSoldierNum()));
}

DESCRIBE_ENUM(EShowUnitType, None, Hero, Soldier)
DESCRIBE_ENUM(EShowArmyType, None, Foot, Lancer, Rider, Archer, Ordnance, Rampart, Juma, BatteringRam,
              GlaiveThrower, JingLan, BattleDrum, MuNiuLiuMa, ThirtySixStratagems, BattleScene, Chief,
              Apparatus, All)

DESCRIBE(RoleModel, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(Sid, Uid, SoliderSid, SoliderType, ShowArmyType, Stage, Camp, UUID, Hp, MaxHp, MountSid, Pos, Dir,
         Name, IsChief, InitSpeed, MaxSpeed, CloseFactor, UnLockSecondTactical, BattleBehaviorKeys,
         BattleBehaviorCounts, ImageSkinSid, BgSkinSid, FrameSkinSid);
}
DESCRIBE(RoleModelInfo, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(Camp, Round, PosIndex, Sid, SubSid, Level, ModelType, ModelScale, ModelIdlePos, ModelPath,
         ExModelScale, ExModelPath, AttackAnimName, IsSLG);
}
DESCRIBE(BattleModel, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(PosID, UUID, Pos, Dir);
}
DESCRIBE(BattleUnit, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(Sid, Uid, PosID, ShowUnitType, Camp, BattleModels);
}
DESCRIBE(ConfigIdMap, platform::SharedObject) { ConfigIdMap::DescribeMap(d); }
DESCRIBE(BattleEnv, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(BattleId, VictorCamp, AttackerName, DefenderName, Attackers, Defensers);
  LOCALS(ConvertDic, GetConfigIdFunc);
  METHODS(GetConfigId, GetRoleModel);
}
DESCRIBE(FormationHeroSoldierNum, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(ownnerHeroNum, enemyHeroNum, ownnerSoldierNum, enemySoldierNum);
  METHODS(GetAllSniperSoldierNum, GetAllFlamSoldierNum, GetAllSoldierNum, GetAllHeroSoldierNum);
}
DESCRIBE(BattlePreloadSettingCfg, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(mode, resPath, poolType, preloadAmount);
}

}  // namespace BattleNew
