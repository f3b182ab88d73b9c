#include "battleview/runtime/battle_env.h"

#include "base/methods.h"

namespace BattleNew {
using platform::PlainRecord;

std::int64_t BattleEnv::GetConfigId(int key) const {
  if (GetConfigIdFunc) return GetConfigIdFunc(std::uint8_t(key));
  if (!ConvertDic->ContainsKey(key)) throw std::out_of_range("no row has the key " + std::to_string(key));
  return ConvertDic->Find(key);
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
}  // namespace BattleNew
