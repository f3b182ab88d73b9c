// What all row classes of the battle are made of. The rows themselves lie beside this file, a family in each
// header: units, skills, bullets, queries, tables, and the effects from effects.h on. A struct there is a
// table, its members with their defaults are the columns; what each means stands beside its name in the .cpp.
// Rows never change once they are read.
#pragma once

#include "battle/config/enums.h"
#include "config/varying_number.h"

namespace BattleSystem {

using platform::Array, platform::Text;
using TolvekCore::Config, TolvekCore::ConstantVarNumber, TolvekCore::IVaryingNumber, TolvekCore::kEmpty;

struct BattleBehaviorConfig;
struct BattleComparerConfig;
struct BattleEffectConfig;
struct BattleRoleConfig;
struct BattleSkillConfig;
struct BulletConfig;
struct TargetsSelectionConfig;

using EffectRows = Array<const BattleEffectConfig*>;
using SkillRows = Array<const BattleSkillConfig*>;
using BulletRows = Array<const BulletConfig*>;

// What ConfigRef() returns: no row of the battle lists its links.
inline const std::vector<const Config*> kNoRows;

// What the battle makes of a row: "BattleSystem::ThornsEffect" of a ThornsEffectConfig.
std::string_view ClassMadeOf(const Config& row);

}  // namespace BattleSystem
