#include "battleview/scene/camera/camera_service.h"

#include <gtest/gtest.h>

#include "game/battleview/shown_battle.h"
#include "support/near.h"

namespace {

using namespace platform;

struct BattleCamera : testing::Test, ShownBattle {
  void Begin() {
    Open();
    rig = scene->SceneAssetService->SceneBaseMap->FindNode("CameraRoot");
    manager->BattleStart();
  }
  // The battle stands still, so that the camera has nothing to follow.
  void BeginStill() {
    Begin();
    StandStill();
  }
  void StandStill() {
    for (BattleSystem::BattleRole* role : manager->Battle->Scene->AllChiefs) role->SetEnable(false);
    AllowFingers();
    camera->OnCameraMoved += [this] { ++reports; };
  }
  void AllowFingers() {  // to zoom, and to pan where that leaves room
    Lua("manager.SceneManager.CameraService:CameraLerpMove(0, 40, -50, 40, 0, 0, 35, 20, 0.2)");
    camera->SetDragOffset(0, 0);
    Step(5, .1);
  }
  void Finger(InputEvent::Kind kind, int id, Vec2 place) {
    CollectDraws();
    FrameDraws().Reset();
    Input::Feed({.kind = kind, .id = id, .position = place});
    Step(1);
  }
  void Pinch(std::initializer_list<float> widths) {  // two fingers, at first 400 pixels apart
    Finger(InputEvent::FingerDown, 0, {400, 400});
    Finger(InputEvent::FingerDown, 1, {800, 400});
    for (const float width : widths) Finger(InputEvent::FingerMove, 1, {400 + width, 400});
    Finger(InputEvent::FingerUp, 1, {400 + *std::rbegin(widths), 400});
    Finger(InputEvent::FingerUp, 0, {400, 400});
    Step(20, .1);
  }
  void Drag(float pixels) {  // the finger stays down
    Finger(InputEvent::FingerDown, 0, {600, 400});
    Finger(InputEvent::FingerMove, 0, {600 + pixels, 400});
  }

