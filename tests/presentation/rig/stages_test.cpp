#include <cmath>

#include "application/application.h"
#include "platform/input/input.h"
#include "platform/scene/templates.h"
#include "platform/script/scripts.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/rig/fly_camera.h"
#include "presentation/rig/stages/composer.h"
#include "presentation/rig/stages/framing_transposer.h"
#include "presentation/rig/stages/noise.h"
#include "presentation/rig/stages/orbital_transposer.h"
#include "presentation/rig/stages/simple_stages.h"
#include "support/asset_files.h"
#include "support/camera_rig.h"
#include "support/caught_log.h"
#include "support/near.h"

using namespace platform;
using namespace TolvekAmbrel::Graphic;
using Binding = Transposer::BindingMode;
using Definition = OrbitalTransposer::Heading::HeadingDefinition;

namespace {

struct Stages : testing::Test, CameraRig {
  Stages() { Input::Clear(); }
  ~Stages() override { Input::Clear(); }
};

template <class Body>
void Undamp(Ref<Body> body) {
  body->m_XDamping = body->m_YDamping = body->m_ZDamping = 0;
}

void Feed(InputEvent event) {
  Input::Feed(std::move(event));
  Input::NewFrame();
}

}  // namespace

TEST_F(Stages, TheSimpleOnesCopyTheTargetOrLookAtIt) {
  With<HardLockToTarget, SameAsFollowObject>();
  target->SetPosition({1, 2, 3});
  target->SetRotation(FromEuler({10, 20, 30}));
  Play();
  EXPECT_TRUE(Near(camera->Position(), {1, 2, 3}));
  EXPECT_TRUE(TurnedTo(camera->Rotation(), {10, 20, 30}));

  const auto aim = camera->Add<HardLookAt>();
  rig->m_LookAt = target;
  const auto lookAlong = [&](Vec3 way, Vec3 up) {
    rig->ReferenceLookAt = rig->RawPosition + way;
    rig->ReferenceUp = up;
    aim->MutateCameraState(kStep);
    return rig->RawOrientation;
  };
  EXPECT_TRUE(TurnedTo(lookAlong({}, kWorldUp), {10, 20, 30}));
  EXPECT_TRUE(TurnedTo(lookAlong({1, -1, 0}, kWorldUp), {45, 90, 0}));
  EXPECT_TRUE(
      Near(lookAlong({1, -1, 0}, {}) * Vec3{1, 1, 0}, {1, 1, 0}));  // the shortest turn keeps its axis
}

TEST(Transposer, MeansItsOffsetInTheFrameOfItsBindingMode) {
  const Quat assigned = FromEuler({0, 180, 0}), later = FromEuler({0, 90, 40});
  const Vec3 offset{3, 2, 5};
  const std::pair<Binding, Vec3> cases[] = {
      {Binding::LockToTargetOnAssign, {-3, 2, -5}},
      {Binding::LockToTargetWithWorldUp, {5, 2, -3}},
      {Binding::LockToTargetNoRoll, {5, 2, -3}},
      {Binding::LockToTarget, later * offset},
      {Binding::WorldSpace, offset},
      {Binding::SimpleFollowWithWorldUp, {-5, 2, 0}},
  };
  for (const auto& [mode, wanted] : cases) {
    CameraRig world;
    const auto body = world.With<Transposer>();
    Undamp(body);
    body->m_BindingMode = mode;
    body->m_FollowOffset = offset;
    world.target->SetPosition({20, 0, 0});
    world.target->SetRotation(assigned);
    world.Play();
    world.target->SetRotation(later);
    world.Play();
    EXPECT_TRUE(Near(world.camera->Position(), Vec3{20, 0, 0} + wanted)) << NameOf(mode);
    EXPECT_TRUE(Near(body->GeTargetCameraPosition(kWorldUp), world.camera->Position())) << NameOf(mode);
  }
}

