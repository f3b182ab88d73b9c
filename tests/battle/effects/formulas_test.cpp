#include "battle/effects/formulas.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "battle/arena.h"
#include "battle/effects/damage.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;
using namespace BattleSystem::BattleUtils;
using P = ERoleProperty;
using Type = EAttackType;
using Element = EDamageAttributeType;

namespace {

// The attacker has the class Agility, the defender Intelligence and Thunder; both have 100 attack and
// defence. A boss stands behind.
class Formulas : public testing::Test {
 protected:
  explicit Formulas(const std::string& spread = "[1, 1]")
      : arena({{"BattleConstConfig",
                R"({"id": 1, "C1": 0.25, "C5": 0.25, "C6": 0.5, "C7": -0.5, "C11": 1.5, "R1": )" + spread +
                    "}"},
               {"BattleRoleConfig", R"({"id": 10, "Name": "fox", "CareerType": "Agility"})"},
               {"BattleRoleConfig",
                R"({"id": 11, "Name": "owl", "CareerType": "Intelligence", "AttributeType": "Thunder"})"}}) {
    arena.Attacker(10).Defence = arena.Defender(11).Defence = Fixed(100);
    arena.Defender(Arena::kBoss, 1);
    a = &arena.A(), d = &arena.D();
  }
  double Raw(Type type, const BattleRole& defender, Element element = Element::None) {
    return DrellCalculateDamage(*a, defender, type, element, 10, 2, {}, {}, log);
  }
  template <class F>
  int DrawsOf(F formula) {
    TolvekCore::QNRandom twin(arena.battle->Random.seed);
    formula();
    int draws = 0;
    for (; twin.seed != arena.battle->Random.seed && draws < 9; ++draws) twin.randomInt();
    return draws;
  }
  static void Set(BattleRole* unit, P property, double value) { unit->Data->SetInitValue(property, value); }

