// The bullets of a live battle as they are seen. The simulation flies them on the ground; a controller for
// each adds the height, turns the object along its flight and plays its effects, until the bullet is disposed
// of.
#pragma once

#include <map>

#include "battleview/runtime/clips/action_clip.h"
#include "battleview/runtime/scene_service.h"
#include "core/event.h"

struct BattleEffectViewConfig;

namespace BattleSystem {
class Bullet;
}

namespace BattleNew::Views::SceneObjects {

class BulletController : public platform::SharedObject {
 public:
  platform::Ref<SceneObjects::SceneObject> SceneObject;  // it owns this
  platform::Ref<Services::BulletControllerService> BulletControllerService;
  platform::Ref<Services::RoleControllerService> RoleControllerService;

  explicit BulletController(BattleManager& manager);
  void Initalize(SceneObjects::SceneObject& sceneObj, BattleSystem::Bullet& bullet);
  void OnUpdate();
  void Release();  // the start effect plays on

  // `selta`: the slope at the launch; `range`: the flown part; both heights as parts of the distance.
  float GetParabolicHeight(double selta, double range, double h0, double h1, double distance) const;

 private:
  friend void Describe(platform::Describer<BulletController>);
  void AimAtTarget(BattleSystem::Bullet& bullet);
  void PlayLaunchEffects(const BattleSystem::Bullet& bullet);
  void PlayHere(const BattleEffectViewConfig* row, platform::Vec3 direction);
  void OnBulletHit(TolvekCore::EventArgs) {}
  void OnBulletEnd(TolvekCore::EventArgs);
  void OnBulletDispose(TolvekCore::EventArgs);

  platform::Ref<BattleManager> battleManager;
  platform::Ref<BattleSystem::Bullet> battleBullet;
  Actions::ClipHandle continuedEffect;
  float startHeight = 0, overHeight = 0;
  platform::Ref<platform::SceneObject> LockedTarget;  // the hit point that it homes in on
};

}  // namespace BattleNew::Views::SceneObjects

namespace BattleNew::Views::Services {

class BulletControllerService : public SceneService {
 public:
  void CreateBulletObj(BattleSystem::Bullet& bullet);  // throws for one that is shown already
  void RemoveBullet(std::uint64_t uuid);
  void OnUpdate();

  void Prepared() override {}
  void BattleStart() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<BulletControllerService>);
  std::map<std::uint64_t, platform::Shared<SceneObjects::BulletController>> bulletControllerMap;
};

}  // namespace BattleNew::Views::Services
