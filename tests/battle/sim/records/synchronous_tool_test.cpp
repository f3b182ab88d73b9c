#include "battle/sim/records/synchronous_tool.h"

#include <gtest/gtest.h>

#include "battle/arena.h"

namespace BattleSystem {
namespace {

// A fighter next to a post that falls at its first blow.
const std::vector<std::string>& Fight(Arena& arena, bool recorded) {
  arena.Attacker(Arena::kFighter);
  arena.Defender().Hp = Fixed(10);
  arena.A().Position = {3, 0};
  arena.battle->IsRecordSettlement = recorded;
  arena.StepUntil([&] { return arena.battle->IsEnd; });
  return arena.battle->BattleRecordListener->Summary();
}

TEST(SynchronousTool, WritesNothingUnlessAsked) {
  Arena arena;
  EXPECT_TRUE(Fight(arena, false).empty());
}

TEST(SynchronousTool, TellsEveryFrameAndWhatEachChiefDoesAndSuffers) {
  Arena arena;
  std::string story;
  for (const std::string& entry : Fight(arena, true)) story += entry.substr(0, entry.find("\r\n")) + "\n";
  EXPECT_EQ(story,
            "Attacker:fighter Behavior End Type：BattleSystem.IdleBehavior\n"
            "Attacker:fighter DoBehavior id：1\n"
            "战斗类型: Duplicate\n"  // frame 1; later entries are short while nothing is drawn
            "当前帧: 2\n当前帧: 3\n当前帧: 4\n当前帧: 5\n当前帧: 6\n当前帧: 7\n当前帧: 8\n"
            "Defender:post Effect Start id：1\n"
            "Defender:post is Damaged value：101\n"
            "Attacker:fighter击杀Defender:post\n"
            "Defender:post Effect End id：1\n"
            "Defender:post Behavior End Type：BattleSystem.IdleBehavior\n"
            "Defender:post DoBehavior Type：BattleSystem.DeathBehavior\n"
            "战斗结束：\n");
}

TEST(SynchronousTool, AnEntryHasThePlaceOfItsUnitAndASnapshotOfAll) {
  Arena arena;
  arena.Build().IsRecordSettlement = true;
  arena.Step(2);
  arena.battle->Random.setSeed(42);
  BattleRole& post = arena.D();
  post.Raise(EBattleRoleEvent::RoleHealed, &post, nullptr, std::int64_t(5'000'000'000));
  const BattleSynchronousTool& tool = *arena.battle->BattleRecordListener;
  EXPECT_EQ(tool.Summary().back(),
            "Defender:post is Healed value：5000000000\r\n"
            "位置：SimpleVector2(5.0000, 0.0000) 方向：SimpleVector2(-1.0000, 0.0000)\r\n"
            "战斗类型: Duplicate\r\n当前帧: 2\r\n随机数种子: 42\r\n" +
                arena.A().GetLogStr() + post.GetLogStr());

  arena.battle->End(0, false);
  const std::size_t entries = tool.Summary().size();
  post.Raise(EBattleRoleEvent::RoleDodge, &post);
  EXPECT_EQ(tool.Summary().size(), entries) << "it has stopped listening";
}

}  // namespace
}  // namespace BattleSystem
