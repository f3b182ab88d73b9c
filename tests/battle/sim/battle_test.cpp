#include <gtest/gtest.h>

#include <functional>

#include "base/error_of.h"
#include "battle/arena.h"
#include "battle/sim/external_actions.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/records/input_records.h"
#include "battle/sim/story.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;
using platform::Make, platform::Shared;

namespace {

struct Consumer : IExtraFunction {
  std::vector<std::vector<LogicEvent>> frames;
  bool fails = false;

  void ParseOneFrameData(std::vector<LogicEvent>& datas) override {
    frames.push_back(datas);
    if (std::exchange(fails, false)) throw std::runtime_error("consumer");
  }
  void RecordRoleData(BattleRole&) override {}
  Result GetResult() override { return {}; }
  std::string GetLogs() override { return ""; }
};

std::string Told(const std::vector<LogicEvent>& events) {
  std::string text;
  for (const LogicEvent& event : events) {
    const auto* marker = event.As<BattleFrameData>();
    text += marker ? std::to_string(marker->Frame) : std::string(platform::NameOf(event.EventType()));
    text += " ";
  }
  return text;
}

struct Actor : SceneObject {
  std::function<void()> act;
  explicit Actor(std::function<void()> act) : act(std::move(act)) {}
  void Update() override { act(); }
};

TEST(Battle, TurnsTimeIntoWholeFrames) {
  Arena arena;
  ZRBattle& battle = arena.Build();
  const auto frameAfter = [&](double seconds) { return battle.Update(seconds), battle.Frame; };
  EXPECT_EQ(frameAfter(1), 0) << "not started";
  battle.Start();
  EXPECT_EQ(frameAfter(0.05), 1);
  battle.Pause = true;
  EXPECT_EQ(frameAfter(1), 1);
  battle.Pause = false;
  EXPECT_EQ(frameAfter(0.05), 3) << "the half frame was kept";
  EXPECT_EQ(frameAfter(1), 33);
  arena.D().Data->Set(ERoleProperty::Hp, 0);
  EXPECT_EQ(frameAfter(1), 34) << "no frame runs after the end";
  EXPECT_EQ(battle.GetSummary(), "BattleType: ZRBattle\nFrame: 34\nRandomSeed: 1\n");
}

TEST(Battle, DeliversEveryRecordOnce) {
  Arena arena;
  Consumer consumer;
  arena.Build().ExtraFunctions = {&consumer};  // the battle's own consumers would move the frame marker
  consumer.fails = true;
  EXPECT_EQ(ErrorOf([&] { arena.Step(); }), "consumer");

  bool fails = true;
  arena.battle->Scene->AddObject(*arena.battle->New<Actor>([&] {
    if (std::exchange(fails, false)) throw std::runtime_error("actor");
  }));
  EXPECT_EQ(ErrorOf([&] { arena.Step(); }), "actor");
  arena.Step();
  ASSERT_EQ(consumer.frames.size(), 2u);
  EXPECT_EQ(Told(consumer.frames[0]), "OnOpeningProcessStart OnRoundStart 0 ");
  EXPECT_EQ(Told(consumer.frames[1]), "1 2 ") << "nobody had seen the failed frame's";
}

TEST(Battle, IsNotSteppedFromWithin) {
  Arena arena;
  ZRBattle& battle = arena.Start();
  battle.Trigger.WaitForTrigger(1, [&] { battle.Update(1); });
  EXPECT_THROW(arena.Step(), std::logic_error);
  EXPECT_THROW(battle.Start(), std::logic_error);
  arena.Step();
  EXPECT_EQ(battle.Frame, 2);
}

TEST(BattleScene, RemovesThenAddsThenUpdates) {
  const auto scene = Make<BattleScene>();
  std::string order;
  const auto actor = [&](char name) { return scene->region.New<Actor>([&order, name] { order += name; }); };
  const auto frame = [&] { return scene->Update(), std::exchange(order, ""); };
  Actor *a = actor('a'), *b = actor('b'), *c = actor('c');
  scene->AddObject(*a);
  scene->AddObject(*b);
  scene->RemoveObject(*b);
  EXPECT_EQ(frame(), "ab");
  EXPECT_EQ(b->UUID, 2u);

  b->act = [&] {
    order += 'b';
    scene->AddObject(*c);
    scene->RemoveObject(*b);
  };
  scene->AddObject(*a);
  EXPECT_EQ(frame(), "ba") << "added again, it goes to the end";
  EXPECT_EQ(a->UUID, 1u);
  a->SetEnable(false);
  EXPECT_EQ(frame(), "c");
  EXPECT_EQ(ErrorOf([&] { Make<BattleScene>()->AddObject(*a); }),
            "SceneObject is already been added to another scene!");
}

TEST(BattleScene, QueriesSeeChiefsOnly) {
  Arena arena;
  arena.Attacker();
  arena.Pet(0, 1);
  arena.Defender();
  arena.Defender(Arena::kPost, 0, 1);
  ZRBattle& battle = arena.Start();
  battle.Scene->AddObject(*battle.New<DummyRole>(battle));
  const auto count = [&]<class T>(std::vector<T*> found, ESceneObjectMask mask, bool excludeDisable) {
    return battle.Scene->Query(found, [](T&) { return true; }, Bits(mask), excludeDisable).size();
  };
  arena.A().Mask = 0;
  using enum ESceneObjectMask;
  EXPECT_EQ(count(std::vector<BattleRole*>(), All, false), 4u);
  EXPECT_EQ(count(std::vector<BattleRole*>(), SkillAffected, true), 2u);
  EXPECT_EQ(count(std::vector<BattleRole*>(), None, false), 0u);
  EXPECT_EQ(count(std::vector<BattlePet*>(1), All, false), 2u) << "appends";
}

TEST(FastIterationDictionary, HasTwoOrders) {
  FastIterationDictionary<int, char> map;
  for (const int key : {1, 2, 3, 4}) map.Add(key, char('a' + key - 1));
  EXPECT_THROW(map.Add(1, 'x'), std::invalid_argument);
  map.Remove(1);
  map.Remove(3);
  map.Add(5, 'e');
  map.Set(2, 'B');
  map.Add(6, 'f');
  std::string walked, enumerated;
  map.Foreach([](int key, char value, std::string& text) { return text += value, key != 2; }, walked);
  for (const auto& [key, value] : map.GetEnumerator()) enumerated += value;
  EXPECT_EQ(walked, "deB");
  EXPECT_EQ(enumerated, "fBed");
  EXPECT_THROW(map[3], std::out_of_range);
}

TEST(FrameTrigger, RunsEachActionInItsFrame) {
  Arena arena;
  ZRBattle& battle = arena.Start();
  std::string ran;
  const auto note = [&](const char* name) {
    return [&, name] { ran += name + std::to_string(battle.Frame) + " "; };
  };
  battle.Trigger.WaitForTime(0.7f, note("float"));
  battle.Trigger.WaitForTime(0.5, note("half"));
  battle.Trigger.WaitForTime(0.03, note("never"));
  battle.Trigger.WaitForTrigger(2, [&] { battle.Trigger.WaitForTrigger(1, note("nested")); });
  battle.Scene->AddObject(*battle.New<Actor>([&] {
    if (battle.Frame == 5) battle.Trigger.WaitForTrigger(1, note("same"));
  }));
  arena.Step(30);
  EXPECT_EQ(ran, "nested3 same5 half15 float20 ");
}

// ---- inputs ----

void SetUpDuel(Arena& arena) {
  arena.data->IsCanManual = true;
  arena.Attacker(Arena::kFighter).ActiveSkill = Arena::Skill(Arena::kSuperSkill);
  arena.Defender(Arena::kFighter).Hp = Fixed(950);
}

std::string Told(const std::vector<Shared<ActionInfo>>& infos) {
  std::string text;
  for (const auto& info : infos) {
    text +=
        std::to_string(info->frame) + " " + std::string(info->action) + " " + std::string(info->args) + "\n";
  }
  return text;
}

TEST(ExternalActions, RecordRepeatsTheBattle) {
  Arena live;
  SetUpDuel(live);
  live.Build().IsRecordSettlement = true;
  ZRBattle& battle = live.Start();
  battle.DoExternalAction(Make<CastSkillExternalAction>(1));  // ignored: no blow yet
  const int fighting = live.StepUntil([&] { return battle.isFightingState; });
  battle.DoExternalAction(Make<AutoFightExternalAction>(true), fighting);  // ignored: too late
  battle.DoExternalAction(Make<CastSkillExternalAction>(2));  // ignored: no super skill
  battle.DoExternalAction(Make<CastSkillExternalAction>(9));  // ignored: no such unit
  battle.DoExternalAction(Make<CastSkillExternalAction>(1));
  live.Step();
  EXPECT_TRUE(live.A().CurrentBehavior->Is<HeroSkillBehavior>());

  int changes = 0;
  battle.Scene->AddEvent(EBattleEvent::BattleModeChange,
                         [&](EventArgs args) { changes += args[0].Get<bool>(); });
  battle.DoExternalAction(Make<AutoFightExternalAction>(true), 150);
  battle.DoExternalAction(Make<AutoFightExternalAction>(true), 150);
  battle.DoExternalAction(Make<CastSkillExternalAction>(1), 150);  // ignored: automatic by then
  battle.DoExternalAction(Make<AutoCooperationSkillExternalAction>(true), 151);
  EXPECT_EQ(battle.GetActionInfos().size(), 1u);
  live.Step(6000);
  EXPECT_EQ(changes, 1);
  EXPECT_TRUE(battle.CooperationIsAuto);
  EXPECT_EQ(Told(battle.GetActionInfos()), std::to_string(fighting + 1) +
                                               " CastSkillExternalAction 1\n"
                                               "150 AutoFightExternalAction True\n"
                                               "151 AutoCooperationSkillExternalAction True\n");

  const auto fought = [](const std::vector<Shared<ActionInfo>>& inputs) {
    Arena again;
    SetUpDuel(again);
    again.Build().IsRecordSettlement = true;
    again.battle->GetExternalAction(inputs);
    again.Step(6000);
    return again.battle->GetSummary();
  };
  EXPECT_TRUE(fought(battle.GetActionInfos()) == battle.GetSummary());
  EXPECT_FALSE(fought({}) == battle.GetSummary());
}

TEST(ExternalActions, ReadingBackSkipsTheUnknownAndStopsAtTheUnreadable) {
  const auto info = [](const char* action, const char* args) {
    const auto made = Make<ActionInfo>();
    made->frame = 1;
    made->action = action;
    made->args = args;
    return made;
  };
  for (const auto& unreadable :
       {info("AutoFightExternalAction", "yes"), info("CastSkillExternalAction", "-1")}) {
    Arena arena;
    CaughtGameLog log;
    const std::vector inputs{info("Dance", ""), info("AutoFightExternalAction", "fALSE"), unreadable,
                             info("AutoCooperationSkillExternalAction", "False")};
    EXPECT_THROW(arena.Build().GetExternalAction(inputs), std::invalid_argument);
    arena.Step();
    EXPECT_EQ(log.Take(), "Error:Dance行为未添加创建\n");
    EXPECT_EQ(Told(arena.battle->GetActionInfos()), "1 AutoFightExternalAction False\n");
  }
}

// ---- life ----

TEST(Battle, LivesAsLongAsAnythingOfItIsHeld) {
  Held<BattleRole> unit;
  platform::Ref<ZRBattle> battle;
  {
    Arena arena;
    battle = &arena.Start();
    unit = &arena.D();
    arena.registry->Initialize([](std::string_view) { return Text(); }, "map", false);
  }
  EXPECT_EQ(unit->RoleConfig->Name, "post");
  battle->Scene->AddEvent(EBattleEvent::BattleEnd, [&](EventArgs) { unit = {}; });
  unit->Data->Set(ERoleProperty::Hp, 0);
  battle->Update(1);
  EXPECT_FALSE(battle);
}

TEST(Battle, CannotBeKeptOnceItIsBuried) {
  static std::vector<std::unique_ptr<platform::Object>> graves;  // emptied late, as a scene does
  auto arena = std::make_unique<Arena>();
  const platform::Ref<BattleRole> unit = &arena->D();
  platform::gravedigger = [](platform::Object* object) { graves.emplace_back(object); };
  arena->battle = {};
  EXPECT_FALSE(Held<BattleRole>(unit.Get()));
  platform::gravedigger = nullptr;
  ASSERT_EQ(graves.size(), 1u);
  graves.clear();
  EXPECT_FALSE(unit);
}

TEST(Battle, ScriptsBuildAndWatchOne) {
  platform::Ref<BattleScene> scene;
  platform::OpenScripts();
  {
    Arena arena;
    arena.data->IsCanManual = true;
    arena.Attacker(Arena::kFighter);
    arena.Defender();
    platform::ScriptTable::Globals().Set("registry", arena.registry);
    platform::ScriptTable::Globals().Set("data", arena.data);
  }
  platform::RunScript(R"(
    local B = CS.BattleSystem
    local battle = B.BattleAPI.Create(registry, B.BattleScene(), data, false, false)
    hero, post = battle.Attackers[0], battle.Defensers[0][0]
    post:AddEvent('BattleSystem.EAvatarEvent.EffectStart', function(args) blow = args[1] end, false, false)
    battle:Start()
    battle:DoExternalAction(B.AutoFightExternalAction(true))
    battle:Update(60)
    assert(battle.IsEnd and battle.VictorCamp == 0 and battle.IsAuto and #battle:GetActionInfos() == 1)
    assert(not pcall(function() hero.Data = nil end))
    battle, registry, data = nil
    collectgarbage()
    assert(blow.Caster == hero and blow.ID == 1 and hero.Name == 'fighter' and hero.Battle.Frame > 30)
    assert(post:CheckDeath() and post:StatusCheck(B.ERoleStatus.Death) and post.Data:Get(B.ERoleProperty.Hp) == 0)
    assert(B.DemoUtils.GetTrooRow(11) == 2 and B.BattleDefine.FPS == 30)
    scene = hero.Scene
  )");
  scene = platform::ScriptTable::Globals().Get<Shared<BattleScene>>("scene").Get();
  ASSERT_TRUE(scene);
  platform::CloseScripts();
  EXPECT_FALSE(scene);
}

TEST(Story, PlaysBetweenItsTwoEvents) {
  for (const bool isWeb : {false, true}) {
    Arena arena;
    arena.data->IsStoryBattle = true;
    for (const int place : {0, 1, 2}) arena.Attacker(Arena::kPost, place);
    ZRBattle& battle = arena.Start();
    battle.m_isWebBattle = isWeb;
    StoryBattleConfig story;
    story.EndEffects = {&arena.Row<BattleEffectConfig>(1)};
    battle.StoryManager->storyBattleCfg = &story;
    arena.A(2).Data->Set(ERoleProperty::Hp, 0);
    std::string heard;
    battle.Scene->AddEvent(EBattleEvent::StartStoryBattle,
                           [&](EventArgs args) { heard += args[0].ToString(); });
    arena.A(1).AddEvent(EAvatarEvent::EffectBeAdd, [&](EventArgs) { heard += "effect"; });

    battle.StoryManager->OnStoryBattleStart(std::vector<std::string>{"intro "});
    battle.Scene->Raise(EBattleEvent::EndStoryBattle);
    battle.Scene->Raise(EBattleEvent::EndStoryBattle);
    EXPECT_EQ(heard, isWeb ? "effect" : "intro effect");
  }
}

}  // namespace
