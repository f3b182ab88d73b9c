/*
 * Sets up a camera, its controller and a few units in a bare scene and compares where camera,
 * lines and debug drawing end up. Units added through Unit() go into the service that Init gave
 * the controller, so they are at once what the camera can follow. Movement comes from
 * app.Run(frames, seconds): a test sets positions, runs, then compares.
 */
#include "battleview/scene/camera/camera_controller.h"

#include <gtest/gtest.h>

#include <cmath>

#include "battleview/scene/camera/line_components.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "config/game_rows.h"
#include "platform/scene/app.h"
#include "platform/scene/debug_lines.h"
#include "support/near.h"

namespace {

using namespace platform;
using namespace BattleNew::Views::Components;
using BattleNew::Views::SceneObjects::UnitObject;

// The camera is 10 above the origin and looks straight down with 90 degrees: the view's lower edge lies 10
// behind it.
struct BattleRig : testing::Test {
  BattleRig() {
    camera->fieldOfView = 90;
    rig->SetPosition({0, 10, 0});
    rig->SetRotation(FromEuler({90, 0, 0}));
    controller->Init({}, true, nullptr, units, camera);
  }
  Ref<UnitObject> Unit(Vec3 place) {
    const auto unit = SceneObject::Create("unit")->Add<UnitObject>();
    unit->SetPosition(place);
    units->Units->Set(std::uint64_t(units->Units->Count()), unit);
    return unit;
  }

