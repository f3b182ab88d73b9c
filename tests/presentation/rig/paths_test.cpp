#include "platform/scene/templates.h"
#include "platform/script/scripts.h"
#include "presentation/rig/paths/dolly.h"
#include "presentation/rig/paths/waypoint_paths.h"
#include "presentation/rig/stages/composer.h"
#include "support/camera_rig.h"
#include "support/near.h"

using namespace platform;
using namespace TolvekAmbrel::Graphic;
using enum KzvPathBase::PositionUnits;

namespace {

struct Paths : testing::Test, CameraRig {
  const Place track = SceneObject::Create("Track");

  Ref<KzvSmoothPath> Smooth(std::vector<KzvSmoothPath::Waypoint> waypoints, bool looped = false) {
    const auto path = track->Add<KzvSmoothPath>();
    path->m_Waypoints = std::move(waypoints);
    path->m_Looped = looped;
    return path;
  }
  Ref<KzvSmoothPath> Ring() {
    return Smooth({{{0, 0, 10}}, {{10, 0, 0}}, {{0, 0, -10}}, {{-10, 0, 0}}}, true);
  }
  Ref<KzvSmoothPath> Line(int segments) {  // along x, a unit each
    const auto path = Smooth({});
    for (int i = 0; i <= segments; ++i) path->m_Waypoints.push_back({{float(i), 0, 0}});
    return path;
  }
};

}  // namespace

TEST_F(Paths, TangentsShapeAPathThatLiesInItsObjectsSpace) {
  track->SetPosition({0, 5, 0});
  track->SetLocalScale({2, 2, 2});
  const auto path = track->Add<KzvPath>();
  path->m_Waypoints = {{{0, 0, 0}, {0, 0, 4}, 10}, {{8, 0, 0}, {0, 0, -4}, 710}};
  EXPECT_EQ(path->EvaluatePosition(7), (Vec3{16, 5, 0}));
  EXPECT_EQ(path->EvaluateTangent(1), (Vec3{0, 0, -8}));
  EXPECT_TRUE(Near(path->EvaluatePosition(.5f), {8, 5, 6}));
  EXPECT_TRUE(TurnedTo(path->EvaluateOrientation(.5f), {0, 90, 360}));

  path->m_Looped = true;
  EXPECT_EQ(path->EvaluatePosition(2), (Vec3{0, 5, 0}));
  EXPECT_EQ(path->EvaluatePosition(-1e-9f), (Vec3{0, 5, 0}));
  EXPECT_TRUE(Near(path->EvaluatePosition(-.5f), {8, 5, -6}));
  EXPECT_TRUE(TurnedTo(path->EvaluateOrientation(1.5f), {0, -90, 180}));  // from 350 back to 10
}

TEST_F(Paths, ASmoothPathPassesItsWaypointsWithoutAKinkOrAJerk) {
  const auto path =
      Smooth({{{0, 0, 0}, 0}, {{5, 1, 0}, 30}, {{6, 0, 7}, -10}, {{1, 3, 9}, 0}, {{-4, 0, 3}, 5}});
  for (const bool looped : {false, true}) {
    path->m_Looped = looped;
    EXPECT_TRUE(Near(path->EvaluatePosition(path->MaxPos()), looped ? Vec3{} : Vec3{-4, 0, 3}));
    for (int i = looped ? 0 : 1; i < int(path->MaxPos()); ++i) {
      const auto tangent = [&](float beside) { return path->EvaluateTangent(float(i) + beside); };
      const KzvSmoothPath::Waypoint& waypoint = path->m_Waypoints[std::size_t(i)];
      const Vec3 angles = ToEuler(LookRotation(tangent(0)));
      EXPECT_TRUE(Near(path->EvaluatePosition(float(i)), waypoint.position));
      EXPECT_TRUE(TurnedTo(path->EvaluateOrientation(float(i)), {angles.x, angles.y, waypoint.roll}));
      EXPECT_TRUE(Near(tangent(-1e-4f), tangent(0), i > 0 ? .05f : .2f))
          << i;  // a seam is only nearly smooth
      if (i > 0)
        EXPECT_TRUE(Near((tangent(0) - tangent(-.01f)) * 100, (tangent(.01f) - tangent(0)) * 100, .5f)) << i;
    }
  }
}

