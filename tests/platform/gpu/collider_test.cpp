/*
 * Casts rays at three colliders of different kinds and checks which one is hit first, where, and
 * with what normal. A sloped mesh lies under a box and a sphere, so a ray from above can meet more
 * than one of them. A table of rays runs through one loop, and the maximum distance and the
 * variant that returns all hits are checked after it.
 */
#include "platform/gpu/collider.h"

#include <gtest/gtest.h>

#include "platform/scene/app.h"

namespace platform {
namespace {

TEST(Colliders, RaysHitTheNearest) {
  App app;
  const auto add = [](const char* name, Vec3 place, Vec3 scale = {1, 1, 1}) {
    const auto object = SceneObject::Create(name);
    object->SetLocalPosition(place);
    object->SetLocalScale(scale);
    return object;
  };
  const auto ground = add("ground", {}, {10, 2, 10})->Add<MeshCollider>();
  ground->mesh = Make<Mesh>();
  // With the scale of 10, 2, 10 the slope's height in the world is 1 + x / 10: 1 at x = 0, and 0.5
  // at x = -5, where the ray that leaves out the ball lands.
  const Vec3 corners[] = {{-1, 0, -1}, {-1, 0, 1}, {1, 1, 1}, {1, 1, -1}};  // rises to the right
  ground->mesh->Set<Vec3>(Channel::Position, corners);
  ground->mesh->Triangles() = {0, 1, 2, 2, 3, 0};
  add("tower", {5, 5, 0}, {1, 4, 1})->Add<BoxCollider>();
  add("ball", {-5, 3, 0}, {2, 2, 2})->Add<SphereCollider>()->object->layer = 4;

  const struct {
    const char* name;
    Vec3 from, way;
    int layers;
    const char* hit;
    Vec3 point;
  } cases[] = {
      {"slope", {0, 100, 3}, {0, -1, 0}, -1, "ground", {0, 1, 3}},
      {"slope from below", {0, -100, 3}, {0, 1, 0}, -1, "ground", {0, 1, 3}},
      {"tower's top", {5, 100, 0}, {0, -1, 0}, -1, "tower", {5, 7, 0}},
      {"tower's side", {-1, 6, 0}, {1, 0, 0}, -1, "tower", {4.5f, 6, 0}},
      {"ball", {-5, 100, 0}, {0, -1, 0}, -1, "ball", {-5, 4, 0}},
      {"ball's layer left out", {-5, 100, 0}, {0, -1, 0}, 1, "ground", {-5, .5f, 0}},
      {"beside all", {50, 100, 0}, {0, -1, 0}, -1, nullptr, {}},
  };
  for (const auto& c : cases) {
    const auto hit = Raycast({c.from, c.way}, 1000, c.layers);
    ASSERT_EQ(bool(hit), bool(c.hit)) << c.name;
    if (!hit) continue;
    EXPECT_EQ(hit->collider->object->name, c.hit) << c.name;
    EXPECT_LT(Length(hit->point - c.point), 1e-3f) << c.name;
    EXPECT_NEAR(Length(hit->normal), 1, 1e-3f) << c.name;
    // The normal must face against the ray, also for the ray that meets the slope from below.
    EXPECT_LT(Dot(hit->normal, c.way), 0) << c.name;
  }
  // The slope is 99 units below the start, beyond the limit of 50.
  EXPECT_FALSE(Raycast({{0, 100, 0}, {0, -1, 0}}, 50));  // too far
  EXPECT_EQ(RaycastAll({{5, 100, 0}, {0, -1, 0}}).size(), 2u);
}

}  // namespace
}  // namespace platform
