/*
 * Works out what hits, heals and shields are worth and books them on units. DrellCalculateDamage
 * picks a formula by attack type, DrellCorrectionDamage turns its result into a dodge or a
 * critical hit, ApplyShield returns what the shields let through, and ApplyDamage takes that kind
 * of figure from Hp and reports the real loss. Random numbers come from the battle's own Random,
 * so adding, dropping or moving a draw shifts the results that follow. The trace texts are built
 * from the values already used and change no result.
 */
#include "battle/effects/formulas.h"

#include "battle/effects/heal_and_shield.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/math.h"

namespace BattleSystem {
namespace BattleUtils {
namespace {

using TolvekCore::Larger, TolvekCore::Log, TolvekCore::QNMath::ToInteger;
using P = ERoleProperty;
using enum EBattleLogType;

const BattleConstConfig& ConstantsOf(const BattleRole& role) { return *role.Battle->BattleConstConfig; }

// The sums read the factor at each property's index, so both lists must be equally long.
void CheckLengths(PropertyShares shares) {
  Log::Assert(shares.properties.size() == shares.factors.size(),
              "Mismatched count with skill affect prop and factor!");
}

// `sum` is the starting value, which lets calls be chained. Starting from 30, a property of 200
// with factor 0.5 gives 130; empty shares give the start back.
double SumOf(const BattleRole& unit, PropertyShares shares, double sum = 0) {
  CheckLengths(shares);
  for (std::size_t i = 0; i < shares.properties.size(); ++i)
    sum += unit.Get(shares.properties[i]) * shares.factors[i];
  return sum;
}

// Each line must number its placeholders in this order: 0 the unit, 1 the product, 2 the property,
// 3 its value, 4 its factor. Values are read from the unit again, so call it before anything
// changes them.
std::string ToldShares(std::string_view line, const BattleRole& unit, PropertyShares shares) {
  std::string told;
  for (std::size_t i = 0; i < shares.properties.size(); ++i) {
    const P property = shares.properties[i];
    const double value = unit.Get(property), factor = shares.factors[i];
    told += Told(line, {GetRoleMsg(unit), value * factor, property, value, factor});
  }
  return told;
}

// Needs the elements to stay contiguous in the enum, with Fire first and Ice last.
bool IsElement(EDamageAttributeType type) {
  return type >= EDamageAttributeType::Fire && type <= EDamageAttributeType::Ice;
}

// What the formulas of normal attacks, skills and cooperation skills share.
struct Hit {
  // Held by reference, so a Hit must not outlive the two units.
  const BattleRole &attacker, &defender;
  EAttackType type;
  BaseDamage base;
  double factor;  // the skill's
  double ofAttacker, ofDefender;  // sums of properties; no defence reduces them
  // These initializers read attacker and defender, which therefore have to be declared above them.
  double bonus = attacker.Get(P::ED), reduction = defender.Get(P::II);

