/*
 * Spawns two nested templates from the pool: the scene under the battle's root, then the base
 * under the scene. ScenePrepare has to bring the scene before Prepare runs, because Root is handed
 * over as the base's parent. Each of the two steps is skipped if its node already stands, and
 * Release gives both nodes back.
 */
#include "battleview/scene/services/scene_asset_service.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "battleview/preload/preload_plan.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/preload_names.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/services/global_assets_service.h"

using namespace platform;

namespace BattleNew::Views::Services {

// Spawns nothing by itself: a scene that already stands is kept, and the new path counts from the
// next spawn in ScenePrepare.
void SceneAssetService::SetSceneAssetPath(Text path) {
  HOTFIX(this, path);
  sceneAssetPath = path;
  BattleManager->PreloadPlan->AddPreloadSettingInfo(path, 1, int(DespawnMode::Deactivate),
                                                    PoolService::poolName);
}

void SceneAssetService::ScenePrepare(Action sceneCallback) {
  HOTFIX(this, sceneCallback);
  OnSceneBaseReady = sceneCallback;
  if (Root) {
    if (sceneCallback) sceneCallback();
    return;
  }
  // A second call before the scene has arrived would otherwise bring two scenes; the one called
  // off goes back to the pool.
  sceneSpawn_.CallOff();
  sceneSpawn_.Spawn(*SceneManager->PoolService, Text(sceneAssetPath), BattleManager->Root,
                    {this, &SceneAssetService::OnSceneSpawned});
}

// Root is set before the callback runs, so the callback can go straight on to Prepare.
void SceneAssetService::OnSceneSpawned(Node scene) {
  HOTFIX(this, scene);
  Root = scene;
  Root->SetLocalPosition({0, -0.1f, 0});  // avoids flicker with what lies on the ground
  if (OnSceneBaseReady) OnSceneBaseReady();
}

// If the base can't be loaded, SceneBaseRoot stays null and a later Prepare tries again.
void SceneAssetService::OnBaseSpawned(Node base) {
  HOTFIX(this, base);
  SceneBaseRoot = base;
  if (!base) return;
  InitRemoveArea(base);
  SceneBaseMap = base->Get<Components::UObjectMap>();
}

void SceneAssetService::OnScenePreload() { HOTFIX(this); }

SceneAssetService::Node SceneAssetService::GetWorldUIRoot() const {
  HOTFIX(this);
  return SceneBaseMap ? SceneBaseMap->FindNode("WorldUIRoot") : nullptr;
}

// The root must not be null, but it may lack the area: showing and hiding then do nothing.
void SceneAssetService::InitRemoveArea(Node root) {
  HOTFIX(this, root);
  removeArea = root->Child("RemoveArmyArea");
  HideRemoveArea();
}

void SceneAssetService::ShowRemoveArea() {
  HOTFIX(this);
  if (removeArea) removeArea->SetActive(true);
}

void SceneAssetService::HideRemoveArea() {
  HOTFIX(this);
  if (removeArea) removeArea->SetActive(false);
}

// ---- stages: scripts may replace each ----

void SceneAssetService::Preload() { HOTFIX(this); }

void SceneAssetService::Prepare() {
  HOTFIX(this);
  if (SceneBaseRoot) return;
  // Replaces a request that is still running, so that repeated calls end with one base.
  baseSpawn_.CallOff();
  baseSpawn_.Spawn(*SceneManager->PoolService,
                   SceneManager->GlobalAssetsService->GetAsset(PreloadNames::BattleSceneBase), Root,
                   {this, &SceneAssetService::OnBaseSpawned});
}

void SceneAssetService::Prepared() {
  HOTFIX(this);
  SceneService::Prepared();
}

void SceneAssetService::BattlePrepare() {
  HOTFIX(this);
  if (!IsPrepared) Prepare();
}

void SceneAssetService::BattlePrepared() {
  HOTFIX(this);
  SceneService::BattlePrepared();
}

void SceneAssetService::BattleStart() { HOTFIX(this); }

void SceneAssetService::Release() {
  HOTFIX(this);
  SceneService::Release();
  // Both spawns are called off before the nodes go back; a late arrival would otherwise set Root
  // or SceneBaseRoot again after the release.
  sceneSpawn_.CallOff();
  baseSpawn_.CallOff();
  OnSceneBaseReady = nullptr;
  SceneFloatingContainer = nullptr;
  // The base goes back before the scene because it hangs under it. Both members are null before
  // the first node is returned, so nothing that runs during the return finds a node already given
  // up.
  for (const Node node : {std::exchange(SceneBaseRoot, nullptr), std::exchange(Root, nullptr)})
    if (node) SceneManager->PoolService->BattlePoolDespawn(node);
}

void SceneAssetService::Destroy() {
  HOTFIX(this);
  Release();
}

// Does not call Release, so the scene and its base remain in place.
void SceneAssetService::Reset() { HOTFIX(this); }

DESCRIBE(SceneAssetService, SceneService) {
  LOCALS(Root, SceneBaseRoot, SceneBaseMap, SceneFloatingContainer, OnSceneBaseReady);
  READ_ONLY(SceneFloatingContainer);
  HIDDEN(sceneAssetPath, removeArea, sceneSpawn_, baseSpawn_);
  CONSTRUCTORS(());
  METHODS(SetSceneAssetPath, ScenePrepare, OnScenePreload, GetWorldUIRoot, InitRemoveArea, ShowRemoveArea,
          HideRemoveArea, OnSceneSpawned, OnBaseSpawned);
}

}  // namespace BattleNew::Views::Services
