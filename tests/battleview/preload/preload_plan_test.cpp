// The battle manager's plan of what to preload, as scripts ask for it.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "battle/arena.h"
#include "battleview/runtime/clips/clip_test.h"

namespace {

// Behavior 21 reaches view effects by several routes: its own list, skill 30 with effect 40 (12
// and 13), and bullet 50 (10), whose EndArray leads through skill 31 to effect 41 (15). The ids 99
// and 999 have no row, and neither has the behavior 22 that a test asks for.
Arena::Rows Rows() {
  Arena::Rows rows = {
      {"BattlePreloadConfig",
       R"({"id": 1, "Name": "RoleBox", "AssetPath": "box", "UsePool": true, "PreloadCount": 6})"},
      {"BattleBehaviorConfig", R"({"id": 20, "BehaviorEffect": [10, 11, 14, 10], "battleSkills": []})"},
      {"BattleBehaviorConfig", R"({"id": 21, "BehaviorEffect": [11, 14, 99], "battleSkills": [30]})"},
      {"TargetLockSkillConfig", R"({"id": 30, "Effects": [40], "Bullets": [50]})"},
      {"TargetLockSkillConfig", R"({"id": 31, "Effects": [41]})"},
      {"CircleSkillConfig", R"({"id": 32, "AoeEffectId": 13})"},
      {"BattleBehaviorConfig", R"({"id": 23, "battleSkills": [32]})"},
      {"DamageEffectConfig", R"({"id": 40, "StartEffect": 12, "EndEffect": 13})"},
      {"DamageEffectConfig", R"({"id": 41, "ContinueEffect": 15})"},
      {"TrackBulletConfig", R"({"id": 50, "StartEffect": 10, "EndArray": [31]})"},
      {"CooperationSkillConfig", R"({"id": 60, "Effects": [999, 41]})"},
      {"BattleStatusEffectConfig", R"({"id": 1, "StatusEnum": "Stun", "EffectID": 15})"}};
  // Type 3, for example, gives id 13, path "fx3" and "EffectType_3", so a path in a plan tells
  // both the row and the type. The doubled braces are fmt's way to write a single one.
  for (int type = 0; type <= 5; ++type) {  // view effect 10 + type shows "fx<type>"
    rows.emplace_back("BattleEffectViewConfig",
                      fmt::format(R"({{"id": {}, "EffectPath": "fx{}", "PreloadEffectType": "{}"}})",
                                  10 + type, type, type ? fmt::format("EffectType_{}", type) : "CommonType"));
  }
  return rows;
}

// The registry is reset in the destructor's body, which runs before arena is destroyed and before
// ClipTest's destructor takes the manager down.
struct PreloadPlan : ClipTest {
  ~PreloadPlan() override { arena.registry->Reset(); }
  Arena arena{Rows(), true};
};

// What is added before the first collecting is dropped, and each collecting starts both lists
// afresh. Common effects are sized by use: behavior 20 names 10 twice and is asked for 5 times, so
// fx0*10, while bullet 50 under behavior 21 gives fx0*7. fx4 is 3 with or without head counts;
// fx1, fx2, fx3 and fx5 depend on them. fx1, fx2 and fx3 get one entry however many rows lead to
// them, but fx0, fx4 and fx5 get a new one for each source.
TEST_F(PreloadPlan, SizesEachEffectByItsType) {
  Lua(R"(
    local function expect(wanted)
      local entries = {}
      for _, entry in pairs(manager:GetPreloadSettingInfo()) do
        assert(entry.poolType == "Battle" and entry.mode == 0)
        table.insert(entries, entry.resPath .. "*" .. entry.preloadAmount)
      end
      assert(table.concat(entries, " ") == wanted, table.concat(entries, " "))
    end
    manager:AddPreloadInfo(10, 1, 1)
    manager:AddDiscardPreloadSettingInfo("too early")
    expect("")
    assert(#manager:GetDiscardPreloadSettingInfo() == 0)

    manager:CollectingPreloadAsset(1, nil, {[20] = 1}, {[41] = 1}, nil)
    expect("box*6 fx0*2 fx1*0 fx4*3 fx5*0 fx5*0") -- nobody has been counted
    manager:AddDiscardPreloadSettingInfo("old")
    assert(manager:GetDiscardPreloadSettingInfo()[0] == "old")

    local heads = CS.BattleNew.FormationHeroSoldierNum()
    heads.ownnerHeroNum, heads.enemyHeroNum = 2, 4
    heads.ownnerSoldierNum, heads.enemySoldierNum = {4, 4, 7, 5}, {5, 0, 2}
    manager:SetHeroSoldierNum(heads)
    manager:CollectingPreloadAsset(1, "field", {[20] = 5, [21] = 7, [22] = 1}, {[40] = 2}, {[60] = 1})
    expect("field*1 box*6 fx0*10 fx1*9 fx4*3 fx4*3 fx2*5 fx3*16 fx0*7 fx5*13 fx5*13 fx5*13")
    assert(#manager:GetDiscardPreloadSettingInfo() == 0))");
  Errors();  // drops the errors about missing rows
}

// Behavior 23 leads to fx3 only through AoeEffectId, and fx5 comes from the status row, which no
// caller asked for. The hotfix then replaces the whole method: its body clears nothing, so
// "mended4" (the path joined with the count 4) lands behind the entries of the call before.
TEST_F(PreloadPlan, HasTheEffectsOfAreasAndOfEveryStatus) {
  Lua(R"(
    local function paths()
      local paths = {}
      for _, entry in pairs(manager:GetPreloadSettingInfo()) do table.insert(paths, entry.resPath) end
      return table.concat(paths, " ")
    end
    manager:CollectingPreloadAsset(1, nil, {[23] = 1}, nil, nil)
    assert(paths() == "box fx3 fx5", paths())

    lumo.hotfix(CS.BattleNew.BattleManager, "CollectingPreloadAsset", function(self, _, scenePath, behaviors)
      self:AddPreloadSettingInfo(scenePath .. behaviors[23], 1, 0, "Battle")
    end)
    manager:CollectingPreloadAsset(1, "mended", {[23] = 4}, nil, nil)
    assert(paths() == "box fx3 fx5 mended4", paths()))");
}

// The 7 already in the list has to survive, as the walk appends. Effect 40 adds 12 0 13 and effect
// 41 adds 0 15 0; bullet 50 adds only what its EndArray leads to, not its own 10. The behavior's
// ids come last, 99 included, though it has no row. An id of 0 or a nil row adds nothing. Since
// Errors() is not called here, the fixture also checks that none of this logs an error.
TEST_F(PreloadPlan, AppendsTheIdsOfAWalkToTheScriptsList) {
  Lua(R"(
    local function row(group, id) return CS.TolvekCore.ConfigManager2.GetTableRow(group, id, true) end
    for _, case in ipairs {
      {"BehaviorID", 21, "7 12 0 13 0 15 0 11 14 99"},
      {"SkillID", 30, "7 12 0 13 0 15 0"},
      {"SkillCfg", row("BattleSkillConfig", 31), "7 0 15 0"},
      {"BulletID", 50, "7 0 15 0"},
      {"BulletCfg", row("BulletConfig", 50), "7 0 15 0"},
      {"EffectID", 40, "7 12 0 13"},
      {"EffectCfg", row("BattleEffectConfig", 41), "7 0 15 0"},
      {"EffectID", 0, "7"},
      {"SkillCfg", nil, "7"},
    } do
      local ids = {7}
      manager["CollectedEffectIDBy" .. case[1]](manager, case[2], ids)
      assert(table.concat(ids, " ") == case[3], case[1] .. ": " .. table.concat(ids, " "))
    end)");
}

}  // namespace