TEST_F(Stages, ATransposerGlidesInFromTheOriginAxisByAxis) {
  const auto body = With<Transposer>();
  body->m_XDamping = 0;
  body->m_ZDamping = 2;
  camera->SetPosition({500, 500, 500});
  target->SetPosition({100, 100, 100});
  Play(60);
  EXPECT_TRUE(Near(camera->Position(), {100, 99, 80}, .01f));
  Snap();
  EXPECT_TRUE(Near(camera->Position(), {100, 100, 90}));

  body->m_YawDamping = 2;
  target->SetRotation(FromEuler({0, -100, 0}));
  Play(60);
  EXPECT_TRUE(Near(camera->Position(), {110, 100, 100}, .01f));
}

TEST_F(Stages, RecoverFromAFrameWithoutNumbers) {
  const CaughtLog log;
  const auto body = With<Transposer, BasicNoisePerlin>();
  const auto noise = camera->Get<BasicNoisePerlin>();
  noise->m_NoiseProfile = Make<NoiseSettings>();
  noise->m_NoiseProfile->m_Position = {{{.01f, 1}, {.01f, 1}, {.01f, 1}}};
  body->m_XDamping = noise->m_FrequencyGain = std::nanf("");
  target->SetPosition({50, 0, 0});
  Play();
  Undamp(body);
  noise->m_FrequencyGain = 1;
  target->SetPosition({100, 0, 0});
  Play(2);
  const Vec3 place = camera->Position();
  EXPECT_TRUE(Near(place, {100, 0, -10}, .1f));
  Play(5);
  EXPECT_NE(camera->Position(), place) << "the hand still shakes";
}

// ---- orbiting ----

TEST(Transposer, WithoutRollStaysLevelBehindATargetThatSpiralsDown) {
  for (const bool orbits : {false, true}) {
    CameraRig world;
    const Ref<Transposer> body =
        orbits ? Ref<Transposer>(world.With<OrbitalTransposer>()) : world.With<Transposer>();
    body->m_BindingMode = Binding::LockToTargetNoRoll;
    for (int yaw = 0; yaw <= 360; yaw += 3) {
      world.target->SetRotation(FromEuler({30, float(yaw), 0}));
      world.Play();
    }
    EXPECT_TRUE(Near(world.rig->ReferenceUp, world.target->Rotation() * kWorldUp)) << orbits;
  }
}

TEST(AxisState, HasInertiaAndWrapsOrBrakesAtItsEnds) {
  AxisState axis(300, 2, 1, 350, "", false);
  axis.SetThresholds(0, 360, true);
  axis.m_InputAxisValue = 1;
  EXPECT_TRUE(axis.Update(.5f));
  EXPECT_FLOAT_EQ(axis.Value, 27.5f);  // at 75 a second
  axis.m_InputAxisValue = 0;
  EXPECT_FALSE(axis.Update(.5f));
  EXPECT_FLOAT_EQ(axis.Value, 46.25f);
  axis.Update(5);
  EXPECT_FLOAT_EQ(axis.Value, 46.25f);  // stopped, not reversed

  axis = AxisState(10, 0, 0, 5, "", true);
  axis.SetThresholds(0, 100, false);
  axis.m_InputAxisValue = 1;
  axis.Update(.1f);
  EXPECT_FLOAT_EQ(axis.Value, 4.5f);  // half the speed, half way into the last tenth
  axis.Update(9);
  EXPECT_EQ(axis.Value, 0);

  for (const float lost : {std::nanf(""), INFINITY, -3e38f}) {
    AxisState held(300, 2, 1, lost, "", false);
    held.SetThresholds(0, 360, true);
    held.m_InputAxisValue = lost;
    held.Update(.1f);
    held.m_InputAxisValue = 0;
    held.Update(.1f);
    EXPECT_TRUE(held.Value >= 0 && held.Value <= 360) << lost << " left " << held.Value;
  }

  const CaughtLog log;
  axis.m_InputAxisName = "Rudder";
  EXPECT_TRUE(axis.Update(.1f));
  EXPECT_EQ(log.Count(LogKind::Error), 1);
}

