// The services of a battle's scene, and their stages in one fixed order. Ten are always there; scripts add
// others. What a service throws ends the stage. A service added during a stage takes part in the later ones.
#pragma once

#include <deque>
#include <string>

#include "battleview/runtime/scene_service.h"

namespace BattleNew::Views {

class BattleSceneManager : public platform::SharedObject {
 public:
  struct PreloadLoadAssetInfo {
    std::string AssetPath;
    bool MustIncludeAsset = false, IsLoadAllSubAssetss = false;
    Views::AssetLoaded OnLoadCompleted;
    SubAssetsLoaded OnLoadAllCompleted;
  };

  explicit BattleSceneManager(BattleManager& owner);

  // Always there, in stage order.
  platform::Ref<Services::PoolService> PoolService;
  platform::Ref<Services::GlobalAssetsService> GlobalAssetsService;
  platform::Ref<Services::SceneUnitService> UnitService;
  platform::Ref<Services::RoleControllerService> RoleControllerService;
  platform::Ref<Services::BulletControllerService> BulletControllerService;
  platform::Ref<Services::SceneAssetService> SceneAssetService;
  platform::Ref<Services::CameraService> CameraService;
  platform::Ref<Services::EffectService> EffectService;
  platform::Ref<Services::GroupUIService> GroupUIService;
  platform::Ref<Services::DummyBulletService> DummyBulletService;
  // Null until such a service is added.
  platform::Ref<Services::ArmyService> ArmyService;
  platform::Ref<Services::SceneFollowUIService> SceneFollowUIService;
  platform::Ref<Services::BuffService> BuffService;
  platform::Ref<Services::FloatingService> FloatingService;
  platform::Ref<Services::BulletService> BulletService;
  platform::Ref<Services::UICollisionService> UICollisionService;
  platform::Ref<Services::CacheEffectService> CacheEffectService;
  platform::Ref<Services::MoveService> MoveService;

  bool AssetLoaded = false;  // only scripts use it
  platform::Ref<platform::SceneObject> SceneRoot;  // set by scripts; Release and Destroy destroy it
  Action OnInitialize, OnPreloaded, OnAssetsLoaded, OnPrepared, OnBattlePrepared, OnRelease;  // until Release

  void AddService(platform::Shared<SceneService> sceneService);  // null: ignored; added twice: called twice
  template <class T>
  platform::Ref<T> AddService() {
    const auto service = platform::Make<T>();
    AddService(service);
    return service.Get();
  }
  template <class T>
  platform::Ref<T> GetService() const {  // the first T, or null
    for (const auto& service : services)
      if (auto* found = dynamic_cast<T*>(service.Get())) return found;
    return {};
  }
  // For scripts, by class: "BuffService". Throws for an unknown class.
  platform::Ref<SceneService> GetService(std::string_view className) const;

  void BaseReady();
  void Initialize();
  void PreloadAllAssets();
  void Prepare();
  void BattlePrepare();
  void BattleStart();
  void Release();
  void Destroy();
  void Reset();

  // These only record what to load, each path once.
  void AddPreloadAsset(std::string_view assetPath, Views::AssetLoaded loadCompleted, bool mustIncludeAsset);
  void AddPreloadSubAssets(std::string_view assetPath, SubAssetsLoaded loadCompleted, bool mustIncludeAsset);
  bool ContainsPreloadAsset(std::string_view assetPath) const;
  const std::deque<PreloadLoadAssetInfo>& PreloadAssets() const { return preloadAssets; }
  int GetPreloadState() const { return 0; }

  // Through the battle's pool. PreLoadAsset calls back at once, without waiting for it.
  void PreLoadAsset(std::string_view assetPath, Action preloadCompleted, int count, DespawnMode mode);
  void LoadAsset(std::string_view assetPath, platform::Ref<platform::SceneObject> parent,
                 InstanceLoaded loadCompleted);

 private:
  using Stage = void (SceneService::*)();
  void FirstToLast(Stage stage);
  void LastToFirst(Stage stage);
  PreloadLoadAssetInfo& Request(std::string_view assetPath, bool allSubAssets, bool mustIncludeAsset);

  platform::Ref<BattleManager> battleManager;
  std::deque<PreloadLoadAssetInfo> preloadAssets;
  std::vector<platform::Shared<SceneService>> services;
};

}  // namespace BattleNew::Views
