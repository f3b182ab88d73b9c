// An optional service that keeps follow UIs apart: a label that overlaps one earlier in depth order is moved
// above it. It runs after registrations and camera moves, and uses the unit's position at its registration.
// Follow UIs also place themselves, before it does.
#pragma once

#include <vector>

#include "base/vector.h"
#include "battleview/runtime/scene_service.h"

namespace BattleNew::Views::Services {

class UICollisionService : public SceneService {
 public:
  struct CollisionCache {
    std::uint64_t UUID = 0;
    platform::Vec3 ScenePos;
    platform::Vec2 OffsetPos, RectanglePos, CollisionPos;  // the last two: before and after moving apart
    platform::Ref<platform::SceneObject> RectTransform;
  };

  void Register(std::uint8_t uuid);  // ignores a unit without a view or a follow UI
  void UnRegister(std::uint8_t uuid);
  void OnUpdate();  // called by the battle manager, once the follow UIs stand

  void Prepared() override;
  void BattlePrepare() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<UICollisionService>);
  static constexpr float height = 50, width = 100;  // of a label
  void Listen();
  void SetUpdateDirty() { updateCollision = true; }
  void SetRectanglePos();
  void CheckCollision();
  void SetAnPos() const;

  std::vector<CollisionCache> collisionCaches;
  bool updateCollision = false;
};

}  // namespace BattleNew::Views::Services