TEST(HeadingTracker, FollowsOnceItsHistoryIsFullWhateverOtherTrackersDo) {
  App app;
  HeadingTracker tracker(5), latest(0);
  const auto add = [&](Vec3 velocity) {
    app.Step(.1);
    for (HeadingTracker* one : {&tracker, &latest}) {
      one->DecayHistory();
      one->Add(velocity);
    }
    return tracker.GetReliableHeading();
  };
  EXPECT_TRUE(Near(add({2, 0, 0}), {1, 0, 0}));
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(Near(add({0, 0, 2}), {1, 0, 0}));
  EXPECT_NEAR(add({0, 0, 2}).x, .205f, .002f);
  EXPECT_TRUE(Near(add({0, 0, 2}), {0, 0, 1}));
  EXPECT_EQ(latest.GetReliableHeading(), (Vec3{0, 0, 2}));
  EXPECT_FLOAT_EQ(tracker.Decay(1), .5f);
}

TEST_F(Stages, TheMouseTurnsAnOrbitWhichThenDriftsBackTheShortWay) {
  const auto body = With<OrbitalTransposer, Composer>(true);
  Feed({.kind = InputEvent::MouseMove, .position = {300, 0}});
  Snap();
  for (int i = 1; i <= 10; ++i) {
    Feed({.kind = InputEvent::MouseMove, .position = {300 + 10.f * float(i), 0}});
    Play();
    EXPECT_NEAR(OnScreen().x, .5f, .001f);  // the aim doesn't lag behind the orbit
  }
  Input::NewFrame();
  Play(55);
  const float heading = body->m_XAxis.Value;
  EXPECT_TRUE(heading > 330 && heading < 350) << heading;
  EXPECT_TRUE(Near(camera->Position(), FromEuler({0, heading, 0}) * Vec3{0, 0, -10}));

  body->m_XAxis.m_DecelTime = 0;
  Play(30);
  EXPECT_GT(body->m_XAxis.Value, heading + 1);
  Play(300);
  EXPECT_TRUE(Near(camera->Position(), {0, 0, -10}, .01f));

  Feed({.kind = InputEvent::MouseMove, .position = {0, 0}});
  Play();
  body->SetEnabled(false);
  Play(60);
  EXPECT_NEAR(OnScreen().x, .5f, .01f) << "the aim goes on turning without the orbit";
}

TEST(OrbitalTransposer, GoesBehindWhatCountsAsTheTargetsFront) {
  const struct {
    Definition definition;
    bool hasBody;
    float heading;
  } cases[] = {{Definition::TargetForward, true, 30},
               {Definition::PositionDelta, true, 90},
               {Definition::Velocity, true, -45},
               {Definition::Velocity, false, 90},
               {Definition::WorldForward, true, 0}};
  for (const auto& [definition, hasBody, heading] : cases) {
    CameraRig world;
    const CaughtLog log;
    const auto body = world.With<OrbitalTransposer>();
    Undamp(body);
    body->m_BindingMode = Binding::WorldSpace;
    body->m_Heading = {definition, 1, 7};
    body->m_RecenterToTargetHeading = {true, 0, 0};
    world.target->SetRotation(FromEuler({0, 30, 0}));
    if (hasBody) world.target->Add<RigidBody>()->velocity = {-1, 5, 1};
    world.Play(10, {3, 0, 0});
    EXPECT_TRUE(Near(world.target->Position() - world.camera->Position(),
                     FromEuler({0, heading + 7, 0}) * Vec3{0, 0, 10}))
        << NameOf(definition);
    EXPECT_EQ(log.Text(),
              hasBody ? ""
                      : "Attempted to use HeadingDerivationMode.Velocity to calculate heading for Eye. No "
                        "RigidBody was present on 'Runner'. Defaulting to position delta\n");
  }
}

