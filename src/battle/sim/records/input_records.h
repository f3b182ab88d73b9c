// Records of a battle that the server sends and gets. Each travels as a tuple with its fields in the order
// written here, or as a message with their names as keys; JSON and script tables use the same names. Nothing
// is checked here: BattleData::InitData does that.
#pragma once

#include "net/terms/record.h"

struct SCSkillInfo : ErlRecord {
  std::int64_t skillId = 0;  // id of a behaviour's, effect's or cooperation skill's row
  std::int32_t level = 0;
};

struct SkillInfos : ErlRecord {
  One<SCSkillInfo> attackInfo;  // the normal attack
  One<SCSkillInfo> normalInfo;  // the active skill
  Many<SCSkillInfo> skillInfo;  // the passive ones
};

// A unit's numbers, in ten-thousandths. ERoleProperty says what the short names mean.
struct AttrInfo : ErlRecord {
  platform::Text tag;
  std::int64_t hp = 0, max_hp = 0, rage = 0, atk = 0, def = 0;
  std::int64_t f_atk = 0, f_def = 0, t_atk = 0, t_def = 0, e_atk = 0, e_def = 0;
  std::int64_t tx_atk = 0, tx_def = 0, i_atk = 0, i_def = 0;
  std::int32_t hit = 0, eva = 0, cri = 0, r_cri = 0, dr = 0, ms = 0, ra = 0, rhp = 0;
  std::int32_t sb = 0, ld = 0, ii = 0, dd = 0, a_ra = 0, s_ra = 0, s_at = 0, cu = 0, ed = 0;
};

// A unit.
struct SCFightRoleData : ErlRecord {
  platform::Text tag;
  std::int32_t sid = 0;  // of its row
  std::int64_t uid = 0;
  platform::Text name;
  std::int32_t Level = 0, stage = 0;
  std::int32_t armsType = 0;  // an EArmsType
  std::int32_t PositionIndex = 0;  // its place in the formation, from 1
  std::int32_t power = 0;
  One<AttrInfo> attrInfo;
  One<SkillInfos> allSkillInfo;
  Many<SCSkillInfo> extendEffects;
};

// A side.
struct FightRole : ErlRecord {
  platform::Text tag;
  std::int32_t roleCamp = 0;
  Many<SCFightRoleData> attackRoles1;
  std::int32_t fightPower = 0, roleType = 0;
  platform::Text fightName;
  std::int32_t fightLv = 0;
  Many<SCSkillInfo> buffDatas;
  std::int64_t uid = 0;
  Many<SCSkillInfo> collaborateEffects;  // cooperation skills
};

struct SCBattleData : ErlRecord {
  platform::Text tag;
  std::int32_t randomSeed = 0;
  std::int32_t isCanManual = 0;  // 0: the player may fight by hand
  One<FightRole> fightRole;  // the attackers
  Many<FightRole> fightEnemy;  // the defenders of each wave
  std::int32_t fightType = 0, battleId = 0;
};

// One input of the player.
struct ActionInfo : ErlRecord {
  std::int32_t frame = 0;  // in which it acts
  platform::Text action;  // the name of its class
  platform::Text args;
};

// All that it takes to fight a battle again.
struct FightWeb : ErlRecord {
  One<SCBattleData> fight_data;
  platform::Text version;
  Many<ActionInfo> orders;
};

struct BattleReportHeroSkin : ErlRecord {
  std::int32_t imageSkinSid = 0, bgSkinSid = 0;
  std::int64_t frameSkinSid = 0;
};