  Ref<BattleNew::Views::Services::CameraService> camera = scene->CameraService;
  Ref<SceneObject> rig;
  int reports = 0;
};

TEST_F(BattleCamera, FollowsTheAttackersInDepthUnlessItIsBusy) {
  Begin();
  const Vec3 start = rig->Position();
  for (BattleSystem::BattleRole* role : manager->Battle->Scene->AllChiefs) {
    role->SetAIEnable(false);
    role->Position.y += role->Camp == 0 ? 10 : 100;
  }
  Step(1, .25);
  EXPECT_TRUE(Near(rig->Position(), start + Vec3{0, 0, 2.5f}, .2f));
  const float followed = rig->Position().z - start.z;

  camera->CameraLerpMove(1, 20, -30, 40, 0, 0, 30, 30, 1);
  EXPECT_FALSE(camera->UserControlZoomEnable);
  Step(21, .05);
  EXPECT_TRUE(Near(rig->Position(), {1, 20, -30 + followed}));
  EXPECT_EQ(camera->GetBattleCameraState(), 1);
  Step(3, .05);
  EXPECT_EQ(camera->GetBattleCameraState(), 0);
  Step(50, .2);
  EXPECT_TRUE(Near(rig->Position(), {1, 20, -20}, .5f));
}

TEST_F(BattleCamera, TwoFingersZoomWithinTheLimitsAndThenOnePansAndEasesBack) {
  BeginStill();
  const Vec3 base = rig->Position();
  Drag(30);
  EXPECT_EQ(rig->Position(), base) << "there is no room before zooming in";
  EXPECT_EQ(camera->GetBattleCameraState(), 0);
  EXPECT_EQ(reports, 1);
  Finger(InputEvent::FingerUp, 0, {630, 400});

  for (const auto& [width, fov] : {std::pair{350.f, 30.f}, {800, 35}, {100, 20}}) {
    Pinch({width});
    EXPECT_NEAR(camera->Camera->fieldOfView, fov, .01) << width;
  }
  for (const float side : {1.f, -1.f}) {
    manager->ShowAttacker = side > 0;
    Drag(30);
    Finger(InputEvent::FingerMove, 0, {1000, 400});  // beyond the limit
    EXPECT_TRUE(Near(rig->Position(), base + Vec3{3 * side, 0, 0}));
    EXPECT_EQ(camera->GetBattleCameraState(), 1);
    Finger(InputEvent::FingerUp, 0, {1000, 400});
    Step(2, .1);
    EXPECT_TRUE(Near(rig->Position(), base + Vec3{3 * side, 0, 0}));
    Step(15, .1);
    EXPECT_TRUE(Near(rig->Position(), base));
  }
}

TEST_F(BattleCamera, APanEasesBackAlsoWhileItFollowsTheArmies) {
  Begin();
  AllowFingers();
  Pinch({100});
  Drag(30);
  Finger(InputEvent::FingerUp, 0, {630, 400});
  Step(2, .1);
  float left = rig->Position().x;
  EXPECT_NEAR(left, 3, .001);
  for (int frame = 0; frame < 30; ++frame) {
    Step(1, .05);
    const float now = rig->Position().x;
    ASSERT_TRUE(now > -.001f && now < left + .001f) << now << " after " << left;
    left = now;
  }
  EXPECT_NEAR(left, 0, .001);

  Drag(30);
  Finger(InputEvent::FingerUp, 0, {630, 400});
  manager->ReStart(NewSource());
  EXPECT_TRUE(Near(rig->Position(), {0, 40, -50}, .01f));
}

TEST_F(BattleCamera, APanEndsAlsoWhenScriptsHaveForbiddenItMeanwhile) {
  BeginStill();
  Pinch({100});
  Drag(30);
  camera->UserControlEnable = camera->UserControlZoomEnable = false;
  Finger(InputEvent::FingerUp, 0, {630, 400});
  EXPECT_EQ(camera->GetBattleCameraState(), 0);
  Step(20, .1);
  EXPECT_NEAR(rig->Position().x, 0, .001);

  camera->SetDragOffset(0, 0);
  Drag(30);
  EXPECT_EQ(camera->GetBattleCameraState(), 1);
  uiRoot->SetActive(false);
  EXPECT_EQ(camera->GetBattleCameraState(), 0) << "a page covers the battle";
  Step(20, .1);
  EXPECT_NEAR(rig->Position().x, 0, .001);

  Finger(InputEvent::FingerUp, 0, {630, 400});
  uiRoot->SetActive(true);
  camera->CameraLerpMove(0, 40, -50, 40, 0, 0, 35, 20, .1f);
  Drag(30);
  Step(10, .1);
  Finger(InputEvent::FingerMove, 0, {660, 400});  // pans on after the timed move
  EXPECT_NEAR(rig->Position().x, 3, .001);
  uiRoot->SetActive(false);
  Step(20, .1);
  EXPECT_NEAR(rig->Position().x, 0, .001);
}

TEST_F(BattleCamera, ATimedMoveArrivesWhateverTheFingersDo) {
  Begin();
  AllowFingers();
  Pinch({100});
  const auto lift = [this] { Finger(InputEvent::FingerUp, 0, {630, 400}); };
  const auto move = [this](float height) {
    camera->CameraLerpMove(0, height, -50, 40, 0, 0, 35, 20, .5f);
    Step(1, .1);
  };
  const auto arrives = [this](float height) {
    Step(30, .1);
    EXPECT_NEAR(rig->Position().x, 0, .001);
    EXPECT_NEAR(rig->Position().y, height, .001);
    EXPECT_EQ(camera->GetBattleCameraState(), 0);
  };
  move(60);
  Drag(30);
  lift();
  arrives(60);

  move(40);
  Drag(30);
  Step(10, .1);
  lift();
  arrives(40);

  Drag(30);
  move(60);
  lift();
  arrives(60);

  Drag(30);
  lift();
  Step(5, .1);
  move(40);
  arrives(40);
}

TEST_F(BattleCamera, ATimedMoveArrivesAlsoInTheLongFramesOfFastBattles) {
  Begin();
  camera->CameraLerpMove(0, 60, -50, 40, 0, 0, 30, 30, .5f);
  Step(10, .4);
  EXPECT_NEAR(rig->Position().y, 60, .001);
}

TEST_F(BattleCamera, ShakesOnceAtATimeAndAgainAfterARestart) {
  BeginStill();
  const Ref<SceneObject> eye = camera->ShakeRoot;
  camera->Shake(.5f, {1, 1, 1});
  camera->Shake(5, {1, 1, 1});
  Step(10);
  EXPECT_NE(eye->LocalPosition(), Vec3{});
  Step(25);
  EXPECT_EQ(eye->LocalPosition(), Vec3{});

  for (const bool allowed : {true, true, false}) {
    manager->IsCameraShake = allowed;
    camera->Shake(5, {1, 1, 1});
    Step(10);
    EXPECT_EQ(eye->LocalPosition() != Vec3{}, allowed);
    manager->ReStart(NewSource());
    Step(1);
    EXPECT_EQ(eye->LocalPosition(), Vec3{});
  }
}

TEST_F(BattleCamera, NextBattleFindsItAsTheFirstDidWhateverWasGoingOn) {
  Begin();
  const Vec3 first = rig->Position();
  Step(30, .1);
  ASSERT_FALSE(Near(rig->Position(), first, .1f));
  manager->ReStart(NewSource());
  EXPECT_TRUE(Near(rig->Position(), first));

  for (const bool leaves : {false, true}) {
    StandStill();
    Pinch({100});
    Drag(30);
    ASSERT_EQ(camera->GetBattleCameraState(), 1);
    if (leaves) {
      camera->CameraLerpMove(9, 9, 9, 0, 0, 0, 50, 50, 5);
      manager->Exit();
      Step(1);
      Begin();
    } else {
      manager->ReStart(NewSource());
    }
    EXPECT_EQ(camera->GetBattleCameraState(), 0);
    EXPECT_TRUE(rig->Get<BattleNew::Views::Components::CameraController>()->Enabled());
    EXPECT_TRUE(Near(rig->Position(), leaves ? first : Vec3{0, 40, -50}));
    Finger(InputEvent::FingerUp, 0, {630, 400});
  }
  camera->SetDragOffset(0, 0);
  Drag(30);
  EXPECT_NEAR(rig->Position().x, first.x, .001) << "this battle's player has not zoomed in yet";
}

TEST_F(BattleCamera, RestsWithoutARig) {
  FormUp();
  camera->Release();
  scene->SceneAssetService->SceneBaseMap->Remove("CameraRoot");
  log.entries.clear();
  manager->BattleSceneReady(BattleId(), NewSource(), uiRoot, kField);
  manager->BattleStart();
  camera->CameraLerpMove(0, 0, 0, 0, 0, 0, 30, 20, 1);
  camera->Shake(1, {1, 1, 1});
  Drag(30);
  manager->ReStart(NewSource());
  Step(5);
  EXPECT_EQ(camera->GetBattleCameraState(), 0);
  EXPECT_EQ(log.Count(LogKind::Error) + log.Count(LogKind::Exception), 1) << log.Text();
}

}  // namespace
