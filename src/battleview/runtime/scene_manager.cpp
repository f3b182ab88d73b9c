#include "battleview/runtime/scene_manager.h"

#include <algorithm>

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/script_words.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/scene/bullets/bullet_controller.h"
#include "battleview/scene/bullets/bullet_service.h"
#include "battleview/scene/bullets/dummy_bullet_service.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/hud/floating_service.h"
#include "battleview/scene/hud/follow_ui.h"
#include "battleview/scene/hud/group_ui_service.h"
#include "battleview/scene/hud/ui_collision_service.h"
#include "battleview/scene/services/army_services.h"
#include "battleview/scene/services/effect_services.h"
#include "battleview/scene/services/global_assets_service.h"
#include "battleview/scene/services/pool_service.h"
#include "battleview/scene/services/role_controller_service.h"
#include "battleview/scene/services/scene_asset_service.h"
#include "battleview/scene/services/scene_unit_service.h"

namespace BattleNew::Views {
namespace {

using platform::Ref, platform::Shared;

template <class... T>
void AddEach(BattleSceneManager& manager, Ref<T>&... properties) {
  ((properties = manager.AddService<T>()), ...);
}

template <class... T>
void FillThoseOfItsClass(Ref<SceneService> service, Ref<T>&... properties) {
  ((properties = service.As<T>() ? service.As<T>() : properties), ...);
}

}  // namespace

BattleSceneManager::BattleSceneManager(BattleManager& owner) : battleManager(&owner) {
  AddEach(*this, PoolService, GlobalAssetsService, UnitService, RoleControllerService,
          BulletControllerService, SceneAssetService, CameraService, EffectService, GroupUIService,
          DummyBulletService);
}

void BattleSceneManager::AddService(Shared<SceneService> sceneService) {
  HOTFIX(this, sceneService);
  if (!sceneService) return;
  sceneService->BattleManager = battleManager;
  sceneService->SceneManager = this;
  FillThoseOfItsClass(sceneService, ArmyService, SceneFollowUIService, BuffService, FloatingService,
                      BulletService, UICollisionService, CacheEffectService, MoveService);
  services.push_back(std::move(sceneService));
}

Ref<SceneService> BattleSceneManager::GetService(std::string_view className) const {
  HOTFIX(this, className);
  const platform::Type* wanted =
      platform::Type::Find("BattleNew::Views::Services::" + std::string(className));
  if (!wanted) wanted = platform::TypeNamed(className);
  if (!wanted) throw std::invalid_argument("unknown service class: " + std::string(className));
  for (const auto& service : services) {
    const platform::Type* own = platform::FindType(*service);
    if (own && own->Is(*wanted)) return service.Get();
  }
  return {};
}

// By index: a stage may add services, and none ever leaves.
void BattleSceneManager::FirstToLast(Stage stage) {
  for (std::size_t i = 0, count = services.size(); i < count; ++i) (*services[i].*stage)();
}

void BattleSceneManager::LastToFirst(Stage stage) {
  for (std::size_t i = services.size(); i-- > 0;) (*services[i].*stage)();
}

void BattleSceneManager::PreloadAllAssets() {
  HOTFIX(this);
  FirstToLast(&SceneService::Preload);
  if (OnPreloaded) OnPreloaded();
}

void BattleSceneManager::Prepare() {
  HOTFIX(this);
  FirstToLast(&SceneService::Prepare);
  FirstToLast(&SceneService::Prepared);
  if (OnPrepared) OnPrepared();
}

void BattleSceneManager::BattlePrepare() {
  HOTFIX(this);
  FirstToLast(&SceneService::BattlePrepare);
  FirstToLast(&SceneService::BattlePrepared);
  if (OnBattlePrepared) OnBattlePrepared();
}

void BattleSceneManager::BattleStart() {
  HOTFIX(this);
  LastToFirst(&SceneService::BattleStart);
}

void BattleSceneManager::Release() {
  HOTFIX(this);
  PoolService->DespawnAll();
  if (const Action onRelease = std::exchange(OnRelease, nullptr)) onRelease();  // which may release again
  LastToFirst(&SceneService::Release);
  Engine::Ambrel::Asseter::Destroy(SceneRoot);
  OnInitialize = OnPreloaded = OnAssetsLoaded = OnPrepared = OnBattlePrepared = OnRelease = nullptr;
}

void BattleSceneManager::Destroy() {
  HOTFIX(this);
  LastToFirst(&SceneService::Destroy);
  Engine::Ambrel::Asseter::Destroy(SceneRoot);
}

void BattleSceneManager::Reset() {
  HOTFIX(this);
  for (std::size_t i = services.size(); i-- > 0;) {
    const bool wasPrepared = services[i]->IsBattlePrepared;  // stays so: a restart has no BattlePrepared
    services[i]->Reset();
    services[i]->IsBattlePrepared = wasPrepared;
  }
  for (std::size_t i = 0, count = services.size(); i < count; ++i) {
    services[i]->IsRestart = true;
    services[i]->BattlePrepare();
  }
}

BattleSceneManager::PreloadLoadAssetInfo& BattleSceneManager::Request(std::string_view assetPath,
                                                                      bool allSubAssets,
                                                                      bool mustIncludeAsset) {
  const auto known = std::ranges::find(preloadAssets, assetPath, &PreloadLoadAssetInfo::AssetPath);
  PreloadLoadAssetInfo& entry = known != preloadAssets.end() ? *known : preloadAssets.emplace_back();
  entry.AssetPath = assetPath;
  entry.IsLoadAllSubAssetss = allSubAssets;
  entry.MustIncludeAsset |= mustIncludeAsset;
  return entry;
}

void BattleSceneManager::AddPreloadAsset(std::string_view assetPath, Views::AssetLoaded loadCompleted,
                                         bool mustIncludeAsset) {
  HOTFIX(this, assetPath, loadCompleted, mustIncludeAsset);
  Request(assetPath, false, mustIncludeAsset).OnLoadCompleted += loadCompleted;
}

void BattleSceneManager::AddPreloadSubAssets(std::string_view assetPath, SubAssetsLoaded loadCompleted,
                                             bool mustIncludeAsset) {
  HOTFIX(this, assetPath, loadCompleted, mustIncludeAsset);
  Request(assetPath, true, mustIncludeAsset).OnLoadAllCompleted += loadCompleted;
}

bool BattleSceneManager::ContainsPreloadAsset(std::string_view assetPath) const {
  HOTFIX(this, assetPath);
  return std::ranges::count(preloadAssets, assetPath, &PreloadLoadAssetInfo::AssetPath);
}

void BattleSceneManager::PreLoadAsset(std::string_view assetPath, Action preloadCompleted, int count,
                                      DespawnMode mode) {
  HOTFIX(this, assetPath, preloadCompleted, count, mode);
  PoolService->PreLoad(assetPath, count, mode);
  if (preloadCompleted) preloadCompleted();
}

void BattleSceneManager::LoadAsset(std::string_view assetPath, Ref<platform::SceneObject> parent,
                                   InstanceLoaded loadCompleted) {
  HOTFIX(this, assetPath, parent, loadCompleted);
  PoolService->BattlePoolSpawn(assetPath, parent, [loadCompleted](Ref<platform::SceneObject> instance) {
    if (loadCompleted) loadCompleted(instance);
  });
}

void BattleSceneManager::BaseReady() { HOTFIX(this); }

void BattleSceneManager::Initialize() { HOTFIX(this); }

DESCRIBE(BattleSceneManager, platform::SharedObject) {
  LOCALS(PoolService, GlobalAssetsService, UnitService, RoleControllerService, BulletControllerService,
         SceneAssetService, CameraService, EffectService, GroupUIService, DummyBulletService, ArmyService,
         SceneFollowUIService, BuffService, FloatingService, BulletService, UICollisionService,
         CacheEffectService, MoveService, AssetLoaded, SceneRoot, OnInitialize, OnPreloaded, OnAssetsLoaded,
         OnPrepared, OnBattlePrepared, OnRelease);
  READ_ONLY(PoolService, GlobalAssetsService, UnitService, RoleControllerService, BulletControllerService,
            SceneAssetService, CameraService, EffectService, GroupUIService, DummyBulletService);
  METHOD("AddService",
         [](BattleSceneManager& self, Shared<SceneService> service) { self.AddService(std::move(service)); });
  METHOD("GetService", [](const BattleSceneManager& self, std::string_view className) {
    return self.GetService(className);
  });
  METHODS(BaseReady, Initialize, PreloadAllAssets, Prepare, BattlePrepare, BattleStart, Release, Destroy,
          Reset, AddPreloadAsset, AddPreloadSubAssets, ContainsPreloadAsset, GetPreloadState, PreLoadAsset,
          LoadAsset);
}

}  // namespace BattleNew::Views