  // Members are built in this order: the app has to exist before the first scene object, and the
  // rig before its components.
  App app;
  Shared<BattleNew::Views::Services::SceneUnitService> units =
      Make<BattleNew::Views::Services::SceneUnitService>();
  Ref<SceneObject> rig = SceneObject::Create("rig");
  Ref<Camera> camera = rig->Add<Camera>();
  Ref<CameraController> controller = rig->Add<CameraController>();
};

TEST_F(BattleRig, FootprintLiesWhereTheLowerEdgesMeetTheGround) {
  const auto ground = controller->GetCameraCornersPoints();
  const float wide = camera->Aspect();
  // A point 1000 deep along the lower edge, at 45 degrees, lies 1000 behind the camera; the corner
  // is expected at height 0 instead of its true -990.
  EXPECT_TRUE(Near(ground[CameraController::kFarLeft], {-1000 * wide, 0, -1000}, .1f));
  EXPECT_TRUE(Near(ground[CameraController::kNearLeft], {-10 * wide, 0, -10}));
  EXPECT_TRUE(Near(ground[CameraController::kNearRight], {10 * wide, 0, -10}));
}

TEST_F(BattleRig, TimedMoveTurnsThroughZeroWaitsWhileDisabledAndSkipsNonsense) {
  // Yaw goes from 350 to 10 through 0, not back through 180. After half of the second all is
  // halfway: x 4, pitch 40, yaw 0, field of view 60. The two disabled frames must not count.
  rig->SetRotation(FromEuler({30, 350, 0}));
  controller->PlayLerpMove(1, 30, {8, 10, 0}, {50, 10, 0});
  app.Run(2, .25);
  controller->SetEnabled(false);
  app.Run(2, .25);
  EXPECT_TRUE(Near(rig->Position(), {4, 10, 0}));
  EXPECT_TRUE(TurnedTo(rig->Rotation(), {40, 0, 0}));
  EXPECT_FLOAT_EQ(camera->fieldOfView, 60);

  controller->SetEnabled(true);
  app.Run(2, .3);
  EXPECT_TRUE(Near(rig->Position(), {8, 10, 0}));
  rig->SetPosition({});
  app.Run(1);
  EXPECT_EQ(rig->Position(), Vec3{}) << "it has let go";
  // Without a duration the field of view jumps to 45, while a goal that is not a number leaves the
  // position alone.
  controller->PlayLerpMove(0, 45, {NAN, 0, 0}, {});
  app.Run(1);
  EXPECT_EQ(rig->Position(), Vec3{});
  EXPECT_EQ(camera->fieldOfView, 45);
}

TEST_F(BattleRig, FollowKeepsTheNearestUnitJustInView) {
  CameraZoomConfig beyond;
  beyond.CameraInitInfo = {0, 0, 50};
  Unit({0, 0, -500})->HasFollowUI = false;
  Unit({0, 0, 500})->SetActive(false);
  const auto unit = Unit({});
  for (const float way : {1.f, -1.f}) {  // the camera looks along +z, then -z
    controller->Init({}, true, way > 0 ? nullptr : &beyond, units, camera);
    controller->PlayAutoFollow();
    // In a frame of 0.1 s a gap of 6 moves the camera by 1.5, 3 by 0.2, 0.5 not at all, and -0.1
    // takes it back by 1.5. The rig is put back before each case, as its own step would change the
    // next gap.
    for (const auto& [gap, speed] : {std::pair{6.f, 15.f}, {3, 2}, {.5f, 0}, {-.1f, -15}}) {
      rig->SetPosition({0, 10, 0});
      rig->SetRotation(FromEuler({90, way > 0 ? 0.f : 180.f, 0}));
      unit->SetPosition({0, 0, way * (90 + gap)});
      app.Run(1, .1);
      EXPECT_TRUE(Near(rig->Position(), {0, 10, way * speed * .1f})) << way << " " << gap;
    }
  }
}

TEST_F(BattleRig, FollowTakesHeightAndPitchFromBetweenTwoLevels) {
  controller->pointsConfigs = {{30, 50, 60}, {20, 30, 50}, {10, 20, 40}};
  EXPECT_EQ(std::pair(controller->GetPreLevel(15), controller->GetNextLevel(15)), std::pair(1, 2));
  EXPECT_EQ(std::pair(controller->GetPreLevel(35), controller->GetNextLevel(5)), std::pair(-1, 0));
  Unit({0, 0, 300});
  // One frame at speed 15 brings z from -16.5 to -15. A distance of 15 is midway between the
  // levels at 20 and 10, so the height is (30 + 20) / 2 = 25 and the pitch (50 + 40) / 2 = 45.
  rig->SetPosition({0, 10, -16.5f});
  rig->SetRotation(FromEuler({80, 0, 0}));
  controller->PlayAutoFollow();
  app.Run(1, .1);
  EXPECT_TRUE(Near(rig->Position(), {0, 25, -15}));
  EXPECT_TRUE(TurnedTo(rig->Rotation(), {45, 0, 0}));
}

TEST_F(BattleRig, LinesRunThroughTheirUnits) {
  const auto lines = rig->Add<BatchLineRenderer>();
  const auto line = rig->Add<LineRenderer>();
  lines->lineRenderers = {line};
  const auto first = Unit({1, 0, 2}), second = Unit({}), third = Unit({5, 0, 5});
  lines->SetSceneObjects({first, second, third});
  app.Run(1);
  second->SetPosition({3, 0, 4});
  // A destroyed unit keeps its last point in the line; points lie 1 above their units.
  DestroyNow(third);
  app.Run(1);
  EXPECT_EQ(line->positions, (std::vector<Vec3>{{1, 1, 2}, {3, 1, 4}, {5, 1, 5}}));
  lines->SetSceneObjects({first});
  app.Run(1);
  EXPECT_EQ(line->positions, std::vector<Vec3>(2));
}

TEST_F(BattleRig, ViewerDrawsTheViewVolumeForDevelopers) {
  const auto viewer = rig->Add<DrawLineCamereViewer>();
  std::vector<Vec3> ends;
  const auto pass = [&] { DebugLines::Pass([&](Vec3, Vec3 to, Color) { ends.push_back(to); }); };
  pass();
  viewer->SetEnabled(false);
  pass();
  // The disabled viewer adds nothing, so all 15 ends stem from the first pass. End 4 lies 1000
  // deep straight below the camera: 10 - 1000 = -990.
  ASSERT_EQ(ends.size(), 15u);
  EXPECT_TRUE(Near(ends[4], {0, -990, 0}, .1f));
}

}  // namespace
