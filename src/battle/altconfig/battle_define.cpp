/*
 * Turns numbers from rows into names for display: enum values through NameOf, damage types through
 * their table row.
 */
#include "battle/altconfig/battle_define.h"

#include "base/methods.h"
#include "battle/altconfig/tables.h"
#include "config/registry.h"

namespace BattleSystemConfig {
namespace {

// An empty result from NameOf is the sign to print digits instead.
template <class E>
std::string NameOrDigits(std::int32_t num) {
  // Cast first, so the digits printed are those of the value the enum would hold.
  const auto value = static_cast<std::underlying_type_t<E>>(num);
  const std::string_view name = platform::NameOf(E(value));
  return name.empty() ? std::to_string(value) : std::string(name);
}

}  // namespace

std::string BattleMenuDefine::GetRoleStatusName(std::int32_t num) { return NameOrDigits<ERoleStatus>(num); }
std::string BattleMenuDefine::GetEffectTypeName(std::int32_t num) { return NameOrDigits<EEffectType>(num); }

std::vector<platform::Text> BattleMenuDefine::GetDamageTypesName(std::int64_t num) {
  const auto* type = TolvekCore::ConfigManager2::GetTableRow<DamageTypeConfig>(num, true);
  if (!type) return {};
  return {type->name};
}

DESCRIBE(BattleMenuDefine) { METHODS(GetRoleStatusName, GetEffectTypeName, GetDamageTypesName); }

}  // namespace BattleSystemConfig
