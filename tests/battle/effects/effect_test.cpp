// The life of an effect, whatever its kind: from the factory through a unit's filters and manager to its end.
#include <gtest/gtest.h>

#include <functional>

#include "base/error_of.h"
#include "battle/arena.h"
#include "battle/config/status_effects.h"
#include "battle/sim/minds/behaviors.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;
using enum ERoleStatus;

namespace {

struct Probe : SpecialEffect {
  std::function<void()> onStart = [] {}, onTick = [] {};
  bool givesWay = true, outlivesDeath = false, isShort = false, banned = false;

  void OnEffectStart(BattleRole& target) override {
    SpecialEffect::OnEffectStart(target);
    onStart();
  }
  bool OnEffectUpdate(BattleRole& target) override {
    onTick();
    return SpecialEffect::OnEffectUpdate(target);
  }
  bool OnEffectCover(Effect&) override { return givesWay; }
  bool NeedShortDuration() const override { return isShort; }
  bool OutlivesDeath() const override { return outlivesDeath; }
  void BanEffect() override { banned = true; }
  void RecoverEffect() override { banned = false; }
};

class Effects : public testing::Test {
 protected:
  Arena arena{{{"DelayEffectConfig", R"({"id": 7, "EffectStatus": ["Slow"]})"}}};
  ZRBattle& battle = arena.Start();
  BattleRole &unit = arena.A(), &foe = arena.D();
  std::string heard;  // +N for a start, -N for an end, N being the effect's own id

