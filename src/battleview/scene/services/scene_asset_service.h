// Loads the scenery: under the battle's root the template that scripts choose, and under that the scene base,
// whose name map tells where the camera and the world's UI belong. Both come from the pool and stay over a
// restart.
#pragma once

#include "battleview/scene/objects/object_map.h"
#include "battleview/scene/services/pool_service.h"

namespace BattleNew::Views::Services {

class SceneAssetService : public SceneService {
 public:
  using Node = PoolService::Node;

  Node Root, SceneBaseRoot;  // null until loaded
  platform::Ref<Components::UObjectMap> SceneBaseMap;
  Node SceneFloatingContainer;  // always null
  platform::Delegate<void()> OnSceneBaseReady;

  void SetSceneAssetPath(platform::Text sceneAssetPath);  // also has it preloaded
  // Calls back when the scenery is there; Prepare then loads the base. Scenery that can't be loaded throws.
  void ScenePrepare(platform::Delegate<void()> sceneCallback);
  void OnScenePreload();

  Node GetWorldUIRoot() const;  // may be null
  void InitRemoveArea(Node root);  // finds and hides the area to which armies are dragged for removal
  void ShowRemoveArea();
  void HideRemoveArea();

  void Preload() override;
  void Prepare() override;
  void Prepared() override;
  void BattlePrepare() override;
  void BattlePrepared() override;
  void BattleStart() override;
  void Release() override;
  void Destroy() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<SceneAssetService>);
  void OnSceneSpawned(Node scene);
  void OnBaseSpawned(Node base);

  platform::Text sceneAssetPath;
  Node removeArea;
  PendingSpawns sceneSpawn_, baseSpawn_;
};

}  // namespace BattleNew::Views::Services
