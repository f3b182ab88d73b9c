// Colliders, which rays can hit: the ground under an effect, a unit under a finger. There is no other
// physics.
#pragma once

#include <optional>

#include "platform/gpu/mesh.h"
#include "platform/scene/scene.h"

namespace platform {

struct RayHit;

class Collider : public Component {
 public:
  // The nearest hit within `reach`.
  virtual std::optional<RayHit> Hit(const Ray& ray, float reach) const = 0;

 protected:
  Collider();
  ~Collider() override;
};

struct RayHit {
  Ref<Collider> collider;
  Vec3 point, normal;
  float distance = 0;
};

class BoxCollider : public Collider {
 public:
  Vec3 center, size{1, 1, 1};
  std::optional<RayHit> Hit(const Ray& ray, float reach) const override;
};

class SphereCollider : public Collider {
 public:
  Vec3 center;
  float radius = .5f;
  std::optional<RayHit> Hit(const Ray& ray, float reach) const override;
};

class MeshCollider : public Collider {  // rays hit both sides of each triangle
 public:
  Shared<Mesh> mesh;
  std::optional<RayHit> Hit(const Ray& ray, float reach) const override;
};

// Hits of running colliders whose layer is in `layers`. The ray's direction needs length 1.
std::optional<RayHit> Raycast(const Ray& ray, float reach = 1e30f, int layers = -1);
std::vector<RayHit> RaycastAll(const Ray& ray, float reach = 1e30f, int layers = -1);  // nearest first

}  // namespace platform