TEST_F(Paths, OnesWithoutLengthGiveTheirPlaceAndForward) {
  track->SetPosition({1, 2, 3});
  track->SetRotation(FromEuler({0, 90, 0}));
  const Ref<KzvPathBase> paths[] = {track->Add<KzvPath>(), Smooth({}), Smooth({{}}, true)};
  for (const auto path : paths) {
    EXPECT_TRUE(Near(path->EvaluatePositionAtUnit(3, Distance), {1, 2, 3}));
    EXPECT_TRUE(Near(path->EvaluateTangent(3), kWorldRight));
    EXPECT_TRUE(TurnedTo(path->EvaluateOrientation(3), {0, 90, 0}));
  }
}

TEST_F(Paths, DistancesAndPositionsConvertIntoEachOther) {
  const auto ring = Ring();
  EXPECT_NEAR(ring->PathLength(), 62, .1f);
  EXPECT_EQ(ring->NormalizePos(-1), 3);
  EXPECT_EQ(ring->NormalizePos(9), 1);
  EXPECT_NEAR(ring->GetPathPositionFromDistance(ring->PathLength() * -1.25f), 3, .005f);

  const auto uneven =
      track->Add<KzvPath>();  // its first segment has no length, and its second is slow at both ends
  uneven->m_Waypoints = {{}, {}, {{10, 0, 0}}};
  uneven->m_Resolution = 100;
  for (const float distance : {0.f, 1.f, 2.5f, 9.f, 10.f}) {
    EXPECT_TRUE(Near(uneven->EvaluatePositionAtUnit(distance, Distance), {distance, 0, 0}, .01f));
    EXPECT_NEAR(uneven->GetPathDistanceFromPosition(uneven->GetPathPositionFromDistance(distance)), distance,
                .01f);
  }
  EXPECT_EQ(uneven->GetPathPositionFromDistance(99), 2);
  uneven->m_Resolution = 0;
  EXPECT_EQ(uneven->PathLength(), 0);
  EXPECT_EQ(uneven->GetPathPositionFromDistance(5), 0);
}

TEST_F(Paths, TheClosestPointIsSoughtWithinTheRadius) {
  const auto line = Line(80);
  const struct {
    float beside;
    int segment, radius, steps;
    float found;
  } cases[] = {
      {4.3f, 3, 1, 5, 4.3f}, {9, 3, 1, 1, 5}, {-9, 3, 1, 1, 2}, {9, 3, -1, 0, 9}, {70.5f, 0, -1, 100, 70.5f}};
  for (const auto& [beside, segment, radius, steps, found] : cases)
    EXPECT_NEAR(line->FindClosestPoint({beside, .1f, 0}, segment, radius, steps), found, .002f) << beside;
  EXPECT_NEAR(Ring()->FindClosestPoint({-9, 0, 9}, 0, 1, 5), -.5f, .03f);
}

