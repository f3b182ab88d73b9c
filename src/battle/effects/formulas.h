// The arithmetic of combat. Every product and sum is taken in the order written, and so is every random draw:
// for one hit the spread, then the dodge of a normal attack, then the critical roll. Nothing guards against a
// division by 0. Each formula can log its steps, if BattleDefine::BattleLogType says so; that changes no
// number.
#pragma once

#include <span>
#include <string>

#include "battle/sim/define.h"
#include "config/registry.h"
#include "core/log.h"

namespace BattleSystem {

enum class EAttackCorrectionMask : std::uint32_t {
  Default = 0,
  Dodge = 1,
  Crit = 2,
  Block = 4,
  BackDamage = 8,
  Shield = 16
};

// The sum of a unit's properties, each times its factor. Using lists of different lengths throws.
struct PropertyShares {
  std::span<const ERoleProperty> properties;
  std::span<const double> factors;
};

namespace BattleUtils {

// ---- damage ----

double DrellCalculateDamage(const BattleRole& attacker, const BattleRole& defender, EAttackType atkType,
                            EDamageAttributeType damageType, double fixedDamage, double exDamageFactor,
                            PropertyShares attackerAffect, PropertyShares defenderAffect, std::string& log);
// After dodge and critical strike; `briefMask` says which of them happened.
double DrellCorrectionDamage(const BattleRole& attack, const BattleRole& defender, EAttackType atkType,
                             double damage, bool isCheckBlind, EAttackCorrectionMask& briefMask,
                             std::string& log);
// The older rule: no lowest hit rate, and a critical strike is factor 1.35.
double CorrectionDamage(const BattleRole& attack, const BattleRole& defender, double damage,
                        bool isCheckBlind, EAttackCorrectionMask& briefMask);

// The damage that attack and defence give before any factor. The constructor draws the spread.
struct BaseDamage {
  double attack, defense, spread, fixed, value;

  BaseDamage(const BattleRole& attacker, const BattleRole& defender, double fixedDamage);
  std::string Told() const;
};
double RestrainFactor(const BattleRole& attacker, const BattleRole& defender);  // by their careers
double AttributeDamageFactor(const BattleRole& attacker, const BattleRole& defender,
                             EDamageAttributeType damageAttributeType, std::string& log);
double AttrSubdueFactor(const BattleRole& defender, EDamageAttributeType damageAttributeType);

// Returns what was really taken; a negative damage heals. A boss only counts the damage and loses nothing.
std::int64_t ApplyDamage(BattleRole& target, std::int64_t damage);
double ApplyShield(BattleRole& target, double damage);  // uses up shields, oldest first; returns the rest

// ---- help: at least 1, except stratagems' shields ----

double CalculateHeal(const BattleRole& attacker, const BattleRole& defender, EHealType healType,
                     PropertyShares affect, PropertyShares defenderAffect, double fixedHeal);
double CalculateShield(const BattleRole& attacker, EAttackType atkType, PropertyShares affect,
                       double fixedShield);
bool CanBeHealed(const BattleRole& target);  // neither injured nor at 0 Hp
double GiveHp(BattleRole& target, double gain);  // up to its MaxHp; returns how much fitted

// ---- odds and ends ----

constexpr std::string_view kStrategyCaster = "ThirtySixCaster";  // the name of who casts stratagems

// Draws a whole number from 0 to 100, so even a probability of 0 passes once in 101.
bool RollChance(const BattleRole& role, double probability);
bool CheckIsDynamicProp(ERoleProperty roleProperty);

template <class T>
const T* GetConfig(TolvekCore::ConfigManagerImpl& configManagerImpl, std::int64_t id, bool isLog = true) {
  const std::string_view name = platform::TypeOf<T>().Name();
  if (id != 0 && id != -1) return dynamic_cast<const T*>(configManagerImpl.GetSheetRow(name, id, isLog));
  TolvekCore::Log::Warning(name, ".txt 没有找到列 ID:", id);
  return nullptr;
}

// ---- traces ----

inline bool IsTraced(EBattleLogType type) { return Bits(BattleDefine::BattleLogType) & Bits(type); }
std::string GetRoleMsg(const BattleRole& role);
// The line with the values in place of {0} to {9}.
[[gnu::cold]] std::string Told(std::string_view line, std::initializer_list<TolvekCore::Log::Piece> values);

}  // namespace BattleUtils
}  // namespace BattleSystem
