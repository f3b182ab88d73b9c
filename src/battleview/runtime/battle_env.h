// Who fights in a shown battle, and with which models: records that scripts and frame sources fill and the
// scene's services read.
#pragma once

#include <vector>

#include "base/record.h"
#include "base/vector.h"
#include "battleview/runtime/forward.h"
#include "core/script_map.h"

namespace BattleNew {

enum class EShowUnitType { None, Hero, Soldier };

enum class EShowArmyType {  // bits
  None = 0,
  Foot = 1,
  Lancer = 2,
  Rider = 4,
  Archer = 8,
  Ordnance = 16,
  Rampart = 32,
  Juma = 64,
  BatteringRam = 128,
  GlaiveThrower = 256,
  JingLan = 512,
  BattleDrum = 1024,
  MuNiuLiuMa = 2048,
  ThirtySixStratagems = 4096,
  BattleScene = 8192,
  Chief = 15,
  Apparatus = 4048,
  All = 4095
};

struct RoleModel : platform::PlainRecord {
  std::int64_t Sid = 0, Uid = 0;
  std::int32_t SoliderSid = 0;
  std::int32_t SoliderType = 0;  // from 1; 0 is the scene itself
  EShowArmyType ShowArmyType = EShowArmyType::None;
  std::int32_t Stage = 0, Camp = 0;
  std::uint8_t UUID = 0;
  double Hp = 0, MaxHp = 0;
  std::int64_t MountSid = 0;
  platform::Vec3 Pos, Dir;
  platform::Text Name;
  bool IsChief = false;
  float InitSpeed = 0, MaxSpeed = 0, CloseFactor = 0;
  bool UnLockSecondTactical = false;
  std::vector<std::uint8_t> BattleBehaviorKeys;
  std::vector<std::int32_t> BattleBehaviorCounts;  // one for each key
  std::int32_t ImageSkinSid = 0, BgSkinSid = 0;
  std::int64_t FrameSkinSid = 0;
};

// The scripts' request for the models of one place in a formation.
struct RoleModelInfo : platform::PlainRecord {
  std::int32_t Camp = 0, Round = 0, PosIndex = 0;
  std::int32_t Sid = 0, SubSid = 0;  // the roles of the main unit and of its soldiers
  std::int32_t Level = 0, ModelType = 0;
  float ModelScale = 0;
  platform::Array<platform::Array<float>> ModelIdlePos;  // an offset for each soldier
  platform::Text ModelPath;
  float ExModelScale = 0;
  platform::Text ExModelPath, AttackAnimName;
  std::int32_t IsSLG = 0;
};

struct BattleModel : platform::PlainRecord {
  std::int32_t PosID = 0;
  std::uint8_t UUID = 0;
  platform::Vec3 Pos, Dir;
};

struct BattleUnit : platform::PlainRecord {
  std::int64_t Sid = 0, Uid = 0;
  std::int32_t PosID = 0;
  EShowUnitType ShowUnitType = EShowUnitType::None;
  std::int32_t Camp = 0;
  platform::Array<platform::Shared<BattleModel>> BattleModels;
};

// The ids of rows, by a record's one-byte keys.
struct ConfigIdMap : TolvekCore::ScriptMap<std::int32_t, std::int64_t> {};

class BattleEnv : public platform::PlainRecord {
 public:
  using Units = std::vector<platform::Shared<BattleUnit>>;

  std::int64_t BattleId = 0;
  std::int32_t VictorCamp = 0;  // of a recorded battle
  platform::Text AttackerName, DefenderName;
  platform::Shared<ConfigIdMap> ConvertDic = platform::Make<ConfigIdMap>();
  Units Attackers;
  std::vector<Units> Defensers;  // by wave
  platform::Delegate<std::int64_t(std::uint8_t key)> GetConfigIdFunc;  // if set, replaces ConvertDic

  std::int64_t GetConfigId(int key) const;  // throws for an unknown key
  platform::Shared<RoleModel> GetRoleModel(std::uint8_t /*uuid*/) const { return {}; }
};

}  // namespace BattleNew