  Effects() {
    for (const auto& [event, sign] :
         {std::pair{EAvatarEvent::EffectStart, "+"}, {EAvatarEvent::EffectEnd, "-"}}) {
      unit.AddEvent(event, [this, sign](EventArgs args) {
        heard += sign + std::to_string(args[1].As<Effect>()->LogicUniqueID) + " ";
      });
    }
  }
  Probe& Make(std::int64_t id, double duration = 0, ERoleStatus status = Normal) {
    Probe& probe = *battle.BattleCreater.CreateEffect<Probe>(arena.Row<BattleEffectConfig>(7), {});
    probe.ID = id;
    probe.Duration = duration;
    probe.EffectStatusMask = Bits(status);
    probe.Init(&unit, nullptr);
    return probe;
  }
  Probe& Add(std::int64_t id, double duration = 0, ERoleStatus status = Normal) {
    Probe& probe = Make(id, duration, status);
    unit.AddEffects(&probe);
    return probe;
  }
  std::string Step() { return arena.Step(), std::exchange(heard, ""); }
};

TEST_F(Effects, EndByTheRunningSumOfTheirTicks) {
  for (const auto [duration, isShort, ticks] : {std::tuple{1.0, false, 31},
                                                {0.5, false, 31},
                                                {0.5, true, 16},
                                                {0.6, true, 19},
                                                {2.0, false, 60},
                                                {3.0, false, 91}}) {
    Probe& probe = Add(1, duration);
    probe.isShort = isShort;
    const int before = battle.Frame;
    EXPECT_EQ(arena.StepUntil([&] { return probe.m_isEnd; }) - before, ticks) << duration;
    EXPECT_EQ(unit.GetEffectById(1), nullptr);
  }
}

TEST_F(Effects, CoverEachOther) {
  Add(1);
  Add(1).givesWay = false;
  Add(1);
  EXPECT_EQ(Step(), "+1 -1 +2 ");
  EXPECT_EQ(battle.GetLogicUniqueID(), 4) << "the dropped one has taken an id";

  Probe& instant = Add(2);
  instant.onStart = [&] { instant.OnEffectEnd(unit); };
  Add(2);
  EXPECT_EQ(Step(), "+5 -5 -5 +6 ") << "an ended one is ended again";
}

TEST_F(Effects, TickByIdAndNewestFirst) {
  for (const int id : {9, 3, 9}) {
    Probe& probe = Add(id);
    probe.Cover = false;
    probe.onTick = [this, &probe] { heard += std::to_string(probe.LogicUniqueID) + " "; };
  }
  Probe& last = Add(5);
  last.onStart = [&] { Add(6); };
  last.onTick = [&] { last.Disperse = true, Add(7); };
  EXPECT_EQ(Step(), "+1 +2 +3 +4 +5 3 1 2 -4 ");

  unit.AddEvent(EAvatarEvent::EffectCountChange,
                [&](EventArgs args) { heard += args[1].ToString() + ":" + args[2].ToString() + " "; });
  unit.GetEffectById(9)->Disperse = true;
  EXPECT_EQ(Step(), "+6 3 -3 1 9:1 2 ") << "what a tick added has waited";
}

TEST_F(Effects, MakeTheStatusOnlyWhenOneComesOrGoes) {
  unit.AddEvent(EAvatarEvent::StatusChanged, [&](EventArgs args) { heard += "=" + args[1].ToString(); });
  Add(1, 0, Blind);
  EXPECT_EQ(Step(), "+1 =8");
  unit.AddStatusMask(Bits(Chain));
  EXPECT_EQ(Step(), "");
  EXPECT_TRUE(unit.StatusCheck(Bits(Blind, Chain)));
  Add(2);
  EXPECT_EQ(Step(), "+2 =8");
  unit.ClearEffect(2);
  EXPECT_EQ(Step(), "-2 ");
}

TEST_F(Effects, PassEveryFilter) {
  int asked = 0;
  const BattleRole::EffectFilter refusesOne = [](Effect& effect) { return effect.ID != 1; };
  unit.AddEffectFilter(refusesOne);
  unit.AddEffectFilter([&](Effect&) { return ++asked, true; });
  unit.AddEvent(EAvatarEvent::EffectBeAdd, [&](EventArgs) { heard += "got "; });
  foe.AddEvent(EAvatarEvent::EffectAdd, [&](EventArgs) { heard += "gave "; });
  const std::vector<Effect*> three{&Make(1), &Make(2), &Make(3)};
  three[1]->SetCaster(&foe);
  unit.AddEffects(three);
  EXPECT_EQ(asked, 3);
  EXPECT_EQ(Step(), "got gave got +2 +3 ");
  unit.RemoveEffectFilter(refusesOne);
  Add(1);
  EXPECT_EQ(Step(), "got +4 ");
}

TEST_F(Effects, AreReplacedAtTheReceiversLevel) {
  unit.ReplaceEffectsConfigs.Add(50, &arena.Row<BattleEffectConfig>(7));
  foe.Data->SetInitValue(ERoleProperty::Level, 12);
  foe.AddEffects(&Make(50));
  arena.Step();
  EXPECT_EQ(foe.GetEffectById(50), nullptr);
  EXPECT_EQ(foe.GetEffectById(7)->AsBattleEffect()->LvExtension.Lv, 12);
}

TEST_F(Effects, AreFoundByStatusAndType) {
  Probe &burns = Add(1, 2, Burn), &endless = Add(2, 0, Burn), &gain = Add(3, 2);
  gain.EffectTypeMask = endless.EffectTypeMask = Bits(EEffectType::Gain1);
  Step();
  int count = 0;
  EXPECT_TRUE(unit.CheckEffectMark(Bits(EEffectType::Gain1, EEffectType::Debuff), count));
  EXPECT_EQ(count, 2);
  unit.EffectManager.ExtandEffectDuration(Bits(Burn, Slow), 3);
  EXPECT_EQ(std::tuple(burns.Duration, endless.Duration, gain.Duration), std::tuple(5, 0, 2));

  unit.DispelEffect(~0u, ~0u, 2);
  EXPECT_EQ(Step(), "-2 ") << "an id goes before the masks";
  unit.DispelEffect(Bits(Burn), Bits(EEffectType::Gain1), 0);
  EXPECT_EQ(Step(), "-1 -3 ");
}

TEST_F(Effects, OnlyOwnPassivesAreBanned) {
  Probe &own = Add(1), &other = Add(2), &foreign = Add(3), &active = Add(4);
  own.isPassive = other.isPassive = foreign.isPassive = true;
  foreign.SetCaster(&foe);
  Step();
  unit.EffectManager.SetPassiveEffectEnable(false);
  EXPECT_TRUE(unit.EffectManager.SetPassiveEffectEnableBySid(true, 2));
  EXPECT_FALSE(unit.EffectManager.SetPassiveEffectEnableBySid(true, 3));
  EXPECT_TRUE(own.banned && own.isBaning);
  for (const Probe* probe : {&other, &foreign, &active})
    EXPECT_FALSE(probe->banned || probe->isBaning) << probe->ID;
}

TEST_F(Effects, EndWithTheirUnitButForOne) {
  Add(1);
  for (const int id : {2, 3}) {
    Probe& lastWord = Make(id, 0, PassiveSelfDeadEffect);
    lastWord.outlivesDeath = true;
    unit.AddEffects(&lastWord);
  }
  EXPECT_EQ(Step(), "+1 +2 ");
  unit.Data->Set(ERoleProperty::Hp, 0);
  EXPECT_EQ(Step(), "-1 ");
  EXPECT_FALSE(battle.IsEnd) << "it isn't truly dead yet";

  Add(4);
  unit.ClearEffect(2);
  unit.EffectManager.Update();
  Add(5);
  unit.EffectManager.Update();
  EXPECT_EQ(Step(), "+4 -2 ");
  EXPECT_TRUE(battle.IsEnd);
}

TEST_F(Effects, SurviveAnUpdateWithinATick) {
  Probe &oldest = Add(1), &middle = Add(1), &newest = Add(1);
  oldest.Cover = middle.Cover = newest.Cover = false;
  Step();
  newest.onTick = [&] {
    if (std::exchange(middle.Disperse, true)) return;
    newest.Disperse = true;
    for (int id = 2; id < 20; ++id) Add(id);
    unit.EffectManager.Update();
  };
  Step();
  EXPECT_EQ(unit.GetEffectById(1), &oldest);
  EXPECT_EQ(unit.GetEffects().TryGetValue(1)->Count(), 1);
}

TEST_F(Effects, ThatFeedThemselvesAreCutOff) {
  for (const EAvatarEvent event : {EAvatarEvent::EffectStart, EAvatarEvent::EffectBeAdd}) {
    CaughtGameLog log;
    BattleRole& victim = event == EAvatarEvent::EffectStart ? unit : foe;
    victim.AddEvent(event, [&](EventArgs) {
      for (const int id : {1, 2}) victim.AddEffects(&Make(id));
    });
    victim.AddEffects(&Make(1));
    Step();
    EXPECT_TRUE(log.Take().starts_with("Error:effects feed themselves"));
    victim.RemoveAllEvent(event);
    victim.AddEffects(&Make(3));
    Step();
    EXPECT_TRUE(victim.GetEffectById(3));
  }
}

TEST_F(Effects, NeedACaster) {
  Add(8).SetCaster(nullptr);
  Add(9);
  EXPECT_EQ(ErrorOf([&] { Step(); }), "Uninitialized effect:8 added to Role :" + unit.ToString() + "!");
  EXPECT_EQ(Step(), "+2 ");
}

TEST_F(Effects, FactoryLogsWhatItCannotMake) {
  CaughtGameLog log;
  TroopEffectConfig troop;
  EXPECT_EQ(unit.SpawnEffect(&troop, {}, unit), nullptr);
  EXPECT_EQ(log.Take(), "Error:BattleSystem.TroopEffectConfig未注册\n");
  EXPECT_EQ(unit.SpawnEffect(nullptr, {}, unit), nullptr);

  const auto& row = arena.Row<BattleBehaviorConfig>(Arena::kStrike);
  const BattleBehavior& plain = *battle.BattleCreater.CreateBattleBehavior(EBattleBehaviorType(9), &row, {});
  EXPECT_EQ(plain.ToString(), "BattleSystem.BattleBehavior");
  EXPECT_TRUE(battle.BattleCreater.CreateBattleBehavior(EBattleBehaviorType::BossSkill, plain)
                  ->Is<BossSkillBehavior>());
}

}  // namespace
