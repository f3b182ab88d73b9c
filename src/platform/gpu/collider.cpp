#include "platform/gpu/collider.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"
#include "platform/scene/layers.h"

namespace platform {
namespace {

std::vector<Collider*> colliders;

// The ray in the object's own space. Distances along it stay those of the world.
Ray Inside(const Ray& ray, const Matrix& place) {
  const Vec3 start = InversePoint(place, ray.origin);
  return {start, InversePoint(place, ray.origin + ray.direction) - start};
}

Vec3 Unit(Vec3 v) {
  const float length = Length(v);
  return length > 0 ? v * (1 / length) : v;
}

Vec3 Upright(const Matrix& place, Vec3 normal) {  // the normal in the world, also under uneven scale
  const Vec3 x = place.Direction({1, 0, 0}), y = place.Direction({0, 1, 0}), z = place.Direction({0, 0, 1});
  const float sign = Dot(x, Cross(y, z)) < 0 ? -1.f : 1.f;
  return Unit((Cross(y, z) * normal.x + Cross(z, x) * normal.y + Cross(x, y) * normal.z) * sign);
}

}  // namespace

Collider::Collider() { colliders.push_back(this); }
Collider::~Collider() { std::erase(colliders, this); }

std::optional<RayHit> BoxCollider::Hit(const Ray& ray, float reach) const {
  const Ray inside = Inside(ray, object->World());
  const Vec3 half = size * .5f;
  const float distance = platform::Hit(inside, Box{center - half, center + half});
  if (distance <= 0 || distance > reach) return {};  // a ray from within hits nothing
  const Vec3 at = inside.At(distance) - center;
  const auto share = [](float part, float whole) { return whole > 0 ? std::abs(part) / whole : 0; };
  const Vec3 edge{share(at.x, half.x), share(at.y, half.y), share(at.z, half.z)};
  Vec3 normal;
  if (edge.x >= edge.y && edge.x >= edge.z)
    normal.x = std::copysign(1.f, at.x);
  else if (edge.y >= edge.z)
    normal.y = std::copysign(1.f, at.y);
  else
    normal.z = std::copysign(1.f, at.z);
  return RayHit{const_cast<BoxCollider*>(this), ray.At(distance), Upright(object->World(), normal), distance};
}

std::optional<RayHit> SphereCollider::Hit(const Ray& ray, float reach) const {
  const Vec3 scale = object->Scale(), middle = object->World() * center;
  const float r = radius * std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
  const Vec3 way = middle - ray.origin;
  const float along = Dot(way, ray.direction), beside = Dot(way, way) - along * along;
  if (beside > r * r) return {};
  const float distance = along - std::sqrt(r * r - beside);
  if (distance <= 0 || distance > reach) return {};
  const Vec3 point = ray.At(distance);
  return RayHit{const_cast<SphereCollider*>(this), point, Unit(point - middle), distance};
}

std::optional<RayHit> MeshCollider::Hit(const Ray& ray, float reach) const {
  if (!mesh) return {};
  const Ray inside = Inside(ray, object->World());
  if (platform::Hit(inside, mesh->Bounds()) < 0) return {};
  const std::span<const Vec3> points = mesh->Get<Vec3>(Channel::Position);
  float nearest = reach;
  Vec3 normal;
  for (int part = 0; part < mesh->SubmeshCount(); ++part) {
    const std::span<const std::uint32_t> corners = mesh->GetTriangles(part);
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
      if (std::max({corners[i], corners[i + 1], corners[i + 2]}) >= points.size()) continue;
      const Vec3 a = points[corners[i]], ab = points[corners[i + 1]] - a, ac = points[corners[i + 2]] - a;
      const Vec3 p = Cross(inside.direction, ac), t = inside.origin - a, q = Cross(t, ab);
      const float determinant = Dot(ab, p);
      if (determinant == 0) continue;
      const float u = Dot(t, p) / determinant, v = Dot(inside.direction, q) / determinant;
      const float distance = Dot(ac, q) / determinant;
      if (u < 0 || v < 0 || u + v > 1 || distance <= 0 || distance >= nearest) continue;
      nearest = distance;
      normal = determinant > 0 ? Cross(ab, ac) : Cross(ac, ab);
    }
  }
  if (nearest == reach) return {};
  return RayHit{const_cast<MeshCollider*>(this), ray.At(nearest), Upright(object->World(), normal), nearest};
}

std::vector<RayHit> RaycastAll(const Ray& ray, float reach, int layers) {
  std::vector<RayHit> hits;
  for (const Collider* collider : colliders) {
    if (!collider->IsRunning() || !HasLayer(layers, collider->object->layer)) continue;
    if (const auto hit = collider->Hit(ray, reach)) hits.push_back(*hit);
  }
  std::ranges::sort(hits, {}, &RayHit::distance);
  return hits;
}

std::optional<RayHit> Raycast(const Ray& ray, float reach, int layers) {
  const std::vector<RayHit> hits = RaycastAll(ray, reach, layers);
  return hits.empty() ? std::nullopt : std::optional(hits[0]);
}

DESCRIBE(Collider, Component) {}
DESCRIBE(BoxCollider, Collider) { FIELDS(center, size); }
DESCRIBE(SphereCollider, Collider) { FIELDS(center, radius); }
DESCRIBE(MeshCollider, Collider) { FIELDS(mesh); }

}  // namespace platform