  Arena arena;
  BattleRole *a, *d;
  std::string log;
  EAttackCorrectionMask mask{};
};
struct SpreadFormulas : Formulas {
  SpreadFormulas() : Formulas("[0.5, 1.5]") {}
};

TEST_F(Formulas, EachAttackTypeHasItsOwn) {
  Set(a, P::ED, 0.5), Set(d, P::II, 0.25), Set(a, P::S_AT, 3), Set(a, P::F_Attack, 100);
  const double d0 = (100 * 100 / 200 + 10) * 2;
  const std::pair<Type, double> cases[] = {{Type::Attack, d0 * 1.5},
                                           {Type::StrengthSkill, d0 * 4.5},
                                           {Type::IntellectSkill, d0 * 4.5},
                                           {Type::Passive, d0 * 4.5},
                                           {Type::CooperationSkill, d0 * (100. / 126 + 1 + 0.5 + 0.5 - 0.25)},
                                           {Type::SecondKill, 9999999999},
                                           {Type::ThornsSkill, 10},
                                           {Type::Armament, 0},
                                           {Type::PassStrengthSkill, 0},
                                           {Type(9), 0}};
  for (const auto& [type, damage] : cases) EXPECT_EQ(Raw(type, *d, Element::Fire), damage) << int(type);
  EXPECT_EQ(Raw(Type::SecondKill, arena.D(1)), 10);
  EXPECT_EQ(RestrainFactor(*d, *a), 0);
  Set(a, P::LD, 1);
  EXPECT_EQ(Raw(Type::Attack, *d), 110 * 2 * 1.5);
  EXPECT_EQ(log, "");
}

TEST_F(Formulas, SharesOfPropertiesPassAnyReduction) {
  Set(d, P::II, 5);
  const P properties[] = {P::Attack, P::MaxHp};
  const double factors[] = {0.5, 0.25};
  const PropertyShares both{properties, factors}, uneven{properties, {factors, 1}};
  EXPECT_EQ(DrellCalculateDamage(*a, *d, Type::Attack, {}, 0, 1, both, {{properties, 1}, {factors, 1}}, log),
            350);
  EXPECT_EQ(ErrorOf([&] { CalculateHeal(*a, *d, EHealType::None, {}, uneven, 0); }),
            "Mismatched count with skill affect prop and factor!");

  Set(a, P::CU, 0.5), Set(d, P::RHP, 2);
  EXPECT_EQ(CalculateHeal(*a, *d, EHealType::None, both, {}, 10), 620);
  EXPECT_EQ(CalculateHeal(*a, *d, EHealType::CU, both, both, 0), 1500);
  EXPECT_EQ(CalculateHeal(*a, *d, EHealType::None, {}, {}, 0), 1);
  EXPECT_EQ(CalculateShield(*a, Type::IntellectSkill, both, 7), 307);
  EXPECT_EQ(CalculateShield(*a, Type::Attack, uneven, 500), 1);
  a->Name = "ThirtySixCaster";
  EXPECT_EQ(CalculateShield(*a, Type::Attack, both, 500), 500);
}

TEST_F(Formulas, ElementsFormARing) {
  const std::pair<Element, double> againstThunder[] = {{Element::None, 0},    {Element::Fire, 0.5},
                                                       {Element::Thunder, 0}, {Element::Earth, -0.5},
                                                       {Element::Toxic, 0},   {Element::Ice, 0}};
  for (const auto& [element, factor] : againstThunder) EXPECT_EQ(AttrSubdueFactor(*d, element), factor);
  EXPECT_EQ(AttrSubdueFactor(*a, Element::Ice), 0);
  Set(a, P::I_Attack, 20), Set(d, P::I_Defense, 50);
  EXPECT_EQ(AttributeDamageFactor(*a, *d, Element::Ice, log), -30. / 101);
}

TEST_F(SpreadFormulas, DrawEvenWhatTheyDoNotUse) {
  TolvekCore::QNRandom twin(arena.battle->Random.seed);
  EXPECT_EQ(Raw(Type::Attack, *d), (100 * 100 / (100 * twin.randomValue(0.5, 1.5) + 100) + 10) * 2 * 1.25);
  EXPECT_EQ(DrawsOf([&] { Raw(Type::ThornsSkill, *d); }), 1);

  d->AddStatusMask(Bits(ERoleStatus::Offender));
  Set(a, P::DD, 0.5);
  const std::tuple<Type, int, double> cases[] = {
      {Type::Attack, 2, 20}, {Type::Armament, 1, 20}, {Type::SecondKill, 0, 10}, {Type::ThornsSkill, 0, 10}};
  for (const auto& [type, draws, damage] : cases) {
    EXPECT_EQ(DrawsOf([&] { EXPECT_EQ(DrellCorrectionDamage(*a, *d, type, 10, true, mask, log), damage); }),
              draws);
  }
}

TEST_F(Formulas, BlindnessHalvesTheHitDownToTheLowestRate) {
  EXPECT_EQ(DrawsOf([&] { Raw(Type::Attack, *d); }), 0);
  a->AddStatusMask(Bits(ERoleStatus::Blind));  // the attacker's Hit is 2
  const std::tuple<double, bool, int> cases[] = {{0.5, false, 0}, {0.5, true, 500}, {9, true, 750}};
  for (const auto& [dodge, checkBlind, expected] : cases) {
    Set(d, P::Dodge, dodge);
    int dodged = 0;
    for (int i = 0; i < 1000; ++i) {
      const int draws =
          DrawsOf([&] { DrellCorrectionDamage(*a, *d, Type::Attack, 10, checkBlind, mask, log); });
      dodged += mask == EAttackCorrectionMask::Dodge;
      ASSERT_EQ(draws, mask == EAttackCorrectionMask::Dodge ? 1 : 2);
    }
    EXPECT_NEAR(dodged, expected, 50);
  }
}

TEST_F(Formulas, ApplyDamageAnswersWhatReallyChanged) {
  const std::tuple<double, int, double, int> cases[] = {
      {100, 30, 70, 30}, {100, 150, 0, 100}, {100.5, 150, 0, 101}, {990, -50, 1000, -10}};
  for (const auto& [hp, damage, left, taken] : cases) {
    Set(d, P::Hp, hp);
    EXPECT_EQ(ApplyDamage(*d, damage), taken);
    EXPECT_EQ(d->Data->GetDynamicProps(P::Hp), left);
  }
  EXPECT_EQ(ApplyDamage(arena.D(1), 5000), 5000);
  EXPECT_EQ(arena.D(1).Get(P::Hp), 1000);
  EXPECT_EQ(arena.battle->logicEventList.back().As<BossInfoChangeData>()->HitDamage, 5000);
}

TEST_F(Formulas, TellTheirStepsWhenAsked) {
  CaughtGameLog caught;
  const auto level = TolvekCore::Log::Level.exchange(TolvekCore::Log::LogLevel::All);
  BattleDefine::BattleLogType = EBattleLogType::OtherDamageFormula;
  auto* hit = static_cast<DamageEffect*>(arena.Give(*d, 1, *a));
  d->EffectManager.Update();
  const std::string told = caught.Take();
  EXPECT_EQ(AttackDamageCounter(*a, *d, *hit).GetResult(), 51 * 0.25);
  BattleDefine::BattleLogType = EBattleLogType::None;
  caught.Take();
  EXPECT_FALSE(GetConfig<BattleBehaviorConfig>(*arena.registry, -1));
  TolvekCore::Log::Level = level;

  EXPECT_EQ(caught.Take(), "Waining:BattleBehaviorConfig.txt 没有找到列 ID:-1\n");
  EXPECT_TRUE(told.starts_with("-- <color=green>进攻方fox(")) << told;
  EXPECT_NE(told.find("\r\n\t(基础伤害51=攻击者攻击力100 * "
                      "攻击者攻击力100/(攻击者攻击力100+伤害波动系数1*防御者防御100)+固定伤害1)"),
            told.npos)
      << told;
  EXPECT_TRUE(told.ends_with("造成伤害 <color=red><b>64</b></color>  \n")) << told;
}

}  // namespace
