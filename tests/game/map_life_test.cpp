// The demo's map, played with a finger.
#include <gtest/gtest.h>

#include "platform/scene/time.h"
#include "support/played_game.h"
#include "worldmap/lerp_move.h"
#include "worldmap/mach_army.h"

using namespace platform;

namespace {

// Boots the whole demo for each test and, at the end, demands that nothing was logged as an error
// or exception along the way.
class MapLife : public testing::Test, protected PlayedGame {
 protected:
  MapLife() { Boot(); }
  ~MapLife() override {
    EXPECT_EQ(log.Count(LogKind::Error) + log.Count(LogKind::Exception), 0) << log.Text();
  }

  static Ref<SceneObject> Eye() { return SceneObject::Find("Eye"); }
  static Ref<SceneObject> Button(const std::string& name) { return SceneObject::Find("@_qirbtn_" + name); }
  // World place of a tile: u runs right and down, v left and down, and the tile 750, 750 is the
  // origin. For 755, 751 that gives x = 1.28 * 4 = 5.12 and y = -.64 * 6 = -3.84.
  static Vec3 PlaceOf(int u, int v) { return {1.28f * float(u - v), -.64f * float(u + v - 1500), 0}; }

  // The tile is projected through the camera, so the tap hits it wherever the eye is, as long as
  // it is on the screen.
  void TapTile(int u, int v) {
    const Vec3 place = Eye()->Child("Lens")->Get<Camera>()->WorldToScreen(PlaceOf(u, v));
    finger.TapAt({place.x, place.y});
    Step(1);
  }
  // Moves the finger by five times the step, then waits for the glide to end, so positions read
  // afterwards are final.
  void Fling(Vec2 step) {
    constexpr Vec2 kStart{760, 360};
    finger.Stroke({kStart, kStart + step * 5.f}, 5);
    RunUntil([] { return !Eye()->Get<LerpMove>()->MoveState(); });
  }
  // How near the army that is sent to Stonefield comes to Ironhold.
  float SendPastIronhold(int army) {
    TapTile(755, 751);
    Tap(Button("Send"));
    // If the army never appears, both distances stay at 99 and the checks below fail.
    float nearest = 99, missing = 99;
    Time::SetScale(4);  // as in a fast battle; armies must keep to the clock
    // The limit of 200 turns makes an army that never arrives a failure instead of an endless
    // loop.
    for (int i = 0; i < 200 && MachArmyManager::GetMachArmyObject(army); ++i) {
      const Vec2 at = MachArmyManager::GetMachArmyObject(army)->Position;
      const auto wayTo = [&](Vec3 town) { return Length(Vec3{at.x, at.y + .45f, 0} - town); };
      nearest = std::min(nearest, wayTo(PlaceOf(752, 749)));
      // Overwritten in each turn, so it ends as the distance just before the army vanished.
      missing = wayTo(PlaceOf(755, 751));
      Step(1, .2);
    }
    Time::SetScale(1);
    EXPECT_FALSE(MachArmyManager::GetMachArmyObject(army)) << "it has arrived";
    EXPECT_LT(missing, .5f) << "and not before it was there";
    return nearest;
  }
};

TEST_F(MapLife, ADragGlidesOnAndStopsAtTheRim) {
  const Vec3 start = Eye()->Position();
  Fling({-40, 0});
  EXPECT_GT(Eye()->Position().x - start.x, 1.5f * 200 / 50) << "further than the finger went";
  EXPECT_FALSE(Button("Scout"));

  // From here to the rim at 23, 23 it is .64 * 14 = 8.96 units, which two flings would overshoot
  // if nothing stopped them.
  Eye()->SetPosition(PlaceOf(30, 30));
  Fling({0, -60});
  Fling({0, -60});
  EXPECT_NEAR(Eye()->Position().y, PlaceOf(23, 23).y, .1);
  EXPECT_EQ(SceneObject::Find("Riders")->ChildCount(), 0);
  for (const auto sign : SceneObject::Find("Signs")->Children())
    EXPECT_LT(Length(sign->Position() - Eye()->Position()), 20);
}

TEST_F(MapLife, AMarchGoesRoundAClosedTown) {
  constexpr int kArmies = 301;  // with the patrol
  Step(2);
  EXPECT_TRUE(MachArmyManager::GetMachArmyObject(kArmies));
  // Of some 300 armies, just the ones near the eye have riders.
  EXPECT_GT(SceneObject::Find("Riders")->ChildCount(), 3);
  EXPECT_LT(SceneObject::Find("Riders")->ChildCount(), 40);

  EXPECT_LT(SendPastIronhold(kArmies + 1), .3f);
  // Once Ironhold is blocked, the same march must keep more than one unit away from it.
  TapTile(752, 749);
  Tap(Button("Block"));
  EXPECT_GT(SendPastIronhold(kArmies + 2), 1);
}

}  // namespace
