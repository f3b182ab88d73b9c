#include "battleview/runtime/scene_service.h"

#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"

namespace BattleNew::Views {

void SceneService::Release() {
  IsPrepared = IsBattlePrepared = false;
  OnPrepare = OnPrepared = nullptr;
  hooks.Clear();
}

void SceneService::HookUpdate(Action method) {
  hooks.Add(*BattleManager, BattleManager->OnUpdate, std::move(method));
}

void SceneService::HookFixedUpdate(Action method) {
  hooks.Add(*BattleManager, BattleManager->OnFixedUpdate, std::move(method));
}

void SceneService::AddPreloadAsset(std::string_view assetPath, AssetLoaded loadCompleted,
                                   bool mustIncludeAsset) {
  SceneManager->AddPreloadAsset(assetPath, std::move(loadCompleted), mustIncludeAsset);
}

void SceneService::AddPreloadSubAssets(std::string_view assetPath, SubAssetsLoaded loadCompleted,
                                       bool mustIncludeAsset) {
  SceneManager->AddPreloadSubAssets(assetPath, std::move(loadCompleted), mustIncludeAsset);
}

void SceneService::PreloadAsset(std::string_view assetPath, Action preloadCompleted, int count,
                                DespawnMode mode) {
  SceneManager->PreLoadAsset(assetPath, std::move(preloadCompleted), count, mode);
}

void SceneService::LoadAsset(std::string_view assetPath, platform::Ref<platform::SceneObject> parent,
                             InstanceLoaded loadCompleted) {
  SceneManager->LoadAsset(assetPath, parent, std::move(loadCompleted));
}

DESCRIBE(SceneService, platform::SharedObject) {
  LOCALS(BattleManager, SceneManager, IsRestart, IsPrepared, IsBattlePrepared, OnPrepare, OnPrepared);
  HIDDEN(hooks);
  METHODS(Preload, Prepare, Prepared, BattlePrepare, BattlePrepared, BattleStart, Release, Destroy, Reset,
          AddPreloadAsset, AddPreloadSubAssets, PreloadAsset, LoadAsset);
}

}  // namespace BattleNew::Views
