#include <gtest/gtest.h>

#include "battleview/runtime/script_utilities.h"
#include "battleview/runtime/view_tools.h"
#include "game/battleview/shown_battle.h"
#include "platform/gpu/collider.h"
#include "platform/gpu/renderer.h"

namespace {

using namespace BattleNew;
using platform::SceneObject;

TEST(BattleScripts, BuildRecordsAndAskSmallQuestions) {
  ShownBattle shown;
  shown.Open();
  const auto hill = SceneObject::Create("hill");
  hill->SetPosition({500, 3, 700});
  hill->Add<platform::BoxCollider>();
  shown.Lua(R"(
    local Battles, Tools, Utils = CS.BattleNew.BattleAmbrelCallLua, CS.BattleLuaCallAmbrel, CS.BattleNew.BattleNewUtils
    local none = Battles.SimCreateSCFightRoleDataArr(0)
    local two = Battles.SimAddSCFightRoleData(Battles.SimAddSCFightRoleData(none, 3), 5)
    assert(#two == 2 and two[1].PositionIndex == 5)
    assert(Battles.SimAddSCFightRoleData(two, 3) == two and Battles.SimRemoveSCFightRoleData(two, 4) == two)
    local one = Battles.SimRemoveSCFightRoleData(two, 3)
    assert(one ~= two and #one == 1 and one[0].PositionIndex == 5)

    local Army = CS.BattleNew.EShowArmyType
    assert(Utils.GetArmyNum(Army.None) == 0 and Utils.GetArmyNum(Army.Chief) == 4 and Utils.GetArmyNum(Army.All) == 12)
    local turned = Utils.LuaRotatePoint({3.9, 1}, {1, 1}, 90)
    assert(turned[0] == 1 and turned[1] == 3)
    local heads = CS.BattleNew.FormationHeroSoldierNum()
    heads.ownnerHeroNum, heads.ownnerSoldierNum, heads.enemySoldierNum = 2, {5, 6, 7}, {1, 2}
    assert(heads:GetAllSniperSoldierNum() == 7 and heads:GetAllFlamSoldierNum() == 0 and heads:GetAllHeroSoldierNum() == 23)
    local env = Battles.CreateBattleEnv()
    env.ConvertDic[0], env.ConvertDic[1] = 9, 1 << 40
    assert(env:GetConfigId(1) == 1 << 40 and env.ConvertDic[0] == 9)
    env.GetConfigIdFunc = function(key) return key end
    assert(env:GetConfigId(258) == 2 and CS.BattleNew.PreloadNames.RoleBox == 'RoleBox')
    assert(CS.BattleNew.LocalBattleSimulator({ConvertDic = {[7] = 12}, other = 1}).Env:GetConfigId(7) == 12)
    local taken, why = pcall(function() env.ConvertDic = {['1'] = 100} end)
    assert(not taken and why:find('ConvertDic: a whole number expected as a key, got "1"'), why)
    assert(CS.BattleNew.LocalBattleSimulator({GetConfigIdFunc = env.GetConfigIdFunc}).Env:GetConfigId(3) == 3)
    manager.Battle:GetExternalAction(nil)
    manager.Battle:GetExternalAction(manager.Battle:GetActionInfos())

    assert(Tools.GetTerrainHight(CS.platform.Vec3(500, 700, 0)) == 3.5 and Tools.GetTerrainHight(CS.platform.Vec3(500, 0, 700)) == 0)
    assert(Tools.GetUILayerTrans(4).name == 'TopLayer' and Tools.SceneLayer.name == 'SceneLayer' and not Tools.GetUILayerTrans(5))
    assert(Tools.GetSystemType(manager.Battle, 'BattleSystem.ZRBattle') and not Tools.GetSystemType(manager.Battle, 'BattleSystem.Battle'))
    assert(Tools.GetTypeIsParent(manager.Battle, 'BattleSystem.Battle'))
    assert(select(2, pcall(Tools.GetSystemType, nil, 'BattleSystem.Battle')):find('typeA or typeB is null'))
    assert(Tools.StringToWrapMode('Loop') == 2 and not pcall(Tools.StringToWrapMode, 'loop'))
    assert(not Tools.LuaTableToSCBattleData() and Tools.PlaySoundWithConfigID(1, 1) == '')
    local played
    BattleManager = {Instance = {scBattleData = {battleId = 12}}, PlaySoundWithConfigID = function(id) played = id end}
    assert(Tools.LuaTableToSCBattleData().battleId == 12 and Tools.PlaySoundWithConfigID(5, 1) == '' and played == 5)
    assert(CS.BattleNew.GlobalTools.uiCamera ~= CS.BattleNew.GlobalTools.sceneCamera)

    local x, y, z = manager:GetAtkPointWorldPos(1)
    local point = manager.BattleConfig.BattlePoints.AtkPoints[0][1]
    assert(x == point[0] and z == point[1] and math.abs(y - 0.1) < 1e-6 and not manager:CheckIsSLGBattle())

    assert(not Tools.PlayEffect('Battle/Effects/dust', nil, nil, error))
    holder = Tools.PlayEffect('Battle/Effects/dust', nil, CS.platform.SceneObject.Find('hill'), function(effect)
      print(('dust at %d under %s'):format(effect:Position().x, effect:Parent().name))
    end)

    local Callbacks = CS.BattleNew.Callbacks
    local player, ended = manager.BattlePlayer, 0
    player.ActionCompleted = function() ended = ended + 1 end
    for use = 1, 2 do -- the pool still hears of it, too
      local clip = CS.BattleNew.BattleAmbrelCallLua.SpawnLuaAction(manager, true, true)
      player:AddClip(clip, true)
      clip:Complete()
      assert(ended == use and (used or clip) == clip)
      used = clip
      manager.OnUpdate()
    end

    steps, fired = 0, ''
    local function count() steps = steps + 1 end
    manager.OnUpdate = Callbacks.Combine(manager.OnUpdate, count)
    manager:StartRoutine(function() fired = fired .. 'r'; return #fired < 2 end)
    manager:StartRoutine(coroutine.wrap(function() coroutine.yield() waited = true end))
    manager:StartRoutine(coroutine.wrap(function() coroutine.yield(false) fired = 'after the end' end))
    manager:StartRoutine(coroutine.wrap(function()
      coroutine.yield(manager.Battle.ChiefAttackers)
      finished = true
      return coroutine.running()
    end))
    manager.Timer:Delay(0.04, true, function()
      fired = fired .. 'u'
      manager.OnUpdate = Callbacks.Remove(manager.OnUpdate, count)
    end)
    manager.Timer:Delay(0.1, 'd', function(data)
      manager.Timer:Repeate(0.001, 1, {word = data}, function(table) fired = fired .. table.word end)
    end)
    manager:BattleStart())");
  shown.Step(10);
  shown.Lua("assert(steps == 3 and fired == 'rrud' and waited and finished, steps .. fired)");
  EXPECT_EQ(shown.log.Count(platform::LogKind::Exception), 0) << shown.log.Text();
  shown.RunUntilLogged("dust at 500 under Battle/Effects/dust");
}

TEST(BattleEffects, AreDrawnAboveTheCanvasOfTheirParent) {
  platform::App app;
  const auto parent = SceneObject::Create("parent"), effect = SceneObject::Create("effect", parent);
  const auto mesh = SceneObject::Create("mesh", effect)->Add<platform::MeshRenderer>();
  mesh->sortingOrder = 2;
  const auto layers = effect->Add<BattleEffectComponent>();
  const auto orderWhenShownAgain = [&] {
    effect->SetActive(false);
    effect->SetActive(true);
    return mesh->sortingOrder;
  };
  layers->AutoAddSortlayer(3);
  layers->AutoGetSortlayerComponent();
  EXPECT_EQ(orderWhenShownAgain(), 5);
  parent->Add<platform::Canvas>()->sortingOrder = 100;
  EXPECT_EQ(orderWhenShownAgain(), 105);
  EXPECT_EQ(orderWhenShownAgain(), 105);

  const auto sorter = effect->Add<BattleSortLayer>();
  sorter->SortLayer = 9;
  sorter->GetMeshRenderers();
  sorter->SetSortingOrder();
  EXPECT_EQ(mesh->sortingOrder, 9);
}

}  // namespace
