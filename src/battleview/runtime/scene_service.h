// A service, one concern of a battle's scene: its pool, its camera, its units. The scene manager calls the
// stages; override those you need, and call the base's Prepared, BattlePrepared and Release from yours. Work
// for every frame is hooked, at any stage and however often, and runs once a frame until Release:
//   void BattleStart() override { HookUpdate({this, &TipService::OnUpdate}); }
#pragma once

#include <string_view>
#include <vector>

#include "battleview/runtime/hooks.h"
#include "presentation/pool/prefab_pool.h"

namespace BattleNew::Views {

using AssetLoaded = platform::Delegate<void(platform::Ref<platform::Object> asset)>;
using SubAssetsLoaded = platform::Delegate<void(const std::vector<platform::Ref<platform::Object>>& assets)>;
using InstanceLoaded = platform::Delegate<void(platform::Ref<platform::SceneObject> instance)>;

class SceneService : public platform::SharedObject {
 public:
  platform::Ref<BattleNew::BattleManager> BattleManager;  // both set by AddService
  platform::Ref<BattleSceneManager> SceneManager;
  bool IsRestart = false;  // from the first restart on
  bool IsPrepared = false, IsBattlePrepared = false;
  Action OnPrepare, OnPrepared;  // for a service to raise, if it likes

  // Called in the order of adding.
  virtual void Preload() {}
  virtual void Prepare() {}
  virtual void Prepared() { IsPrepared = true; }
  virtual void BattlePrepare() {}
  virtual void BattlePrepared() { IsBattlePrepared = true; }
  // Called on the last added first. A restart is Reset, BattlePrepare, BattleStart.
  virtual void BattleStart() {}
  virtual void Release();  // also takes off all hooks
  virtual void Destroy() {}
  virtual void Reset() {}

  // Forwarded to the scene manager.
  void AddPreloadAsset(std::string_view assetPath, AssetLoaded loadCompleted, bool mustIncludeAsset);
  void AddPreloadSubAssets(std::string_view assetPath, SubAssetsLoaded loadCompleted, bool mustIncludeAsset);
  void PreloadAsset(std::string_view assetPath, Action preloadCompleted, int count, DespawnMode mode);
  void LoadAsset(std::string_view assetPath, platform::Ref<platform::SceneObject> parent,
                 InstanceLoaded loadCompleted);

 protected:
  friend void Describe(platform::Describer<SceneService>);
  void HookUpdate(Action method);  // on the battle manager's OnUpdate
  void HookFixedUpdate(Action method);

  Hooks hooks;  // for any other list, and to take hooks off early
};

}  // namespace BattleNew::Views
