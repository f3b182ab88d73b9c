// Brings the scenery: the template that the scripts choose for a battle under the battle's root, and under
// that the scene base, whose name map tells where the camera and the world's UI belong. Both come from the
// pool and stay over a restart.
#pragma once

#include "battleview/scene/objects/object_map.h"
#include "battleview/scene/services/pool_service.h"

namespace BattleNew::Views::Services {

class SceneAssetService : public SceneService {
 public:
  using Node = PoolService::Node;

  Node Root, SceneBaseRoot;  // none until they have come
  platform::Ref<Components::UObjectMap> SceneBaseMap;
  Node SceneFloatingContainer;  // always none
  platform::Delegate<void()> OnSceneBaseReady;

  void SetSceneAssetPath(platform::Text sceneAssetPath);  // also has it preloaded
  // Calls back when the scenery stands; the base follows with Prepare. Scenery that cannot be had throws.
  void ScenePrepare(platform::Delegate<void()> sceneCallback);
  void OnScenePreload();

  Node GetWorldUIRoot() const;  // may be none
  void InitRemoveArea(
      Node root);  // where a formation's armies are dragged to take them away; hidden at first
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