TEST_F(Stages, SettingsAreMadeValidOnLoadingAndWhenAScriptWritesThem) {
  const auto archive = ArchiveWith(
      {{"Hand.data.json", R"({"class": "NoiseSettings", "m_Position": [{"Y": {"Amplitude": 2}}]})"},
       {"Old.template.json", R"({"name": "Old", "components": [
    {"class": "OrbitalTransposer", "m_LegacyRadius": 7, "m_LegacyHeightOffset": 2, "m_LegacyHeadingBias": 15,
     "m_XAxis": {"m_DecelTime": -1},
     "m_RecenterToTargetHeading": {"m_LegacyHeadingDefinition": 1, "m_LegacyVelocityFilterStrength": 9}},
    {"class": "FramingTransposer", "m_CameraDistance": -3},
    {"class": "BasicNoisePerlin", "m_NoiseProfile": "Hand"}]})"}});
  const auto made = Instantiate(archive->Load("Old").As<SceneObject>());
  const auto body = made->Get<OrbitalTransposer>();
  EXPECT_EQ(body->m_FollowOffset, (Vec3{0, 2, -7}));
  EXPECT_EQ(body->m_Heading.m_HeadingDefinition, Definition::Velocity);
  EXPECT_EQ(body->m_Heading.m_VelocityFilterStrength, 9);
  EXPECT_EQ(body->m_Heading.m_HeadingBias, 15);
  EXPECT_EQ(made->Get<FramingTransposer>()->m_CameraDistance, .01f);
  EXPECT_EQ(made->Get<BasicNoisePerlin>()->m_NoiseProfile->PositionNoise().at(0).Y.Amplitude, 2);

  OpenScripts();
  RunScript(R"(
    local old = CS.platform.SceneObject.Find('Old(Clone)')
    local orbit, framing = old:GetComponent('OrbitalTransposer'), old:GetComponent('FramingTransposer')
    orbit.m_BindingMode = CS.TolvekAmbrel.Graphic.Transposer.BindingMode.SimpleFollowWithWorldUp
    orbit.m_FollowOffset = CS.platform.Vec3(3, 2, 5)
    framing.m_MinimumFOV = 70
    assert(framing.m_MaximumFOV == 70)
    framing.SoftGuideRect = CS.platform.Area(0, 0.25, 1.5, 0.25)
    assert(framing.m_ScreenX == 0.5 and framing.m_ScreenY == 0.375 and framing.m_SoftZoneWidth == 1)
    framing.HardGuideRect = CS.platform.Area(0, 0.125, 0.5, 0.75)
    assert(framing.m_DeadZoneWidth == 0.5 and framing.m_BiasX == 0 and framing.m_BiasY == 0.25)
    assert(framing.HardGuideRect.y == 0.125))");
  CloseScripts();
  EXPECT_EQ(body->m_FollowOffset, (Vec3{0, 2, -5}));
  EXPECT_EQ(body->m_XAxis.m_MaxSpeed, 30);  // the old speed was converted once, on loading
  EXPECT_EQ(body->m_XAxis.m_DecelTime, 0);
  EXPECT_EQ(OrbitalTransposer::GetFullName(SceneObject::Create("Lens", camera)), "/Eye/Lens");
}

// ---- zones on the screen ----