TEST_F(Paths, ACartStopsAtTheEndAndGoesOnWhenAScriptLengthensThePath) {
  const auto cart = Instantiate(LoadTemplate(R"({"name": "Line", "components": [
      {"class": "KzvSmoothPath", "m_Waypoints": [{}, {"position": [10, 0, 0]}]}],
    "children": [{"name": "Cart", "components": [{"class": "DollyCart", "m_Path": "", "m_Speed": 2}]}]})"))
                        ->Child(0);
  app.Run(60);
  EXPECT_TRUE(Near(cart->Position(), {2, 0, 0}));
  EXPECT_TRUE(TurnedTo(cart->Rotation(), {0, 90, 0}));
  app.Run(300);
  EXPECT_TRUE(Near(cart->Position(), {10, 0, 0}));

  OpenScripts();
  RunScript(R"(
    local path = CS.platform.SceneObject.Find('Line(Clone)'):GetComponent('KzvSmoothPath')
    path.m_Waypoints[1] = CS.TolvekAmbrel.Graphic.KzvSmoothPath.Waypoint(CS.platform.Vec3(20, 0, 0), 0)
    assert(math.abs(path.PathLength - 20) < 0.001))");
  CloseScripts();
  cart->Get<DollyCart>()->m_UpdateMethod = DollyCart::UpdateMethod::FixedUpdate;
  app.Run(60);
  EXPECT_TRUE(Near(cart->Position(), {12, 0, 0}, .05f));
}

TEST_F(Paths, ADollyIsDampedTheShortWayRoundALoop) {
  const auto dolly = With<TrackedDolly>();
  dolly->m_Path = Ring();
  dolly->m_CameraUp = TrackedDolly::CameraUpMode::Path;
  dolly->m_PathOffset = {0, 1, 0};
  dolly->m_ZDamping = 2;
  dolly->m_PathPosition = 3.9f;
  Snap();
  dolly->m_PathPosition = .1f;
  Play(60);
  EXPECT_TRUE(Near(camera->Position(), dolly->m_Path->EvaluatePosition(.08f) + kWorldUp));
  EXPECT_TRUE(TurnedTo(camera->Rotation(), ToEuler(dolly->m_Path->EvaluateOrientation(.08f))));

  dolly->m_ZDamping = 0;
  dolly->m_YDamping = 2;
  dolly->m_PathOffset = {0, 11, 0};
  dolly->m_PathPosition = 1;
  Play(60);
  EXPECT_TRUE(Near(camera->Position(), {10, 10, 0}));
}

TEST_F(Paths, ADollyThatCirclesAboveItsTargetStaysLevel) {
  const auto dolly = With<TrackedDolly, Composer>(true);
  dolly->m_Path = Ring();
  dolly->m_PathOffset = {0, 8, 0};
  for (int i = 0; i < 400; ++i) {
    dolly->m_PathPosition += .01f;
    Play();
  }
  EXPECT_NEAR((camera->Rotation() * kWorldRight).y, 0, .02f);
}

TEST_F(Paths, ADollyStaysBesideItsTargetAndTakesTheTurnOfItsMode) {
  using enum TrackedDolly::CameraUpMode;
  const auto dolly = With<TrackedDolly>();
  track->SetLocalScale({2, 2, 2});
  track->SetRotation(FromEuler({30, 0, 0}));  // rolls a path along x
  dolly->m_Path = Line(10);
  dolly->m_PositionUnits = Distance;
  dolly->m_ZDamping = 0;
  dolly->m_AutoDolly = {true, -1, 2, 5};
  target->SetPosition({15, 3, 0});
  Play();
  EXPECT_LT(camera->Position().x, 6);  // the search for the nearest point ends there
  Play(5);
  EXPECT_TRUE(Near(camera->Position(), {14, 0, 0}, .02f));

  target->SetRotation(FromEuler({10, 20, 30}));
  const std::pair<TrackedDolly::CameraUpMode, Vec3> cases[] = {{Default, {5, 6, 0}},
                                                               {Path, {0, 90, 30}},
                                                               {PathNoRoll, {0, 90, 0}},
                                                               {FollowTarget, {10, 20, 30}},
                                                               {FollowTargetNoRoll, {10, 20, 0}}};
  for (const auto& [mode, angles] : cases) {
    dolly->m_CameraUp = mode;
    rig->ReferenceUp = kWorldUp;
    camera->SetRotation(FromEuler({5, 6, 7}));
    Play();
    EXPECT_TRUE(TurnedTo(camera->Rotation(), angles)) << NameOf(mode);
  }
}