  // The bracket stops at 0, so a large reduction cancels the hit but can't turn it into healing.
  // With base 200, factor 1.5, raised 1.25, bonus 0.2 and reduction 0.5 it is 300 * 0.95 = 285.
  double Scaled(double raised) const { return base.value * factor * Larger(raised + bonus - reduction, 0.0); }
  double Total(double scaled) const { return ofDefender + (ofAttacker + scaled); }
};

double AttackDamage(const Hit& hit, std::string& log) {
  const double restraint = RestrainFactor(hit.attacker, hit.defender);
  const double damage = hit.Total(hit.Scaled(restraint + 1));
  if (IsTraced(OtherDamageFormula)) {
    log += Told("\r\n 普攻 <color=red><b>{0}</b></color>伤害---详细公式：  ", {damage}) + "\r\n\t" +
           hit.base.Told();
    log += Told(
        "\r\n\t(普攻伤害{0}=(基础伤害{1} * 技能系数{2}*(1 + 职业克制系数{3} + 增伤系数{4} - 免伤系数{5}) + "
        "攻击者属性真实伤害{6} + 防守者属性真实伤害{7}))",
        {damage, hit.base.value, hit.factor, restraint, hit.bonus, hit.reduction, hit.ofAttacker,
         hit.ofDefender});
  }
  return damage;
}

// Unlike a normal attack, the scaled part is also multiplied by S_AT; the property sums are added
// afterwards and are not. With base 100, factor 2, restraint 0.25, power 1.2 and no bonus or
// reduction, that part is 1.2 * 250 = 300.
double SkillDamage(const Hit& hit, std::string& log) {
  const double restraint = RestrainFactor(hit.attacker, hit.defender), power = hit.attacker.Get(P::S_AT);
  const double damage = hit.Total(power * hit.Scaled(restraint + 1));
  if (IsTraced(SkillDamageFormula)) {
    log +=
        Told("\r\n 技能 伤害类型{0} <color=red><b>{1}</b></color>伤害---详细公式：  ", {hit.type, damage}) +
        "\r\n\t" + hit.base.Told();
    log += Told(
        "\r\n\t(技能伤害{0}=(基础伤害{1} * 技能系数{2} * (1 + 职业克制系数{3} + 增伤系数{4} - 免伤系数{5}) * "
        "技能增伤系数{6} + 攻击者属性真实伤害{7} + 防守者属性真实伤害{8}))",
        {damage, hit.base.value, hit.factor, restraint, hit.bonus, hit.reduction, power, hit.ofAttacker,
         hit.ofDefender});
  }
  return damage;
}

// Elements take the place of careers here: both factors join the same bracket as bonus and
// reduction, and S_AT plays no part. AttributeDamageFactor writes its own trace first, so its
// lines stand above this formula's.
double CooperationDamage(const Hit& hit, EDamageAttributeType element, std::string& log) {
  const double attribute = AttributeDamageFactor(hit.attacker, hit.defender, element, log);
  const double subdue = AttrSubdueFactor(hit.defender, element);
  const double damage = hit.Total(hit.Scaled(attribute + 1 + subdue));
  if (IsTraced(SkillDamageFormula)) {
    log += Told("\r\n 协同技能 伤害类型{0} <color=red><b>{1}</b></color>伤害---详细公式：  ",
                {hit.type, damage}) +
           "\r\n\t" + hit.base.Told();
    log += Told(
        "\r\n\t(协同 伤害{0}=(基础伤害{1} * 技能系数{2} * (1 + 属性克制系数{3} + 增伤系数{4} + "
        "属性增减伤系数{5} - 免伤系数{6}) + 攻击者属性真实伤害{7} + 防守者属性真实伤害{8}))",
        {damage, hit.base.value, hit.factor, subdue, hit.bonus, attribute, hit.reduction, hit.ofAttacker,
         hit.ofDefender});
  }
  return damage;
}

bool RollDodge(const BattleRole& attack, const BattleRole& defender, bool isCheckBlind, std::string& log) {
  const bool blind = isCheckBlind && attack.StatusCheck(ERoleStatus::Blind);
  // Blindness halves the hit value before dodge is taken off. Hit 1 against dodge 0.2 leaves a
  // rate of 0.8, but 0.5 - 0.2 = 0.3 when blind; C5 is the floor in both cases.
  const double hit = attack.Get(P::Hit) * (blind ? 0.5 : 1), dodge = defender.Get(P::Dodge);
  const double lowest = ConstantsOf(attack).C5;
  const double hitRate = Larger(lowest, hit - dodge), dodgeRate = Larger(0.0, 1 - hitRate);
  const double draw = attack.Battle->Random.randomDouble();
  const bool dodged = dodgeRate >= draw;
  if (IsTraced(OtherDamageFormula)) {
    log += Told("\r\n 命中率{0}=攻击者命中{1}-防守方闪避{2} (最小为{3}) ", {hitRate, hit, dodge, lowest});
    log +=
        Told("闪避率{0}=取两者最大值(0,(1-命中率{1}))", {dodgeRate, hitRate}) + Told("本次随机数{0}", {draw});
    if (dodged) log += "\r\n 闪避成功!";
  }
  return dodged;
}

bool RollCrit(const BattleRole& attack, const BattleRole& defender, std::string* log) {
  const double crit = attack.Get(P::Crit), tenacity = defender.Get(P::Tenacity);
  const double rate = Larger(0.0, crit - tenacity);
  const bool must = defender.StatusCheck(ERoleStatus::Offender);
  const double draw = attack.Battle->Random.randomDouble();  // even when it must be critical
  if (log) {
    *log += Told("\r\n 暴击率{0}=攻击者暴击{1}-防守方韧性{2} (最小为0) ", {rate, crit, tenacity});
    *log += Told("防守方是否处于必被暴击状态{0} 本次随机数{1}", {must, draw});
  }
  // The comparison is strict, so a rate of 0 is never critical by the draw alone; Offender on the
  // defender makes it critical whatever was drawn.
  return draw < rate || must;
}

}  // namespace

BaseDamage::BaseDamage(const BattleRole& attacker, const BattleRole& defender, double fixedDamage)
    : attack(attacker.Get(P::Attack)),
      defense(defender.Get(P::Defense) * (1 - attacker.Get(P::LD))),
      spread(1),
      fixed(fixedDamage) {
  const Array<double>& range = ConstantsOf(attacker).R1;
  // Without two different bounds the spread stays 1 and no random number is used up.
  if (range.size() >= 2 && range[0] != range[1])
    spread = attacker.Battle->Random.randomValue(range[0], range[1]);
  // Defence has diminishing effect and never makes this quotient negative while both values are
  // positive. Attack 300 against defence 100 with spread 1 gives 90000 / 400 = 225; an LD of 0.5
  // halves the defence, and 90000 / 350 gives about 257. With no defence the quotient is the
  // attack itself.
  value = attack * attack / (defense * spread + attack) + fixed;
}

std::string BaseDamage::Told() const {
  // The qualifier is needed because this member hides the free function of the same name. The
  // stored spread is told, so tracing draws nothing.
  return BattleUtils::Told(
      "(基础伤害{0}=攻击者攻击力{1} * "
      "攻击者攻击力{2}/(攻击者攻击力{3}+伤害波动系数{4}*防御者防御{5})+固定伤害{6})",
      {value, attack, attack, attack, spread, defense, fixed});
}

double DrellCalculateDamage(const BattleRole& attacker, const BattleRole& defender, EAttackType atkType,
                            EDamageAttributeType damageType, double fixedDamage, double exDamageFactor,
                            PropertyShares attackerAffect, PropertyShares defenderAffect, std::string& log) {
  const BaseDamage base(attacker, defender, fixedDamage);  // draws the spread for every type
  const Hit hit{attacker,
                defender,
                atkType,
                base,
                exDamageFactor,
                SumOf(attacker, attackerAffect),
                SumOf(defender, defenderAffect)};
  // Only CooperationSkill looks at damageType. SecondKill and ThornsSkill leave out the property
  // sums and factors computed above.
  switch (atkType) {
    using enum EAttackType;
    case Attack:
      return AttackDamage(hit, log);
    case StrengthSkill:
    case IntellectSkill:
    case Passive:
      return SkillDamage(hit, log);
    case CooperationSkill:
      return CooperationDamage(hit, damageType, log);
    case SecondKill:
      // The large figure doesn't fit in 32 bits. For a unit with 500 Hp, ApplyDamage cuts it down
      // and reports 500; a boss takes just the fixed damage.
      return defender.Is<BattleBoss>() ? fixedDamage : 9999999999.0;
    case ThornsSkill:
      return fixedDamage;
    default:
      return 0;
  }
}

double RestrainFactor(const BattleRole& attacker, const BattleRole& defender) {
  using enum ECareerType;
  if (!attacker.RoleConfig || !defender.RoleConfig) return 0;
  const ECareerType mine = attacker.RoleConfig->CareerType, theirs = defender.RoleConfig->CareerType;
  // The careers form a ring: Intelligence beats Strength, Strength beats Agility, Agility beats
  // Intelligence. The losing side gets 0, not a penalty.
  const bool beats = (mine == Intelligence && theirs == Strength) ||
                     (mine == Agility && theirs == Intelligence) || (mine == Strength && theirs == Agility);
  return beats ? ConstantsOf(attacker).C1 : 0;
}

double AttributeDamageFactor(const BattleRole& attacker, const BattleRole& defender,
                             EDamageAttributeType damageAttributeType, std::string& log) {
  if (!IsElement(damageAttributeType)) return 0;
  // The properties lie in pairs, in the order of the elements.
  const int pair = 2 * (int(damageAttributeType) - int(EDamageAttributeType::Fire));
  const double attack = attacker.Get(P(int(P::F_Attack) + pair)),
               defense = defender.Get(P(int(P::F_Defense) + pair));
  // The added 1 keeps the divisor above zero when both values are 0. Attack 60 against defence 20
  // gives 40 / (40 + 21), about 0.66; the reverse gives -40 / (40 + 81), about -0.33. For values
  // that aren't negative, the gain stays below 0.8 and the loss above -0.5.
  const double bound = attack >= defense ? (attack + defense) * 0.25 + 1 : attack + defense + 1;
  const double factor = (attack - defense) / (std::abs(attack - defense) + bound);
  if (IsTraced(SkillDamageFormula)) {
    log += Told(attack >= defense ? "\r\n 属性增伤详细公式 属性{0} 边界常数{1} = (攻击{2} + 防御{3}) / 4 + 1"
                                  : "\r\n 属性增伤详细公式 属性{0} 边界常数{1} = 攻击{2} + 防御{3} + 1",
                {damageAttributeType, bound, attack, defense});
    log += Told("\r\n 属性加成系数{0} = (攻击{1} - 防御{2}) / (绝对值(攻击{3} - 防御{4}) + 边界常数{5}) ",
                {factor, attack, defense, attack, defense, bound});
  }
  return factor;
}

// The five elements form a ring: C6 against the next one, C7 against the one before.
double AttrSubdueFactor(const BattleRole& defender, EDamageAttributeType damageAttributeType) {
  if (!IsElement(damageAttributeType) || !defender.RoleConfig ||
      !IsElement(defender.RoleConfig->AttributeType))
    return 0;
  // The 5 is added because % keeps the sign of a negative difference. Ice damage on a Fire unit
  // gives (0 - 4 + 5) % 5 = 1, so C6; Fire on Ice gives 4, so C7.
  const int ahead = (int(defender.RoleConfig->AttributeType) - int(damageAttributeType) + 5) % 5;
  return ahead == 1 ? ConstantsOf(defender).C6 : ahead == 4 ? ConstantsOf(defender).C7 : 0;
}

double DrellCorrectionDamage(const BattleRole& attack, const BattleRole& defender, EAttackType atkType,
                             double damage, bool isCheckBlind, EAttackCorrectionMask& briefMask,
                             std::string& log) {
  // Set before the early returns, so the caller never reads a mask left over from an earlier hit.
  briefMask = EAttackCorrectionMask::Default;
  // These two can be neither dodged nor critical, and use up no random number.
  if (atkType == EAttackType::SecondKill || atkType == EAttackType::ThornsSkill) return damage;
  // Only normal attacks can be dodged. A dodge returns before the critical roll, so such an attack
  // uses one draw here instead of two.
  if (atkType == EAttackType::Attack && RollDodge(attack, defender, isCheckBlind, log)) {
    briefMask = EAttackCorrectionMask::Dodge;
    return 0;
  }
  const bool asSkill = atkType == EAttackType::StrengthSkill || atkType == EAttackType::Passive;
  const bool traced = IsTraced(asSkill ? SkillDamageFormula : OtherDamageFormula);
  if (!RollCrit(attack, defender, traced ? &log : nullptr)) return damage;

  briefMask = EAttackCorrectionMask::Crit;
  const float least = ConstantsOf(attack).C11;
  // DD adds to the multiplier C11 instead of multiplying it: with C11 at 1.5 and DD at 0.3, 200
  // damage becomes 360.
  const double critical = (attack.Get(P::DD) + least) * damage;
  if (traced)
    log += Told("\r\n    暴击! 最终伤害{0}=伤害{1}*(基础爆伤系数{2}+攻击方暴伤系数{3})",
                {critical, damage, least, attack.Get(P::DD)});
  return critical;
}

// A variant without attack type or trace. It differs from DrellCorrectionDamage in its numbers
// too: the hit rate has no C5 floor, a critical hit is a fixed 1.35 times, and blindness halves
// the difference. Hit 1 against dodge 0.2 is 0.4 when blind here, but 0.3 in RollDodge.
double CorrectionDamage(const BattleRole& attack, const BattleRole& defender, double damage,
                        bool isCheckBlind, EAttackCorrectionMask& briefMask) {
  const bool blind = isCheckBlind && attack.StatusCheck(ERoleStatus::Blind);
  const double hitRate = Larger(0.0, attack.Get(P::Hit) - defender.Get(P::Dodge)) * (blind ? 0.5 : 1);
  if (Larger(0.0, 1 - hitRate) >= attack.Battle->Random.randomDouble()) {
    briefMask = EAttackCorrectionMask::Dodge;
    return 0;
  }
  const bool critical = RollCrit(attack, defender, nullptr);
  briefMask = critical ? EAttackCorrectionMask::Crit : EAttackCorrectionMask::Default;
  return critical ? damage * 1.35 : damage;
}

std::int64_t ApplyDamage(BattleRole& target, std::int64_t damage) {
  // A boss's Hp isn't touched here: the event carries the damage, and the full amount counts as
  // dealt.
  if (target.Is<BattleBoss>()) {
    target.Battle->BattleLogicEventManager.BossInfoChange(damage, 0, 0);
    return damage;
  }
  const double wanted = target.Get(P::Hp) - double(damage);
  const double hp = TolvekCore::QNMath::Clamp(wanted, 0, target.Get(P::MaxHp));
  target.Data->Set(P::Hp, hp);
  // Returns what the unit really lost. With 300 Hp and 500 damage, wanted is -200 and hp 0, so the
  // result is 500 - 200 = 300.
  return damage + ToInteger<std::int64_t>(wanted - hp);
}

// Returns the damage that is left after the shields, taken in list order. A hit of 120 on shields
// of 100 and 50 breaks the first, leaves 30 on the second and returns 0.
double ApplyShield(BattleRole& target, double damage) {
  if (damage == 0 || !target.StatusCheck(ERoleStatus::Shield)) return damage;
  const List<ShieldEffect*>& shields = target.Shields();
  const std::size_t count = shields.size();
  // The first count keeps shields added by a listener out of this hit, and the current size keeps
  // the index valid if some were removed.
  for (std::size_t i = 0; i < std::min(count, shields.size()); ++i) {  // listeners may change it
    ShieldEffect& shield = *shields[i];
    // Each hit costs a counted shield one count. If it has no points, that count swallows the
    // whole hit and no event is raised; otherwise the points below are used as well.
    if (shield.RealCount > 0) {
      --shield.RealCount;
      if (shield.sumShield == 0) return 0;
    }
    // Damage equal to the points is absorbed too: the shield drops to 0 but raises ShieldConsume,
    // not ShieldBreak.
    if (!(damage > shield.RealShield)) {
      shield.RealShield -= ToInteger<std::int32_t>(damage);
      target.Raise(EBattleRoleEvent::ShieldConsume, &target, &shield, damage);
      return 0;
    }
    // Emptied before the event, so listeners already see it at 0. The local copy is used
    // afterwards because a listener may have changed the shield.
    const double absorbed = std::exchange(shield.RealShield, 0);
    target.Raise(EBattleRoleEvent::ShieldBreak, &target, &shield, absorbed);
    damage -= absorbed;
  }
  return damage;
}

double CalculateHeal(const BattleRole& attacker, const BattleRole& defender, EHealType healType,
                     PropertyShares affect, PropertyShares defenderAffect, double fixedHeal) {
  const double base = SumOf(defender, defenderAffect, SumOf(attacker, affect)) + fixedHeal;
  const double given = attacker.Get(P::CU), received = defender.Get(P::RHP);
  // CU adds the healer's bonus to the receiver's: a base of 150 with 0.2 and 1 heals 180, while
  // None uses the receiver's alone and heals 150. Another type gives 0, which the return raises to
  // 1; the trace shows the figure before that.
  const double heal = healType == EHealType::CU     ? base * (given + received)
                      : healType == EHealType::None ? base * received
                                                    : 0;
  if (IsTraced(HealFormula)) {
    std::string log = Told("{0}对{1}的单位 最终治疗量{2} \r\n基础治疗值{3}(",
                           {GetRoleMsg(attacker), GetRoleMsg(defender), heal, base});
    log += ToldShares("进攻方{0}属性加值{1}=属性{2}值{3}*系数{4}", attacker, affect);
    log += ToldShares("  防守方{0}属性加值{1}=属性{2}值{3}*系数{4}", defender, defenderAffect);
    log += Told("+固定治疗值{0}) 治疗类型:{1} ", {fixedHeal, healType});
    if (healType == EHealType::CU)
      log += Told("\r\n总治疗量{0} = 基础治疗量{1} * (治疗系数{2} + 受击者受治疗加成系数{3})",
                  {heal, base, given, received});
    if (healType == EHealType::None)
      log += Told("\r\n总治疗量{0} = 基础治疗量{1} * 受击者受治疗加成系数{2}", {heal, base, received});
    Log::DebugColor(log);
  }
  return Larger(heal, 1.0);
}

double CalculateShield(const BattleRole& attacker, EAttackType atkType, PropertyShares affect,
                       double fixedShield) {
  if (atkType != EAttackType::Attack) CheckLengths(affect);
  // Tested before the attack type, so this caster's fixed shield comes back as it is, without the
  // minimum of 1. For others, only the two skill types use the shares.
  if (attacker.Name == kStrategyCaster) return fixedShield;
  if (atkType != EAttackType::StrengthSkill && atkType != EAttackType::IntellectSkill) return 1;
  return Larger(SumOf(attacker, affect) + fixedShield, 1.0);
}

// A unit at 0 Hp is refused, so healing can't bring it back. GiveHp doesn't check this itself.
bool CanBeHealed(const BattleRole& target) {
  return !target.StatusCheck(ERoleStatus::Injured) && target.Get(P::Hp) > 0;
}

double GiveHp(BattleRole& target, double gain) {
  const double hp = target.Get(P::Hp), most = target.Get(P::MaxHp);
  const bool fits = !(hp + gain > most);
  target.Data->Set(P::Hp, fits ? hp + gain : most);
  // Returns the Hp really gained: 80 given to a unit at 950 of 1000 counts as 50.
  return fits ? gain : most - hp;
}

// The probability is a fraction: 0.3 succeeds when the draw is at most 30. A number is drawn even
// if the outcome is certain.
bool RollChance(const BattleRole& role, double probability) {
  return probability * 100 >= role.Battle->Random.randomValue(0, 100);
}

bool CheckIsDynamicProp(ERoleProperty roleProperty) { return BattleRoleData::IsDynamic(roleProperty); }

// The label follows the camp, not the role in this hit, so a unit outside MY_CAMP is told as the
// defending side even when it strikes.
std::string GetRoleMsg(const BattleRole& role) {
  return Told(role.Camp == BattleDefine::MY_CAMP ? "<color=green>进攻方{0}({1})</color>"
                                                 : "<color=red>防守方{0}({1})</color>",
              {role.Name, role.UUID});
}

std::string Told(std::string_view line, std::initializer_list<Log::Piece> values) {
  std::string told;
  // Each placeholder is exactly three characters, a single digit in braces, so a line can address
  // at most ten values. The digit isn't checked against the list, and a '{' can't appear for any
  // other purpose. From "a{1}b" the loop takes "a" and the second value, and the return adds "b".
  for (std::size_t open; (open = line.find('{')) != line.npos; line.remove_prefix(open + 3)) {
    told += line.substr(0, open);
    std::data(values)[line[open + 1] - '0'].AppendTo(told);
  }
  return told += line;
}

}  // namespace BattleUtils

DESCRIBE_ENUM(EAttackCorrectionMask, Default, Dodge, Crit, Block, BackDamage, Shield)

}  // namespace BattleSystem