// The camera either turns or moves, and the target shows at the same places.
TEST(Zones, LeaveATargetAloneThenFollowSoftlyThenAtOnce) {
  for (const bool turns : {true, false}) {
    SCOPED_TRACE(turns ? "composer" : "framing transposer");
    CameraRig world;
    const Ref<GuidedStage> stage = turns ? Ref<GuidedStage>(world.With<Composer>(true))
                                         : Ref<GuidedStage>(world.With<FramingTransposer>());
    world.lens->target = Make<Texture>(16, 8);
    const auto showAt = [&](float x, float y) {
      world.target->SetPosition(world.lens->ViewportToWorld({x, 1 - y, 10}));
    };
    showAt(.6f, .7f);
    for (const float place : {.75f, .25f}) {
      stage->m_ScreenY = place;
      world.Snap();
      EXPECT_NEAR(world.OnScreen().y, place, .005f);
    }
    stage->m_ScreenY = .5f;
    showAt(.5f, .5f);
    world.camera->SetRotation({});
    showAt(.5f, .5f);
    world.Snap();

    showAt(.54f, .47f);
    world.Play(5);
    EXPECT_TRUE(Near(world.OnScreen(), {.54f, .47f, 10}));

    showAt(-.5f, .5f);
    world.rig->UpdateExtension(0);
    EXPECT_NEAR(world.OnScreen().x, .1f, .001f);
    showAt(1.5f, .5f);
    world.rig->UpdateExtension(0);
    EXPECT_NEAR(world.OnScreen().x, .9f, .001f);
    world.Play(3);
    EXPECT_TRUE(world.OnScreen().x > .7f && world.OnScreen().x < .87f) << world.OnScreen().x;
    world.Play(120);
    EXPECT_NEAR(world.OnScreen().x, .55f, .001f);
  }
}

TEST_F(Stages, AComposerAimsAtItsOffsetAndAheadOfTheTarget) {
  const auto aim = With<Composer>(true);
  rig->ReferenceUp = kWorldUp;
  aim->m_TrackedObjectOffset = {0, 1, 0};
  aim->m_LookaheadTime = .5f;
  aim->m_DeadZoneWidth = aim->m_DeadZoneHeight = aim->m_HorizontalDamping = aim->m_VerticalDamping = 0;
  target->SetPosition({0, 0, 10});
  target->SetRotation(FromEuler({0, 0, -90}));
  Play(60, {2, 0, 0});
  EXPECT_TRUE(Near(rig->ReferenceLookAt, {3, 0, 10}));
  EXPECT_TRUE(Near(camera->Rotation() * kWorldForward, Normalized(Vec3{4, 0, 10})));

  aim->m_LookaheadTime = 0;
  aim->m_TrackedObjectOffset = {};
  const Vec3 before = ToEuler(camera->Rotation());
  camera->SetRotation({});
  target->SetPosition(camera->Position());
  Play();
  EXPECT_TRUE(TurnedTo(camera->Rotation(), before));
}

TEST_F(Stages, AComposerNeverPitchesPastThePole) {
  for (const float side : {1.f, -1.f}) {
    const auto aim = rig ? camera->Get<Composer>() : With<Composer>(true);
    rig->ReferenceUp = kWorldUp;
    aim->m_ScreenY = .5f + .3f * side;  // so framed, a target nearly overhead needs a view past the pole
    camera->SetRotation({});
    target->SetPosition({0, 10 * side, 1});
    Snap();
    Play(60);
    EXPECT_GT((camera->Rotation() * kWorldUp).y, 0);
    EXPECT_GT((camera->Rotation() * kWorldForward).z, 0);
  }
}

TEST_F(Stages, AFramingTransposerKeepsItsDistanceAndYieldsToALookAtTarget) {
  const auto body = With<FramingTransposer>();
  target->SetPosition({0, 0, 12});
  Play(60);
  EXPECT_TRUE(Near(camera->Position(), {0, 0, 1.98f}));

  body->m_UnlimitedSoftZone = true;
  target->SetPosition({100, 0, 12});
  rig->UpdateExtension(0);
  EXPECT_EQ(camera->Position().x, 0);
  rig->m_LookAt = target;
  Play();
  EXPECT_EQ(camera->Position().x, 0);
}

// ---- groups ----

