// An optional service that keeps follow UIs apart: a label that overlaps one before it in depth is pushed
// above that one. It runs after registrations and camera moves, and knows each unit only where it stood when
// it was registered. The follow UI places itself too: of the two, the one hooked later has the last word in a
// frame.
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
    platform::Vec2 OffsetPos, RectanglePos, CollisionPos;  // the last two: before and after the pushing
    platform::Ref<platform::SceneObject> RectTransform;
  };

  void Register(std::uint8_t uuid);  // a unit of the unit service that has a follow UI; others are ignored
  void UnRegister(std::uint8_t uuid);

  void Prepared() override;
  void BattlePrepare() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<UICollisionService>);
  static constexpr float height = 50, width = 100;  // of a label
  void Listen();
  void SetUpdateDirty() { updateCollision = true; }
  void OnUpdate();
  void SetRectanglePos();
  void CheckCollision();
  void SetAnPos() const;

  std::vector<CollisionCache> collisionCaches;
  bool updateCollision = false;
};

}  // namespace BattleNew::Views::Services
