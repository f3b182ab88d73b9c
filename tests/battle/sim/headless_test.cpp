#include "battle/sim/headless.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "battle/sim/external_actions.h"
#include "battle/sim/units/chiefs.h"
#include "core/text.h"
#include "support/caught_game_log.h"
#include "support/demo_battles.h"

using namespace BattleSystem;
using platform::Make;
using Summary = HeadlessBattle::Summary;

namespace {

struct Pinned {
  const char* file;
  std::int32_t winner, frames;
  std::uint64_t checksum;
  Summary summary = Summary::Summed;
};

// Replays and the server rely on these checksums, in every build and on every processor. When one moves,
// write the battle's summary before and after (./run --battle FILE --summary OUT) and ask
// build/first_difference.
constexpr Pinned kPinned[] = {
    {"skirmish.json", 0, 702, 0x1515632c5aaa9bd1},
    {"skirmish.term", 0, 702, 0x1515632c5aaa9bd1},
    {"waves.json", 0, 863, 0xb04cc79ef4c6a88e},
    {"boss.json", 0, 712, 0xc0fd569e73b97962},
    {"stalemate.json", 1, 3601, 0x0be1415e378104ee},
    {"by_hand.json", 0, 506, 0x879aad06506b34dd},
    {"arsenal.json", 0, 770,
     0x1435a21c8fa4fd65},  // arsenal and giant together use every kind of effect, skill and bullet
    {"giant.json", 0, 1279, 0xdbce788ed5f29ec0},
    {"shown.json", 0, 1554, 0x24f4ff32f8aae31b},
    {"bench.json", 1, 5401, 0xc7c38da6f905a8f7, Summary::Off},  // its summary has gigabytes
};

TEST(DemoBattles, ComeOutAsPinned) {
  for (const Pinned& pinned : kPinned) {
    SCOPED_TRACE(pinned.file);
    CaughtGameLog log;
    HeadlessBattle run(DemoBattleRows(), *DemoBattle(pinned.file), pinned.summary);
    run.Finish();
    EXPECT_EQ(run.Battle().VictorCamp, pinned.winner);
    EXPECT_EQ(run.Battle().Frame, pinned.frames);
    EXPECT_EQ(run.Checksum(), pinned.checksum) << run.Report();
    EXPECT_EQ(log.text.find("Error"), std::string::npos) << log.text;  // such as for a kind that nobody makes
  }
}

// An effect that outlives its unit's death must end itself: until then the unit counts as alive.
TEST(DemoBattles, EndBeforeTheirTimeIsUpWhoeverActsAfterHisDeath) {
  for (const std::string passive : {"5406", "5411"}) {
    const std::string file = TolvekCore::Replace(DemoBattleFile("skirmish.json"), R"("skillInfo": [])",
                                                 R"("skillInfo": [[)" + passive + ", 1]]");
    HeadlessBattle run(DemoBattleRows(), *ReadBattleRecord(file), Summary::Off);
    run.Finish();
    EXPECT_LT(run.Battle().Frame, 1500) << passive;
  }
}

TEST(HeadlessBattle, ChecksumSeesTheLastBitOfAPosition) {
  const auto after = [](bool nudged) {
    HeadlessBattle run(DemoBattleRows(), *DemoBattle("stalemate.json"));
    double& x = run.Battle().Attackers[0]->Position.x;
    if (nudged) x = std::nextafter(x, 1.0);
    run.Step();
    return run.Checksum();
  };
  EXPECT_NE(after(true), after(false));
}

// A player casts whenever a hero's rage is full, and hands over after ten seconds.
TEST(HeadlessBattle, RecordedInputsGiveTheSameBattle) {
  const auto record = DemoBattle("by_hand.json");
  record->orders = {};
  HeadlessBattle played(DemoBattleRows(), *record, Summary::Kept), untouched(DemoBattleRows(), *record);
  for (ZRBattle& battle = played.Battle(); played.Step();) {
    for (const BattleHero* hero : battle.HeroAttackers)
      if (battle.Frame % 20 == 0 && hero->Get(ERoleProperty::Rage) >= 1000)
        battle.DoExternalAction(Make<CastSkillExternalAction>(hero->UUID));
    if (battle.Frame == 300) battle.DoExternalAction(Make<AutoFightExternalAction>(true));
  }
  untouched.Finish();
  EXPECT_NE(untouched.Checksum(), played.Checksum());

  const auto inputs = played.Battle().GetActionInfos();
  ASSERT_GE(inputs.size(), 3u);
  record->orders.Resize(int(inputs.size()));
  std::ranges::copy(inputs, record->orders.begin());
  TolvekCore::ByteBuffer upload;
  record->ToErlArray().normalWrite(upload);

  HeadlessBattle again(DemoBattleRows(), *ReadBattleRecord(upload.Unread()), Summary::Kept);
  again.Finish();
  EXPECT_EQ(FirstDifference(played.SummaryText(), again.SummaryText()), std::nullopt);
  EXPECT_EQ(again.Checksum(), played.Checksum());
}

TEST(HeadlessBattle, RefusesDamagedRecordsAndSaysWhy) {
  const std::string good = DemoBattleFile("by_hand.json"), term = DemoBattleFile("skirmish.term");
  const auto with = [&](std::string_view from, std::string_view to) {
    return TolvekCore::Replace(good, from, to);
  };
  const std::pair<std::string, const char*> cases[] = {
      {"", "damaged battle record"},
      {"battle", "damaged battle record"},
      {good.substr(0, good.size() / 2), "damaged battle record: bad JSON, line"},
      {term.substr(0, term.size() / 2), "damaged battle record"},
      {with("randomSeed", "randomSead"), "randomSead"},
      {R"({"orders": []})", "fight_data is missing"},
      {R"({"battleId": 1})", "fightRole is missing"},
      {with(R"("orders": [)", R"("orders": [null, )"), "orders[0] is missing"},
      {with(R"("attackRoles1": [)", R"("attackRoles1": [null, )"), "fightRole.attackRoles1[0] is missing"},
      {with(R"("attackRoles1": [)", R"("attackRoles1": [{"sid": 1}, )"),
       "attackRoles1[0].attrInfo is missing"},
      {with(R"("sid": 3)", R"("sid": 333)"), "row 333 of BattleRoleConfig"},
      {with(R"("battleId": 1)", R"("battleId": 9)"), "row 9 of BattleConfig"},
      {with(R"("PositionIndex": 8)", R"("PositionIndex": 80)"), "no place 80 in wave 0 for unit 4"},
      {with(R"("True")", R"("Maybe")"), "can't be read: Maybe"},
  };
  CaughtGameLog log;
  for (const auto& [bytes, complaint] : cases) {
    const std::string& record = bytes;
    const auto fight = [&] { HeadlessBattle(DemoBattleRows(), *ReadBattleRecord(record)); };
    const std::string error = ErrorOf(fight).value_or("no error");
    EXPECT_NE(error.find(complaint), std::string::npos) << complaint << " is not in: " << error;
  }
}

TEST(FirstDifference, NamesLineAndFrame) {
  const std::string start = "当前帧: 7\r\n生命：10\r\n当前帧: 8\r\n";
  EXPECT_EQ(FirstDifference(start, start), std::nullopt);
  EXPECT_EQ(FirstDifference(start + "生命：9\r\nmore", start + "生命：8\r\n"),
            "line 4, in or after frame 8:\n< 生命：9\n> 生命：8\n");
  EXPECT_EQ(FirstDifference("", "a\n"), "line 1:\n< (it has ended)\n> a\n");
}

}  // namespace
