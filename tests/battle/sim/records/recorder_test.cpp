/*
 * Checks what the battle's recorder reports after real blows, kills and heals: entries per hero
 * and soldier, totals per side, and the same result as Lua reads it. Most tests set up an arena,
 * start it, give effects to chosen units and run one frame before reading the result. The last
 * test covers the editor's recorder, which notes skill casts and the number of units they hit.
 */
#include "battle/sim/records/recorder.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "battle/arena.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"

namespace BattleSystem {
namespace {

// Ids of effects, except kOtherPost, which is a unit's row. 7, 8 and 9 must match the rows below;
// 1 is not among them and comes with the arena.
constexpr int kBlow = 1, kDeadlySkill = 7, kHeal = 8, kOtherPost = 9;

Arena::Rows Rows() {
  return {{"DamageEffectConfig", R"({"id": 7, "ExFactor": 50, "AttackType": "StrengthSkill"})"},
          {"HealEffectConfig", R"({"id": 8, "FixedHeal": 40})"},
          {"BattleRoleConfig", R"({"id": 9, "MoveSpeed": 0})"}};
}

// Runs the frame before taking the result. Callers read a unit's health after this call, so that
// both describe the same moment.
BattleResult ResultAfterAFrame(Arena& arena) {
  arena.Step();
  return arena.battle->BattleRecorder->GetResult();
}

TEST(Recorder, CountsBlowsAndKillsForUnitsAndSides) {
  Arena arena(Rows());
  arena.Attacker(Arena::kPost, 3);
  arena.Attacker(kOtherPost, 4).SoldierType = int(EArmsType::Soldier_1);
  arena.Defender();
  FightRoleData& soldiers = arena.Defender(kOtherPost, 1);
  soldiers.SoldierType = int(EArmsType::Soldier_5);
  soldiers.Level = 12;
  arena.Start();
  // The two strikes cross the kinds: a soldier hits a hero, and a hero kills a soldier. Totals
  // that confused striker and victim would not match.
  arena.Give(arena.D(0), kBlow, arena.A(1));
  arena.Give(arena.D(1), kDeadlySkill, arena.A(0));
  const BattleResult result = ResultAfterAFrame(arena);

  const auto blow = std::int64_t(1000 - arena.D(0).Get(ERoleProperty::Hp));
  // With a blow of 0 the sums below could not show whether the soldier's share is counted.
  ASSERT_GT(blow, 0);
  const BattleCampAllRecorder &dealt = result.atk_all_recorder, &taken = result.def_all_recorder;
  // Damage dealt is split by the kind of the striker: 1000 from the hero and the blow from the
  // soldier.
  EXPECT_EQ(std::tuple(dealt.total_damage, dealt.total_hero_damage, dealt.total_soldier_damage),
            std::tuple(1000 + blow, 1000, blow));
  // Damage taken is split by the kind of the victim, so the same two numbers change places.
  EXPECT_EQ(std::tuple(taken.total_hit_damage, taken.total_hero_hit_damage, taken.total_soldier_hit_damage),
            std::tuple(1000 + blow, blow, 1000));
  // Place 3 is reported as pos 4, counted from 1. The one kill appears twice, as skill_kill for
  // how it was done and as soldier_kill for who fell.
  EXPECT_EQ(
      platform::ToJson(result.atk_hero_recorder),
      R"([{"sid":1,"lv":1,"damage":1000,"curevalue":0,"hit_damage":0,"isdead":0,"dead_num":0,"stage":1,)"
      R"("hp":10000000,"real_max_hp":10000000,"max_hp":10000000,"pos":4,)"
      R"("release_skill":0,"skill_kill":1,"hero_kill":0,"soldier_kill":1}])");
  const BattleRoleResult& fallen = result.def_soldier_recorder.at(0);
  EXPECT_EQ(std::tuple(fallen.isdead, fallen.dead_num, fallen.hit_damage, fallen.hp),
            std::tuple(1, 9, 1000, 0));
}

TEST(Recorder, UnitsOfOneRowShareTheFirstOnesNumbersButSoldiersDieAlone) {
  Arena arena(Rows());
  // With no arms type the attacker belongs to neither list, and its damage is missing from the
  // side's total as well.
  arena.Attacker().SoldierType = int(EArmsType::None);
  for (int place = 0; place < 2; ++place) arena.Defender(Arena::kPost, place);
  for (int place = 2; place < 4; ++place)
    arena.Defender(kOtherPost, place).SoldierType = int(EArmsType::Soldier_1);
  arena.Start();
  // Strikes the second unit of each pair, so that anything booked on the first one must come from
  // their shared row.
  arena.Give(arena.D(1), kDeadlySkill, arena.A());
  arena.Give(arena.D(3), kDeadlySkill, arena.A());
  const BattleResult result = ResultAfterAFrame(arena);

  const auto &heroes = result.def_hero_recorder, &soldiers = result.def_soldier_recorder;
  // The second hero was killed, but death and damage stand on the first one's entry. Its hp is
  // still its own: an unhurt 1000, reported as 10000000.
  EXPECT_EQ(std::tuple(heroes[0].isdead, heroes[0].hit_damage > 0, heroes[0].hp), std::tuple(1, true, 1e7));
  EXPECT_EQ(std::tuple(heroes[1].isdead, heroes[1].hit_damage > 0, heroes[1].hp), std::tuple(0, false, 0));
  // For soldiers just the damage goes to the first entry; the death stays with the soldier that
  // fell.
  EXPECT_EQ(std::tuple(soldiers[0].isdead, soldiers[0].hit_damage > 0), std::tuple(0, true));
  EXPECT_EQ(std::tuple(soldiers[1].isdead, soldiers[1].hit_damage > 0), std::tuple(1, false));
  EXPECT_TRUE(result.atk_hero_recorder.empty() && result.atk_soldier_recorder.empty()) << "it is of no kind";
  EXPECT_EQ(result.atk_all_recorder.total_damage, 0);
}

TEST(Recorder, OnlyHealingSpellsCountAsHealing) {
  Arena arena(Rows());
  arena.Attacker();
  // Starts at 500 so that there is room to heal, and health above 500 is what the spell restored.
  arena.Attacker(kOtherPost, 1).Hp = Fixed(500);
  arena.Start();
  BattleRole& patient = arena.A(1);
  arena.Give(patient, kHeal, arena.A(0));
  Effect* thief = arena.Give(arena.D(), kBlow, patient);
  // Raised by hand with a damage effect as the source, so these 77 must not appear in curevalue.
  patient.Raise(EBattleRoleEvent::RoleHealed, &patient, thief, std::int64_t(77));
  const BattleResult result = ResultAfterAFrame(arena);

  const double healed = patient.Get(ERoleProperty::Hp) - 500;
  ASSERT_GT(healed, 0);
  EXPECT_EQ(result.atk_hero_recorder[0].curevalue, healed);
  EXPECT_EQ(result.atk_all_recorder.total_curevalue, healed);
  EXPECT_EQ(result.atk_all_recorder.total_hero_curevalue, healed);
}

TEST(Recorder, ScriptsReadTheResult) {
  Arena arena;
  arena.Attacker(Arena::kFighter);
  // The script checks the winner and the frame count, so the battle has to be over first.
  arena.StepUntil([&] { return arena.battle->IsEnd; });
  platform::OpenScripts();
  platform::ScriptTable::Globals().Set("battle", arena.battle.Get());
  // Lists from C++ keep their index from 0 in Lua, and pairs goes through the 16 fields in the
  // order of the JSON above. '0sid2' is therefore index 0, key sid, value 2.
  EXPECT_NO_THROW(platform::RunScript(R"(
    local result = battle.BattleRecorder:GetResult()
    assert(result.winner == 0 and result.frames == battle.Frame and result.maxFrames == 5400)
    assert(result.atk_all_recorder.total_damage == 1000 and #result.atk_soldier_recorder == 0)
    assert(result.atk_hero_recorder[0].hero_kill == 1 and result.def_hero_recorder[0].isdead == 1)
    local walked = {}
    for index, unit in pairs(result.atk_hero_recorder) do
      for key, value in pairs(unit) do walked[#walked + 1] = index .. key .. value end
    end
    assert(#walked == 16 and walked[1] == '0sid2' and walked[16] == '0soldier_kill0')
  )"));
  // Comes while the arena still exists, as the script's global refers to its battle.
  platform::CloseScripts();
}

TEST(Recorder, TheEditorSeesWhomEachShapedSkillHit) {
  // One behavior that casts two skills, 1 and then 5. Just the second has a circle as its shape.
  Arena arena({{"BattleBehaviorConfig",
                R"({"id": 2, "Duration": 1, "Cd": 0, "times": [0.01, 0.05], "battleSkills": [1, 5]})"},
               {"CircleSkillConfig", R"({"id": 5, "MaxHitCount": 9})"}});
  arena.Attacker().ActiveSkill = Arena::Skill(Arena::kSuperSkill);
  arena.Defender();
  for (int place = 1; place < 3; ++place)
    arena.Defender(Arena::kPost, place).SoldierType = int(EArmsType::Soldier_2);
  // Created between Build and Start, so that it is in place before anything is cast.
  EditorBattleRecorder& editor = *arena.Build().New<EditorBattleRecorder>();
  editor.AddRoleRecorder(arena.A());
  editor.AddRoleRecorder(arena.D(1));
  arena.Start();
  arena.A().DoBehavior(arena.A().RoleBehaviors[EBehaviorType::SuperSkill]);
  arena.Step(5);

  // Two units were added but one recorder exists: the soldier D(1) gets none.
  ASSERT_EQ(editor.RoleRecorders.size(), 1u);
  // The circle reaches all three defenders, within its limit of 9, and counts one hero apart from
  // two soldiers. Skill 1 leaves no record.
  EXPECT_EQ(platform::ToJson(editor.RoleRecorders[0]->SkillCasterRecords),
            R"([{"Type":"BattleSystem.CircleSkill","Frame":2,"SkillId":5,"HitNum":1,"HitSoldierNum":2}])");
  // Counts the behavior once, although it cast two skills.
  EXPECT_EQ(arena.battle->BattleRecorder->GetResult().atk_hero_recorder[0].release_skill, 1);
}

}  // namespace
}  // namespace BattleSystem