namespace {

Ref<VCETargetGroup> MakeGroup(Ref<SceneObject> object, std::vector<std::pair<Vec3, float>> members) {
  const auto group = object->Add<VCETargetGroup>();
  for (const auto& [position, weight] : members) {
    group->m_Targets.push_back({SceneObject::Create("Member"), weight, 1});
    group->m_Targets.back().target->SetPosition(position);
  }
  return group;
}

}  // namespace

TEST_F(Stages, AGroupStandsAmongItsMembersByTheirWeights) {
  const auto group = MakeGroup(target, {{{0, 0, 0}, .5f}, {{8, 0, 0}, 1.5f}});
  EXPECT_EQ(group->BoundingBox(), (Box{{2.5f, -1, -1}, {9, 1, 1}}));
  EXPECT_EQ(group->GetViewSpaceBoundingBox(Placed({}, {1, 0, 0}, {}, {1, 1, 1})),
            (Box{{1, -1, -1}, {8, 1, 1}}));
  app.Run(1);
  EXPECT_EQ(target->Position().x, 5.75f);

  group->m_PositionMode = VCETargetGroup::PositionMode::GroupAverage;
  group->m_RotationMode = VCETargetGroup::RotationMode::GroupAverage;
  group->m_Targets[1].target->SetRotation(FromEuler({0, 80, 0}));
  app.Run(1);
  EXPECT_EQ(target->Position().x, 6);
  EXPECT_TRUE(TurnedTo(target->Rotation(), {0, 40, 0}));  // the identity weighs 1, too

  group->m_Targets[0].weight = 0;
  DestroyNow(group->m_Targets[1].target);
  app.Run(1);
  EXPECT_TRUE(group->IsEmpty());
  EXPECT_EQ(group->BoundingBox(), (Box{{2.75f, -3.25f, -3.25f}, {9.25f, 3.25f, 3.25f}}));
}

TEST(FramingTransposer, FramesAGroupByDollyAndZoom) {
  using enum FramingTransposer::AdjustmentMode;
  const struct {
    FramingTransposer::AdjustmentMode mode;
    bool orthographic;
    float farthest, distance, fieldOfView, size;
  } cases[] = {{DollyOnly, false, 5000, 16, 90, 5},
               {DollyThenZoom, false, 5000, 16, 90, 15},
               {DollyThenZoom, false, 13, 13, 102.68f, 15},
               {ZoomOnly, false, 5000, 10, 118.07f, 15},
               {DollyOnly, true, 5000, 10, 118.07f, 15}};
  for (const auto& [mode, orthographic, farthest, distance, fieldOfView, size] : cases) {
    CameraRig world;
    const auto body = world.With<FramingTransposer>();
    MakeGroup(world.target, {{{-11, 0, 0}, 1}, {{11, 0, 0}, 1}});  // 24 wide, so the view must be 30
    body->m_AdjustmentMode = mode;
    body->m_MaximumDistance = farthest;
    body->m_MaximumFOV = 170;
    world.lens->orthographic = orthographic;
    world.Snap();
    EXPECT_TRUE(Near({-world.camera->Position().z, world.lens->fieldOfView, world.lens->orthographicSize},
                     {distance, fieldOfView, size}, .01f));
  }
}

TEST_F(Stages, AGroupZoomsTheMainCameraWhenThereIsOne) {
  const auto manager = TolvekAmbrel::Graphics::GraphicsManager::CreateInstance();
  TolvekAmbrel::App::QNApplication::Instance()->AddManager(*manager);
  app.Run(2);
  With<FramingTransposer>()->m_GroupFramingMode = FramingTransposer::FramingMode::Vertical;
  MakeGroup(target, {{{0, -11, 0}, 1}, {{0, 11, 0}, 1}});
  Snap();
  EXPECT_FLOAT_EQ(manager->MainCamera()->orthographicSize, 15);
  EXPECT_EQ(lens->orthographicSize, 5);
}

// ---- noise, and flying ----

