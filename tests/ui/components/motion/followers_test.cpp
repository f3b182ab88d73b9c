/*
 * Checks components that keep one object in step with another: interface plates over points of the
 * world, objects that follow or face something, and a target shifted by tilting the device. Most
 * tests place the eye, the point or the army, run some frames and compare screen positions. They
 * do so because a plate and its point are seen by different cameras. Other tests check when a
 * follower reports, rests, hides or switches itself off.
 */
#include "ui/components/motion/followers.h"

#include "ui/components/motion/gravity_controller.h"
#include "ui/framework/manager/ui_system.h"

using namespace platform;

namespace {

class Followers : public UiSystem {
 protected:
  Followers() {
    // From here the world's origin is 50 ahead, a distance that the expected scale below relies
    // on.
    eye->object->SetPosition({0, 0, -50});
    plate->name = "Plate";
  }
  void ExpectOver(Vec3 point, Vec2 offset = {}) {
    // The point is projected by the eye and the plate by the interface camera. They match when
    // both land on the same pixel, apart from the offset.
    const Vec3 wanted = eye->WorldToScreen(point), seen = manager->UICamera->WorldToScreen(plate->Position());
    EXPECT_NEAR(seen.x, wanted.x + offset.x, .01);
    EXPECT_NEAR(seen.y, wanted.y + offset.y, .01);
    EXPECT_NEAR(plate->LocalPosition().z, 0, .01);
  }
  Ref<Camera> eye = SceneObject::Create("Eye")->Add<Camera>();
  Ref<SceneObject> plate = Builder::CreatePrefab_UIBase(manager->GetLayerById(0), {}),
                   army = SceneObject::Create("Army");
};

TEST_F(Followers, APlateStaysOverItsPointAndRestsWhenNothingMoves) {
  const auto follower = UIFollowWorld::SetUIFollowWorld(*plate, eye, 3, 4, 0, 1, true, 100);
  follower->onVisible = Note("seen");
  follower->onInvisible = Note("hidden");
  // The points lie 200 ahead of the eye, 10 behind it and, in the script, 50 ahead. Only the last
  // leaves the plate seen.
  follower->StartFollow(0, 0, 150);
  follower->StartFollow(0, 0, -60);
  follower->StopFollow();
  Lua("CS.UIFollowWorld.GetUIFollowWorld(SceneObject.Find('Plate')):StartFollow(0, 0, 0)");
  Frames(3);
  EXPECT_EQ(TakeDiary(), "hidden hidden seen");
  // The scale is 100 divided by the distance of 50.
  EXPECT_EQ(plate->LocalScale(), (Vec3{2, 2, 0}));
  ExpectOver({0, 1, 0}, {3, 4});

  eye->object->SetRotation(FromEuler({5, 10, 0}));
  Frames(3);
  // Three frames bring one report, since the camera has turned only once and the follower rests
  // after that.
  EXPECT_EQ(diary, "seen");
  ExpectOver({0, 1, 0}, {3, 4});
}

TEST_F(Followers, APlateStaysOverItsPointAlsoWhenItsWindowChangesOrMoves) {
  UIFollowWorld::SetUIFollowWorld(*plate, eye, 0, 0, 0, 0, false, 1)->StartFollow(0, 1, 0);
  const auto window = [this](float place) {
    const auto made = Builder::CreatePrefab_UIBase(manager->GetLayerById(0), {});
    made->SetLocalPosition({place, 0, 0});
    return made;
  };
  const Ref<SceneObject> windows[] = {window(50), window(-50)};
  // Neither the eye nor the point moves here. The follower has to notice that the parent changed,
  // or the plate would be carried along with its window.
  for (const auto next : windows) {
    plate->SetParent(next);
    Frames(1);
    ExpectOver({0, 1, 0});
  }
  windows[1]->SetLocalPosition({});
  Frames(1);
  ExpectOver({0, 1, 0});
}

TEST_F(Followers, WithoutACanvasCameraAFollowerGivesUp) {
  const auto follower = UIFollowWorld::SetUIFollowWorld(*army, eye, 0, 0, 0, 0, false, 1);
  // The army stands in no canvas, so no camera can be found. The follower switches itself off, and
  // so the message appears once and not in each frame.
  Frames(3);
  EXPECT_FALSE(follower->Enabled());
  EXPECT_EQ(TakeLog(), "无法获取Canvas上的摄像机\n");
}

TEST_F(Followers, APlateGoesWithItsArmyUntilThatEnds) {
  Lua(R"(local follower = CS.UIFollowTransform.ToUIFollowTransformAddOffset(SceneObject.Find('Plate'), {0, 2, 0})
    follower:SetWorldOffset{9, 9}
    follower.WorkCamera, follower.Target = SceneObject.Find('Eye'):GetComponent('Camera'), SceneObject.Find('Army'))");
  army->SetPosition({5, 0, 0});
  Frames(1);
  // The place is the army's 5 plus the offset of 2 upwards. The 9s of the second setter do not
  // enter into it.
  ExpectOver({5, 2, 0});
  DestroyNow(army);
  Frames(1);
  EXPECT_FALSE(plate->Get<UIFollowTransform>()->Enabled());
}

TEST_F(Followers, ALookerAddsItsOffsetOnceAndHidesWithItsTarget) {
  const auto look = plate->Add<UILookTransform>();
  look->SetTarget(army, manager->UICamera, 10, 20, 30);
  Frames(1);  // there is no virtual camera
  look->mainCamera = eye;
  army->SetPosition({5, 0, 0});
  // Several frames show that the offset is not added up: it would be 30 and 60 after three.
  Frames(3);
  ExpectOver({5, 0, 0}, {10, 20});
  army->SetActive(false);
  Frames(1);
  EXPECT_FALSE(plate->ActiveSelf());
}

TEST_F(Followers, ObjectsFollowOthersAndTurnWithTheCamera) {
  const auto flag = SceneObject::Create("Flag");
  // The turning object is given no camera, so the one with this tag has to be found.
  eye->object->tag = "MainCamera";
  eye->object->SetRotation(FromEuler({0, 30, 0}));
  flag->Add<Billborad>();
  Lua("CS.Follow.StartFollowAddOffset(SceneObject.Find('Flag'), SceneObject.Find('Army'), 0, 3, 0)");
  Frames(1);
  EXPECT_EQ(flag->Position(), (Vec3{0, 3, 0}));
  EXPECT_EQ(flag->Rotation(), eye->object->Rotation());
  flag->SetPosition({1, 1, 1});  // stays until the army moves
  Frames(1);
  EXPECT_EQ(flag->Position(), (Vec3{1, 1, 1}));
}

TEST_F(Followers, TiltShiftsTheTargetFromItsRest) {
  army->SetLocalPosition({100, 0, 0});
  const auto tilt = army->Add<GravityController>();
  // A frame without a target has to pass without harm.
  Frames(1);  // without a target
  tilt->target = eye->object;
  Input::Feed({.kind = InputEvent::Tilt, .value = {1, -.5f, 0}});
  Frames(1);
  // These are a fifth of 110 and -5, so the first frame covers only part of the way. 110 is the
  // army's own x of 100 plus a tilt of 1 times 10, and z stays as it was.
  EXPECT_EQ(eye->object->LocalPosition(), (Vec3{22, -1, -50}));
  Lua("SceneObject.Find('Army'):GetComponent('GravityController'):SetInit(10, 10, 1, 2, 7)");
  Frames(1);
  // With the new settings one frame goes the whole way, and the vertical shift has doubled from -5
  // to -10.
  EXPECT_EQ(eye->object->LocalPosition(), (Vec3{110, -10, -50}));
}

}  // namespace
