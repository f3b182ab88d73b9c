// Shows the bullets of a live battle. The simulation moves them on the ground; a BulletController for each
// adds the height, turns the bullet's object along its flight and plays its effects, until the bullet is
// disposed of.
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
  platform::Ref<SceneObjects::SceneObject> SceneObject;  // the bullet's view; Release destroys it
  platform::Ref<Services::BulletControllerService> BulletControllerService;
  platform::Ref<Services::RoleControllerService> RoleControllerService;

  explicit BulletController(BattleManager& manager);
  void Initalize(SceneObjects::SceneObject& sceneObj, BattleSystem::Bullet& bullet);
  void OnUpdate();
  void Release();  // the start effect plays on

  // `selta`: slope at the launch; `range`: flown fraction of the way; `h0`, `h1`: heights divided by
  // `distance`.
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
  platform::Ref<platform::SceneObject> LockedTarget;  // the target's hit point, on which the bullet homes in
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
