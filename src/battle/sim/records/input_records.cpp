#include "battle/sim/records/input_records.h"

#include "base/methods.h"

#define TERM_RECORD(T, ...) \
  DESCRIBE(T, ErlRecord) {  \
    FIELDS(__VA_ARGS__);    \
    CONSTRUCTORS(());       \
  }
TERM_RECORD(SCSkillInfo, skillId, level)
TERM_RECORD(SkillInfos, attackInfo, normalInfo, skillInfo)
TERM_RECORD(AttrInfo, tag, hp, max_hp, rage, atk, def, f_atk, f_def, t_atk, t_def, e_atk, e_def, tx_atk,
            tx_def, i_atk, i_def, hit, eva, cri, r_cri, dr, ms, ra, rhp, sb, ld, ii, dd, a_ra, s_ra, s_at, cu,
            ed)
TERM_RECORD(SCFightRoleData, tag, sid, uid, name, Level, stage, armsType, PositionIndex, power, attrInfo,
            allSkillInfo, extendEffects)
TERM_RECORD(FightRole, tag, roleCamp, attackRoles1, fightPower, roleType, fightName, fightLv, buffDatas, uid,
            collaborateEffects)
TERM_RECORD(SCBattleData, tag, randomSeed, isCanManual, fightRole, fightEnemy, fightType, battleId)
TERM_RECORD(ActionInfo, frame, action, args)
TERM_RECORD(FightWeb, fight_data, version, orders)
TERM_RECORD(BattleReportHeroSkin, imageSkinSid, bgSkinSid, frameSkinSid)
