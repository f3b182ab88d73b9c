// An optional service that moves pooled objects along the arcs of the alternate schema's (battle/altconfig)
// track bullets. It spawns nothing: others put the objects into `bulletMap`.
#pragma once

#include <map>

#include "base/vector.h"
#include "battleview/runtime/scene_service.h"

namespace BattleNew::Views::Services {

class BulletService : public SceneService {
  using Vec2 = platform::Vec2;
  using Node = platform::Ref<platform::SceneObject>;

 public:
  std::map<std::int64_t, Node> bulletMap;
  std::vector<Node> delayRecycleBullect;

  // `localId` is the id of the bullet's row. Throws if `id` is in use.
  void Create(std::int64_t id, std::int64_t localId, Vec2 position, Vec2 direction);
  void Update(std::int64_t id, Vec2 position, Vec2 direction, float distance, float progress);
  void Destroy(std::int64_t id, std::int64_t localId, Vec2 position, Vec2 direction);
  using SceneService::Destroy;
  void RecycleBullectEffect(Node trans);
  // As BulletController's, for an arc that ends on the ground.
  float GetParabolicHeight(double selta, double range, double h0, double distance) const;

  void Prepared() override {}
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<BulletService>);
  struct BulletInfo {
    float Angle = 0, StartHeight = 0, EndHeight = 0;
    bool ParabolicEnable = false;
  };
  std::map<std::int64_t, BulletInfo> bulletInfoMap;
};

}  // namespace BattleNew::Views::Services
