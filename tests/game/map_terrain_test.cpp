// The demo's land, as its scripts draw it.
#include <gtest/gtest.h>

#include <map>

#include "platform/gpu/renderer.h"
#include "platform/gpu/screen.h"
#include "support/played_game.h"
#include "worldmap/renderer/piece_tables.h"

using namespace platform;

namespace {

// Each test gets a freshly booted demo, whose log must be free of errors and exceptions when the
// test ends.
class MapTerrain : public testing::Test, protected PlayedGame {
 protected:
  MapTerrain() { Boot(); }
  ~MapTerrain() override {
    EXPECT_EQ(log.Count(LogKind::Error) + log.Count(LogKind::Exception), 0) << log.Text();
  }

  // Copies the vertices, keyed by object name, so they can still be compared after a restart has
  // replaced the meshes.
  static std::map<std::string, std::vector<Vec3>> Land() {  // the vertices of its meshes
    std::map<std::string, std::vector<Vec3>> land;
    for (const auto filter : SceneObject::Find("Land")->GetInChildren<MeshFilter>()) {
      const auto vertices = filter->mesh->Get<Vec3>(Channel::Position);
      land[filter->object->name].assign(vertices.begin(), vertices.end());
    }
    return land;
  }
};

TEST_F(MapTerrain, TheGroundKeepsUpWithTheEye) {
  Lua("require('Demo.Map.Eye').LookAt(900, 640)");
  const auto camera = SceneObject::Find("Eye/Lens")->Get<Camera>();
  constexpr int kAtRest = 80;
  for (int frame = 0; frame <= kAtRest; ++frame) {
    // The eye rests by now, so the ground has to grow because of the wider screen alone, and
    // within the same frame.
    if (frame == kAtRest) SetScreenSize({2400, 720});  // the player widens the window
    Step(1);
    const Box ground = SceneObject::Find("Land/ground")->Get<MeshRenderer>()->Bounds();
    const Vec3 low = camera->ViewportToWorld({0, 0, 0}), high = camera->ViewportToWorld({1, 1, 0});
    // The bounds are cut by 1.28 and .64 on each side, so the view must lie inside the ground with
    // that margin to spare.
    const Area whole =
        AreaBetween({ground.min.x + 1.28f, ground.min.y + .64f}, {ground.max.x - 1.28f, ground.max.y - .64f});
    ASSERT_TRUE(whole.Contains(AreaBetween({low.x, low.y}, {high.x, high.y}))) << "in frame " << frame;
  }
  // Proves that the eye has travelled; with a still camera the loop would show little.
  EXPECT_GT(camera->object->Position().x, 50);
}

TEST_F(MapTerrain, ARestartGivesTheSameLand) {
  const auto before = Land();
  // Two empty lands would be equal as well, so the meshes must have vertices before the comparison
  // means anything.
  for (const char* mesh : {"ground", "sand", "water", "shore", "field", "border1", "heights"})
    EXPECT_FALSE(before.at(mesh).empty()) << mesh;
  const int decorations = TiledMapDecorate::tiledDrawsDecorateMap->Count();
  Restart();
  EXPECT_TRUE(Land() == before);
  EXPECT_EQ(TiledMapDecorate::tiledDrawsDecorateMap->Count(), decorations);
}

}  // namespace
