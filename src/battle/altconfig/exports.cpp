#include "battle/altconfig/exports.h"

#include <algorithm>

#include "battle/altconfig/effects.h"
#include "battle/altconfig/skills.h"
#include "battle/altconfig/traits.h"

using platform::Type, platform::TypeOf;

namespace BattleSystemConfig {
namespace {

// Most effects have a line of their own and can be exported, though only some are.
enum Exception { Exported = 1, NotExportable = 2, OnlySearched = 4, NoLine = 8 };
struct Exceptional {
  std::string_view effect;
  int exceptions;
};
constexpr Exceptional kExceptional[] = {
    {"CameraShakeEffectConfig", Exported},
    {"ChargeEffectConfig", Exported},
    {"CheckCauseDamageEffectConfig", Exported | NoLine},
    {"CounterEffectConfig", Exported},
    {"DamageBindingEffectConfig", NotExportable | NoLine},
    {"DamageEffectConfig", Exported},
    {"EffectProbabilityConfig", NoLine},
    {"FirstAidEffectConfig", Exported},
    {"IgnoreFallThroughEffectConfig", NoLine},
    {"MutexSearchEffectConfig", NotExportable | NoLine},
    {"PropertyStealBuffEffectConfig", NotExportable | NoLine},
    {"SalvoEffectConfig", Exported},
    {"ShareDamageEffectConfig", NotExportable | NoLine},
    {"StartTreatedHealEffectConfig", NotExportable},
    {"StatisticsTimesRefreshEffectConfig", NotExportable | OnlySearched},
    {"TauntEffectConfig", Exported},
    {"TransmitDamageEffectConfig", Exported},
    {"TreasureTypeEffectConfig", NotExportable | NoLine},
    {"UseSuperSkillAgainConfig", NotExportable | NoLine},
    {"VampireAddForceEffectConfig", NotExportable},
};

bool Has(const Type& rowClass, Exception exception) {
  const auto* found = std::ranges::find(kExceptional, rowClass.Name(), &Exceptional::effect);
  return found != std::end(kExceptional) && found->exceptions & exception;
}

// The base class whose export line all effects, or all skills, have; null for any other row.
const Type* FamilyOf(const Type& rowClass) {
  for (const Type* family : {&TypeOf<BattleEffectConfig>(), &TypeOf<EffectSkillConfig>()})
    if (rowClass.Is(*family)) return family;
  return nullptr;
}

bool IsExportedTable(const Type& rowClass) {
  return rowClass.base == &TypeOf<Config>() &&
         std::ranges::any_of(TolvekCore::ColumnsOf(rowClass), &TolvekCore::Column::exportType);
}

}  // namespace

bool WriteLuaLine(std::string& result, const Config& row) {
  const Type& rowClass = TypeOf(row);
  if (!FamilyOf(rowClass) || Has(rowClass, NoLine)) return false;
  TolvekCore::WriteLuaLine(result, row, rowClass);
  return true;
}

bool WriteBaseLuaLine(std::string& result, const Config& row) {
  const Type& rowClass = TypeOf(row);
  const Type* family = FamilyOf(rowClass);
  if (!family && !IsExportedTable(rowClass)) return false;
  TolvekCore::WriteLuaLine(result, row, family ? *family : rowClass);
  return true;
}

std::optional<ToLuaConfigClassAttribute> FindToLuaConfigClass(const Type& rowClass) {
  if (Has(rowClass, NotExportable)) return {};
  const Type* family = FamilyOf(rowClass);
  if (!family && !IsExportedTable(rowClass)) return {};
  const std::string_view root = !family                                   ? AnalysisPath::ConfigRootPath
                                : family == &TypeOf<BattleEffectConfig>() ? AnalysisPath::EffectConfigRootPath
                                                                          : AnalysisPath::SkillConfigRootPath;
  const Type* base = &rowClass == &TypeOf<WeaponSkillConfig>() ? &rowClass : family;
  return ToLuaConfigClassAttribute(std::string(root) + "/" + std::string(rowClass.Name()), base,
                                   !family || family == &rowClass || Has(rowClass, Exported));
}

std::optional<AutoAnalysisClassAttribute> FindAutoAnalysisClass(const Type& rowClass) {
  if (!Has(rowClass, OnlySearched)) return {};
  return AutoAnalysisClassAttribute(std::string(AnalysisPath::EffectConfigRootPath),
                                    std::string(rowClass.Name()));
}

}  // namespace BattleSystemConfig
