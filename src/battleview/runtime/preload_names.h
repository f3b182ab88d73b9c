// The names of a battle's global assets and pools. Each constant is its own name.
#pragma once

#include <string_view>

#include "base/each.h"

// One list feeds the constants of PreloadNames, so an entry's spelling is both its C++ name and
// its text: changing HpTip here changes the string that is looked up. An entry given twice
// wouldn't compile, as it would declare the same member twice.
#define BATTLE_PRELOAD_NAMES                                                                             \
  FollowAttackChief, FollowDefendChief, FollowAttackUnit, FollowDefendUnit, RoleBox, RedNumberFont,      \
      GreenNumberFont, YellowNumberFont, BulletBox, BattleSceneBase, QirBattleAtlas, AttackAddFont,      \
      AttackAttackFont, AttackCritFont, DefendAddFont, DefendAttackFont, DefendCritFont, RecoverHpFont,  \
      HpTip, SkillTip, BuffTip, EventTip, OpenSkillTip, StartBattleTip, DrawTip, JianZheng, BuffItem,    \
      LosePerform, AttackerRoleSuperSkillEffect, AttackerRoleOpenSkillEffect,                            \
      AttackerRolePassiveSkillEffect, AttackerTheasureSuperSkillEffect, AttackerTheasureOpenSkillEffect, \
      AttackerTheasurePassiveSkillEffect, DefenderRoleSuperSkillEffect, DefenderRoleOpenSkillEffect,     \
      DefenderRolePassiveSkillEffect, DefenderTheasureSuperSkillEffect, DefenderTheasureOpenSkillEffect, \
      DefenderTheasurePassiveSkillEffect, ShadowModel, MengMengStandUp, ApparatusShadowModel
// Spelling differs from the list above in six entries: hpTip, buffTip, eventTip, openSkillTip,
// startBattleTip and jianzheng begin with a small letter here. Their texts therefore don't equal
// those of the assets, and one constant can't stand in for the other.
#define BATTLE_PRELOAD_POOLS                                                                             \
  FollowAttackChief, FollowDefendChief, AttackAddFont, AttackAttackFont, AttackCritFont, DefendAddFont,  \
      DefendAttackFont, DefendCritFont, RecoverHpFont, hpTip, buffTip, eventTip, openSkillTip,           \
      startBattleTip, jianzheng, BuffItem, LosePerform, AttackerRoleSuperSkillEffect,                    \
      AttackerRoleOpenSkillEffect, AttackerRolePassiveSkillEffect, AttackerTheasureSuperSkillEffect,     \
      AttackerTheasureOpenSkillEffect, AttackerTheasurePassiveSkillEffect, DefenderRoleSuperSkillEffect, \
      DefenderRoleOpenSkillEffect, DefenderRolePassiveSkillEffect, DefenderTheasureSuperSkillEffect,     \
      DefenderTheasureOpenSkillEffect, DefenderTheasurePassiveSkillEffect
// The # turns the entry into its text, so BuffItem becomes a constant BuffItem with the value
// "BuffItem".
#define BATTLE_OWN_NAME(name) static constexpr std::string_view name = #name;

namespace BattleNew {

struct PreloadNames {
  PX_EACH(BATTLE_OWN_NAME, BATTLE_PRELOAD_NAMES)
};

namespace Views {

// A struct of its own lets both lists hold the same entry, such as LosePerform, without a clash.
struct PreloadPools {
  PX_EACH(BATTLE_OWN_NAME, BATTLE_PRELOAD_POOLS)
};

}  // namespace Views
}  // namespace BattleNew
