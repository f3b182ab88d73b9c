/*
 * Gives hand-made lists of events to the view's stream and to the text report, then lets both
 * follow battles that run to their end. The view's frames are inflated and turned into Lua text by
 * the schema, the report's are inflated and deserialized into records, and helpers reduce both to
 * short strings for comparison. In the last test the report must tell the same blows that
 * listeners on the units heard.
 */
#include <gtest/gtest.h>

#include "base/deflate.h"
#include "base/error_of.h"
#include "battle/arena.h"
#include "battle/data/recording.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"
#include "support/demo_battles.h"
#include "support/stored_battle.h"

namespace {

using namespace BattleSystem;
using namespace BattleSystem::TextBattle;
using BattleNew::DataConvert;

template <class... Data>
std::vector<LogicEvent> Events(Data... data) {
  std::vector<LogicEvent> events;
  ((events.emplace_back(std::in_place_type<Data>).record = data), ...);
  return events;
}
BattleFrameData Marker(int frame) { return {{}, frame}; }
DeathStartData Death(int id, int cause, std::uint8_t unit = 0) { return {{id, cause}, unit}; }

std::string FrameText(std::string_view stream) {
  // The converter's schema is shared and other tests replace it, so it is set anew before each
  // conversion.
  DataConvert::ConvertData = DemoSchema();
  return std::string(DataConvert::ToLua("ViewFrameData", platform::Inflate(stream)));
}
platform::Shared<NetTextBattleData> ReportIn(std::string_view stream) {
  const std::string bytes = platform::Inflate(stream);
  platform::Reader reader(bytes);
  return TextBattle::SerializeableHelper::Deserialize<NetTextBattleData>(reader);
}
// Each event as "id@frame:sender".
std::string EventsIn(std::string_view stream) {
  std::string text;
  // The init statement owns the report for the length of the loop; otherwise the list would belong
  // to a temporary that can be gone before the first event is read.
  for (const auto report = ReportIn(stream); const auto& event : report->ALLParseDatas) {
    text += std::to_string(event->DataLogicId) + "@" + std::to_string(event->StatisticsFrame) + ":" +
            std::to_string(event->SenderUUID) + " ";
  }
  return text;
}

TEST(ViewStream, TellsWhatViewsNeedOfEachFrame) {
  Arena arena;
  ZRBattle& battle = arena.Build();
  ViewExtraManager& view = *battle.New<ViewExtraManager>(battle);
  std::string heard;
  battle.Scene->AddEvent(EBattleEvent::BattleFrameData,
                         [&](EventArgs args) { heard += FrameText(args[0].Get<std::string>()); });

  for (auto events : {Events(Marker(1)), Events(RoundStartData(), RoundStartData())})
    view.ParseOneFrameData(events);
  auto events = Events(Death(1, 0), Death(2, 0), Marker(2));
  view.ParseOneFrameData(events);
  // Deaths mean nothing to the view, so no frame is sent or kept. Parsing still reorders the
  // caller's own list: the marker, last of three, now stands first with death 1 behind it.
  EXPECT_TRUE(events[0].As<BattleFrameData>() && events[1].Base().DataLogicId == 1);
  EXPECT_EQ(heard, "");
  EXPECT_FALSE(view.GetLastFrameData());

  events = Events(OpeningProcessStartData(), Marker(12), RoundStartData{{}, 2}, Marker(13), Death(1, 0),
                  HeroRageChangeData{{}, 5, 1.5, 100}, HeroSkillCastData{{}, -1, 101},
                  CooperationSkillCastData{{}, 6, 7, 1}, CooperationSkillChargeData{{}, 6, 8, 9},
                  BossInfoChangeData{{}, 1LL << 40, 3, 4}, RoleResurrectData{{}, 2, 30, 1LL << 33});
  view.ParseOneFrameData(events);
  // The first of the two markers gives the frame, 12. Neither markers nor the death take a number,
  // so the resurrection, last of eleven events, is record 7. The values 1 << 40 and 1 << 33 must
  // come through in full 64 bits.
  EXPECT_EQ(heard,
            "return {15,12,{{17,0},{19,1,2},{21,2,5,1.5,100},{22,3,-1,101},{23,4,6,7,1},{24,5,6,8,9},"
            "{25,6,1099511627776,3,4},{26,7,2,30,8589934592}}}");
  EXPECT_EQ(FrameText(view.GetLastFrameData()), heard);
  // One frame is kept so far: an index past the end gives nothing, while a negative one throws.
  EXPECT_FALSE(view.GetFrameDataByIndex(1));
  EXPECT_THROW(view.GetFrameDataByIndex(-1), std::out_of_range);
  EXPECT_EQ(FrameText(view.GetOneFrameData(platform::Make<ViewFrameData>().Get())), "return {15,0,{}}");

  events.clear();
  EXPECT_EQ(ErrorOf([&] { view.ParseOneFrameData(events); }), "数据为空或者没有帧数据");
}

TEST(TextReport, PutsEventsBehindTheirCauses) {
  Arena arena;
  TextBattleManager& text = *arena.Build().New<TextBattleManager>(*arena.battle);
  auto events = Events(Death(1, 0), Marker(4), Death(2, 5), Death(3, 1), RoundStartData(), Death(4, 1));
  text.ParseOneFrameData(events);
  events = Events(Marker(9), Death(5, 3), Death(4, 1, 8));
  EXPECT_EQ(EventsIn(text.GetOneFrameData(events)), "5@9:0 4@9:8 ");
  events = Events(Marker(10));
  EXPECT_EQ(EventsIn(text.GetOneFrameData(events)), "");

  const auto [name, bytes] = text.GetResult();
  EXPECT_EQ(name, "TextBattle");
  // Event 3 names 1 as its cause and moves up behind it, past 2; 5 goes behind 3 in the same way.
  // Event 4 came in both frames and stands once, with the later frame 9 and sender 8. Event 2
  // names 5, which had not come yet, and is not moved afterwards.
  EXPECT_EQ(EventsIn(bytes), "1@4:0 3@4:0 5@9:0 4@9:8 2@4:0 ");
  EXPECT_EQ(ReportIn(bytes)->RunTime, 9);
  EXPECT_TRUE(ReportIn(bytes)->AtkFightRolesData) << "empty, not absent";

  text.RecordRoleData(arena.A());
  EXPECT_THROW(text.RecordRoleData(arena.A()), std::invalid_argument);
  // Init drops the recorded roles as well as the events, so the same role is accepted again.
  text.Init();
  text.RecordRoleData(arena.A());
  EXPECT_EQ(EventsIn(text.GetResult().bytes), "");
}

TEST(TextReport, AnEffectWithoutARowHasNoSentence) {
  Arena arena;
  TextBattleManager& text = *arena.Build().New<TextBattleManager>(*arena.battle);
  const auto effect = [](int id, int row) { return BaseEffectData{{{id}}, 0, 0, {}, row}; };
  // Row 1 gives the sentences 1, 2 and 3 for the start, the end and the damage. Row 999 does not
  // exist, and its event stays in the report with the sentence 0.
  auto events = Events(Marker(0), EffectStartData{effect(1, 1)}, EffectEndData{effect(2, 1)},
                       DamageEffectCauseDamageData{effect(3, 1)}, EffectStartData{effect(4, 999)});
  std::vector<int> sentences;
  for (const auto report = ReportIn(text.GetOneFrameData(events)); const auto& event : report->ALLParseDatas)
    sentences.push_back(event->TextId);
  EXPECT_EQ(sentences, (std::vector{1, 2, 3, 0}));
}

TEST(TextReport, ABattleThatIsShownHasOneUnasked) {
  Arena arena;
  arena.Attacker(Arena::kFighter);
  ZRBattle* battle = &arena.Build();
  ASSERT_EQ(battle->ExtraFunctions.size(), 2);
  for (battle->Start(); !battle->IsEnd;) battle->Update(1);
  EXPECT_FALSE(battle->ExtraFunctions[0]->GetResult().name);
  const auto report = ReportIn(battle->ExtraFunctions[1]->GetResult().bytes);
  EXPECT_EQ(report->DefFightRolesData[0]->Name, battle->Defensers[0][0]->Name);
}

TEST(Recording, AgreesWithTheFightAndLoadsInLua) {
  platform::OpenScripts();
  // Compiled once and run for each frame, whose text it reads from the global chunk. The inner
  // assert reports text that does not parse, the outer one a missing tag 15.
  const auto load = platform::CompileScript("assert(assert(load(chunk, 'c', 't', {}))()[1] == 15)", "check");
  for (const char* name : {"waves.json", "boss.json", "arsenal.json"}) {
    SCOPED_TRACE(name);
    HeadlessBattle run(DemoBattleRows(), *DemoBattle(name), HeadlessBattle::Summary::Off);
    const Recording recording(run.Battle());
    std::vector<std::array<float, 3>> seen, told;  // frame, unit, damage
    for (BattleRole* chief : run.Battle().Scene->AllChiefs) {
      chief->AddEvent(EBattleRoleEvent::RoleDamaged, [&, chief](EventArgs args) {
        // While damage is dealt, Frame is one ahead of the number that the report stores, so 5 is
        // compared as 4; the clamp keeps 0 from becoming -1.
        seen.push_back(
            {float(std::max(0, run.Battle().Frame - 1)), float(chief->UUID), args[2].Get<float>()});
      });
    }
    run.Finish();

    for (const auto report = ReportIn(recording.Report()); const auto& event : report->ALLParseDatas)
      if (const auto* blow = dynamic_cast<NetDamageEffectCauseDamageData*>(event.Get()))
        told.push_back({float(blow->StatisticsFrame), float(blow->TargetUUID), blow->RemoveHp});
    for (auto* blows : {&seen, &told}) std::erase_if(*blows, [](auto blow) { return !blow[2]; });  // dodges
    // Two empty lists would be equal as well, so a minimum of blows is demanded.
    EXPECT_GT(told.size(), 20);
    EXPECT_EQ(told, seen);
    EXPECT_EQ(ReportForPeople(recording.Report()).find(" #"), std::string::npos) << "a unit has no name";

    const std::string file = recording.Frames();
    EXPECT_GT(SplitFrames(file).size(), 5);
    for (const std::string_view frame : SplitFrames(file)) {
      platform::ScriptTable::Globals().Set("chunk", FrameText(frame));
      EXPECT_NO_THROW(load());
    }
  }
  platform::CloseScripts();
}

}  // namespace