TEST_F(Stages, NoiseShakesTheCameraInItsOwnAxes) {
  const auto noise = With<BasicNoisePerlin, HardLockToTarget, SameAsFollowObject>();
  noise->m_NoiseProfile = Make<NoiseSettings>();
  noise->m_NoiseProfile->m_Position = {{.X = {1, 9}}};
  noise->m_NoiseProfile->m_Orientation = {{.Z = {10, 9}}};
  target->SetRotation(FromEuler({0, 90, 0}));
  float farthest = 0, mostRoll = 0;
  for (int i = 0; i < 120; ++i) {
    Play();
    ASSERT_TRUE(Near(camera->Position(), {0, 0, camera->Position().z}));
    ASSERT_TRUE(Near(camera->Rotation() * kWorldForward, kWorldRight));
    farthest = std::max(farthest, Length(camera->Position()));
    mostRoll = std::max(mostRoll, Angle(camera->Rotation(), target->Rotation()));
  }
  EXPECT_TRUE(farthest > .05f && farthest <= .5f) << farthest;
  EXPECT_TRUE(mostRoll > .5f && mostRoll <= 5) << mostRoll;

  const Vec3 last = camera->Position();
  noise->m_AmplitudeGain = 3;
  noise->m_FrequencyGain = 50;
  rig->UpdateExtension(0);
  EXPECT_TRUE(Near(camera->Position(), last * 3));
  Snap();
  EXPECT_EQ(camera->Position(), Vec3{});
}

TEST_F(Stages, NoiseAloneShakesACameraRoundWhereItWasPut) {
  const auto noise = With<BasicNoisePerlin>();
  noise->m_NoiseProfile = Make<NoiseSettings>();
  noise->m_NoiseProfile->m_Position = {{.X = {1, 1}}};
  noise->m_NoiseProfile->m_Orientation = {{.Y = {10, 1}}};
  for (const Vec3 place : {Vec3{}, Vec3{0, 30, 0}}) {
    camera->SetPosition(place);
    camera->SetRotation({});
    for (int i = 0; i < 120; ++i) {
      Play();
      ASSERT_TRUE(Near(rig->RawPosition, place));
      ASSERT_LT(Angle(rig->RawOrientation, {}), .01f);
    }
  }
}

TEST_F(Stages, AFlyCameraObeysKeysDragsAndTheWheel) {
  camera->Add<TolvekAmbrel::CinemaSystem::FlyCamera>();
  const auto frame = [&](InputEvent event, double seconds = 0) {
    Feed(std::move(event));
    app.Step(seconds);
  };
  frame({.kind = InputEvent::KeyDown, .key = Key::W});
  Input::NewFrame();
  app.Run(60);
  frame({.kind = InputEvent::KeyUp, .key = Key::W}, .1);
  frame({.kind = InputEvent::KeyDown, .key = Key::A}, .2);
  frame({.kind = InputEvent::KeyDown, .key = Key::E}, .2);
  EXPECT_TRUE(Near(camera->Position(), {-6, 3, 15}));

  frame({.kind = InputEvent::Wheel, .value = {0, 1, 0}});
  EXPECT_FLOAT_EQ(lens->fieldOfView, 58.8f);

  frame({.kind = InputEvent::MouseMove, .position = {50, 50}});
  frame({.kind = InputEvent::MouseDown, .id = 1, .position = {100, 900}});
  frame({.kind = InputEvent::MouseMove, .position = {120, 50}});
  EXPECT_TRUE(TurnedTo(camera->Rotation(), {85, 2, 0}));
  frame({.kind = InputEvent::MouseMove, .position = {120, 0}});  // too steep to go on
  frame({.kind = InputEvent::MouseMove, .position = {120, 100}});
  frame({.kind = InputEvent::MouseUp, .id = 1, .position = {500, 500}});
  EXPECT_TRUE(TurnedTo(camera->Rotation(), {75, 2, 0}));
}
