// The pool, the global assets and the scenery.
#include "battleview/scene/muster.h"
#include "battleview/scene/services/global_assets_service.h"
#include "battleview/scene/services/scene_asset_service.h"
#include "platform/gpu/material.h"
#include "presentation/pool/pool_manager.h"

namespace {

using namespace BattleNew::Views::Services;
using platform::RunScript;
using Node = Muster::Node;

TEST(PoolService, AnswersEveryRequestOnce) {
  // meanwhile runs between the request and the loader's answer. Whether the path is empty or
  // unknown, the pool is cleared in between or its limit is reached, the caller must hear back
  // exactly once, with null if there is no instance. The texts are appended, so a second answer
  // would show as a doubled word.
  const struct {
    const char* path;
    std::function<void(Muster&)> meanwhile;
    const char *answers, *error;
  } cases[] = {{"fx1", [](Muster&) {}, "instance", ""},
               {"", [](Muster&) {}, "none", "错误加载资源 path : "},
               {"lost", [](Muster&) {}, "none", "资源: lost"},
               {"fx1", [](Muster& muster) { muster.pool->ClearPoolItem("fx1"); }, "none", ""},
               {"fx1",
                [](Muster& muster) {
                  muster.pool->GetPrefabPool("fx1")->limitInstances = true;
                  muster.pool->GetPrefabPool("fx1")->limitAmount = 0;
                },
                "none", "LIMIT REACHED"}};
  for (const auto& one : cases) {
    Muster muster;
    std::string answers;
    muster.scene->PoolService->BattlePoolSpawn(
        one.path, nullptr, [&](Node instance) { answers += instance ? "instance" : "none"; });
    one.meanwhile(muster);
    muster.Load();
    EXPECT_EQ(answers, one.answers) << one.path;
    EXPECT_NE(muster.Errors().find(one.error), std::string::npos) << one.path;
  }
}

TEST(PoolService, WhatWasCalledOffGoesBackUnannounced) {
  Muster muster;
  std::string arrived;
  PendingSpawns spawns;
  spawns.Spawn(*muster.scene->PoolService, "fx1", nullptr, [&](Node) { arrived += "old"; });
  // Calling off affects the requests made so far; the same object can be used for the next one.
  spawns.CallOff();
  spawns.Spawn(*muster.scene->PoolService, "fx1", nullptr, [&](Node) { arrived += "new"; });
  // This temporary dies at the end of the statement, and its open request is called off with it.
  PendingSpawns().Spawn(*muster.scene->PoolService, "fx1", nullptr, [&](Node) { arrived += "orphan"; });
  muster.Load();
  EXPECT_EQ(arrived, "new");
  // The two unwanted instances were still created by the load, but went straight back to the pool.
  EXPECT_EQ(muster.Out(), 1);
}

TEST(PoolService, PreloadsOnceAndClearsOnlyItsOwn) {
  Muster muster({{"AudioConfig", R"({"id": 1, "path": "horn"})"}});
  RunScript(R"(pool = scene.PoolService
    pool:PreLoad("fx1", 3, 0); pool:PreLoad("fx1", 8, 0); pool:PreLoad(nil, 1, 0)
    pool:BattlePoolSpawn("fx2", nil, nil)
    pool:TryPreloadAudio(1); pool:TryPreloadAudio(2)
    assert(scene:ContainsPreloadAsset("horn")))");
  muster.Load();
  EXPECT_EQ(muster.pool->GetPrefabPool("fx1")->totalCount(), 3);
  EXPECT_EQ(muster.Out("fx2"), 1);
  muster.Errors();
  // fx2 was never preloaded, so clearing it by name is refused with a message, and clearing
  // everything passes it over too; fx1 goes.
  RunScript("pool:ClearPoolItem('fx2'); pool:ClearAllPoolItem(); pool:BattlePoolDespawn(nil)");
  EXPECT_TRUE(muster.pool->GetPrefabPool("fx2") && !muster.pool->GetPrefabPool("fx1"));
  EXPECT_EQ(muster.log.entries.size(), 3u);
  EXPECT_TRUE(muster.Errors().starts_with("未预加载 资源 : fx2\n往对象池中还了空的对象\n"));
}

TEST(GlobalAssets, KnowsPathsAndPaintingsByName) {
  Muster muster(
      {{"BattlePreloadConfig", R"({"id": 4, "Name": "Rare", "AssetPath": "fx1", "UsePool": true})"}});
  // Collecting twice is allowed, although AddAsset refuses a name it already has. GetAsset does
  // not know Rare, which has no preload count, but GetPath does, because the row is pooled.
  // BulletBox is not pooled and has no path there. In the painting names the first argument
  // chooses Attacker for 0 and Defender for 1; combinations without a painting give nil.
  RunScript(R"(local assets = scene.GlobalAssetsService
    assets:CollectingPreloadInfos()
    assets:CollectingPreloadInfos()
    assert(assets:GetAsset("RoleBox") == "box" and assets:GetAsset("Rare") == nil)
    assert(assets:GetPath("Rare") == "fx1" and assets:GetPath("BulletBox") == nil)
    assert(not pcall(assets.AddAsset, assets, "RoleBox", "other"))
    assert(assets:GetSkillPaintPoolName(1, 1, 2) == "DefenderTheasureOpenSkillEffect")
    assert(assets:GetSkillPaintPoolName(0, 0, 3) == "AttackerRolePassiveSkillEffect")
    assert(assets:GetSkillPaintPoolName(0, 0, 0) == nil and assets:GetSkillPaintPoolName(0, 2, 1) == nil))");
}

TEST(GlobalAssets, LoadsOnceHoweverOftenAskedAndWhateverIsMissing) {
  Muster muster({{"BattlePreloadConfig", R"({"id": 4, "Name": "Lost", "AssetPath": "lost"})"}});
  GlobalAssetsService& assets = *muster.scene->GlobalAssetsService;
  int told = 0;
  muster.scene->OnAssetsLoaded = [&] { ++told; };
  // Both calls come before any answer: together they make one request each for BulletBox and Lost,
  // the rows that are not pooled, and announce the result once. The missing asset must not hold
  // that up.
  assets.LoadGlobalAsset();
  assets.LoadGlobalAsset();
  EXPECT_EQ(told, 0);
  muster.Load();
  EXPECT_EQ(told, 1);
  // Everything has been loaded by now, so this call announces it again at once and the requests
  // stay at 2.
  assets.LoadGlobalAsset();
  EXPECT_EQ(told, 2);
  EXPECT_EQ(muster.loader->requests, 2);
  EXPECT_TRUE(assets.GetUObjAsset<platform::SceneObject>("BulletBox"));
  // A wrong type and a failed load both give null.
  EXPECT_FALSE(assets.GetUObjAsset<platform::Material>("BulletBox") || assets.GetUObjAsset("Lost"));
}

TEST(GlobalAssets, WithNothingToLoadItIsReadyAtOnce) {
  // This row takes the id of BulletBox, the one default row that is not pooled, and names no
  // asset. With no request to wait for, IsReady must be set without a call to Load.
  Muster muster({{"BattlePreloadConfig", R"({"id": 3})"}});
  muster.scene->GlobalAssetsService->LoadGlobalAsset();
  EXPECT_TRUE(muster.scene->GlobalAssetsService->IsReady);
}

TEST(Scenery, StandsOnceFromPreparationToExit) {
  Muster muster;
  muster.Start();
  SceneAssetService& scenery = *muster.scene->SceneAssetService;
  const Node base = scenery.SceneBaseRoot;
  EXPECT_EQ(scenery.Root->Parent(), muster.manager->Root);
  EXPECT_TRUE(Near(base->Position(), {0, -.1f, 0}));
  EXPECT_EQ(scenery.GetWorldUIRoot(), base->Child("UI"));
  EXPECT_FALSE(base->Child("RemoveArmyArea")->IsActive());
  // The scenery already stands, so ScenePrepare has to call back before it returns; the assert in
  // the same script leaves no time for a load.
  RunScript(R"(scene.SceneAssetService:ShowRemoveArea()
    scene.SceneAssetService:ScenePrepare(function() atOnce = true end); assert(atOnce))");
  EXPECT_TRUE(base->Child("RemoveArmyArea")->IsActive());

  muster.Restart();
  // One field and one base: the restart reuses the scenery and does not spawn a second set.
  EXPECT_EQ(muster.Out("field") + muster.Out("base"), 2);
  muster.manager->Exit();
  EXPECT_FALSE(scenery.Root || scenery.SceneBaseRoot);
}

TEST(Scenery, WhatComesAfterTheExitGoesBack) {
  // With 0, Exit comes while the scenery is still requested; with 1, the first answer has brought
  // it and the base is on its way. What Load delivers afterwards must return to the pool, with
  // neither root set again.
  for (const int loads : {0, 1}) {  // Exit before the scenery, or before its base
    Muster muster;
    muster.scene->GlobalAssetsService->CollectingPreloadInfos();
    muster.manager->FormationSceneReady(1, 1, nullptr, "field");
    if (loads) muster.loader->Answer();
    muster.manager->Exit();
    muster.Load();
    EXPECT_EQ(muster.Out(), 0);
    EXPECT_FALSE(muster.scene->SceneAssetService->Root || muster.scene->SceneAssetService->SceneBaseRoot);
  }
}

}  // namespace
