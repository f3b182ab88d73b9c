// Arrows that the simulation knows nothing of, such as those of soldiers: they fly straight and at one speed
// to a point or after a unit, and vanish in the frame after they arrive.
#pragma once

#include <vector>

#include "base/vector.h"
#include "battleview/runtime/clips/action_clip.h"
#include "battleview/runtime/scene_service.h"

struct BattleEffectViewConfig;

namespace BattleNew::Views::SceneObjects {
class BulletObject;
class UnitObject;
}  // namespace BattleNew::Views::SceneObjects

namespace BattleNew::Views::Services {

class DummyBulletService : public SceneService {
 public:
  // `speed`: units per second, above 0. `bulletEffect` and `target` may be null.
  void CreateBullet(float speed, platform::Vec3 bulletPos, platform::Vec3 targetPos,
                    const BattleEffectViewConfig* bulletEffect,
                    platform::Ref<SceneObjects::UnitObject> target);
  void OnUpdate();

  void BattleStart() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<DummyBulletService>);
  struct DummyBulletInfo {
    float Speed = 0;
    platform::Ref<SceneObjects::BulletObject> BulletObject;
    platform::Ref<SceneObjects::UnitObject> Target;
    platform::Vec3 TargetPos;
    Actions::ClipHandle ContinuedEffect;
    bool isEnd = false;
  };
  static void DummyBulletUpdate(DummyBulletInfo& dummyBulletInfo, float deltaTime);
  static void DummyBulletRelease(DummyBulletInfo dummyBulletInfo);

  std::vector<DummyBulletInfo> bulletInfos;
};

}  // namespace BattleNew::Views::Services
