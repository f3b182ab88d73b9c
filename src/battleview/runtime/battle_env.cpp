#include "battleview/runtime/battle_env.h"

#include <numeric>

#include "base/methods.h"
#include "platform/script/script_table.h"

namespace BattleNew {
namespace {

using Counts = platform::Array<std::int32_t>;
using platform::PlainRecord, platform::ScriptTable;

// Counts come from scripts: sums wrap.
unsigned At(const Counts& counts, int kind) { return kind < counts.size() ? unsigned(counts[kind]) : 0; }
unsigned Sum(const Counts& counts) { return std::accumulate(counts.begin(), counts.end(), 0u); }

}  // namespace

std::int64_t BattleEnv::GetConfigId(int key) const {
  if (GetConfigIdFunc) return GetConfigIdFunc(std::uint8_t(key));
  const auto found = ConvertDic.find(key);
  if (found == ConvertDic.end()) throw std::out_of_range("no row has the key " + std::to_string(key));
  return found->second;
}

ScriptTable BattleEnv::GetConvertDic() const {
  const ScriptTable table = ScriptTable::Create();
  for (const auto& [key, id] : ConvertDic) table.Set(key, id);
  return table;
}

void BattleEnv::SetConvertDic(const ScriptTable& table) {
  const auto entries = table.Integers();
  ConvertDic = {entries.begin(), entries.end()};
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
DESCRIBE(BattleEnv, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(BattleId, VictorCamp, AttackerName, DefenderName, Attackers, Defensers);
  LOCALS(GetConfigIdFunc);
  HIDDEN(ConvertDic);
  PROPERTY(ConvertDic, GetConvertDic, SetConvertDic);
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
