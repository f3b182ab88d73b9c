#include "presentation/rig/rig_math.h"

#include <cmath>

#include "platform/scene/app.h"
#include "platform/scene/time.h"
#include "presentation/rig/position_predictor.h"
#include "support/near.h"

using namespace platform;
using namespace TolvekAmbrel::Graphic::Utility;

TEST(Damper, LeavesAHundredthAfterTheDampingTimeAtAnyFrameRate) {
  for (const int frames : {1, 30, 240}) {
    float left = 5;
    for (int i = 0; i < frames; ++i) left -= Damper::Damp(left, 1, 1.f / float(frames));
    EXPECT_NEAR(left, .05f, 1e-4f) << frames;
  }
  EXPECT_EQ(Damper::Damp(5, 0, 0), 5);
  EXPECT_EQ(Damper::Damp(5, 1, 0), 0);
  EXPECT_TRUE(Near(Damper::Damp({1, 1, 1}, Vec3{0, 1, 2}, 1), {1, .99f, .9f}));
  EXPECT_NEAR(Damper::Decay(5, Damper::DecayConstant(2, .1f), 2), .5f, 1e-5f);
  EXPECT_TRUE(TurnedTo(Damper::DampRotation(FromEuler({0, 10, 0}), FromEuler({0, 350, 0}), {0, 2, 0}, 1),
                       {0, -8, 0}));
}

TEST(CameraRotation, IsThePitchAndYawThatLeadToTheTarget) {
  using namespace AmbrelQuaternionExtensions;
  const struct {
    Vec3 angles, towards;
    Vec2 turn;
  } cases[] = {
      {{}, {0, 0, 3}, {0, 0}},
      {{}, {0, 2, 0}, {-90, 0}},
      {{}, {-1, 0, 1}, {0, -45}},
      {{}, {1, -1, 0}, {45, 90}},
      {{30, 90, 0}, {0, 0, -1}, {-30, 90}},
      {{90, 0, 0}, {1, 0, 0}, {-90, 90}},
  };
  for (const auto& [angles, towards, turn] : cases) {
    for (const Vec3 up : {kWorldUp, Vec3{}}) {
      const Vec2 found = GetCameraRotationToTarget(FromEuler(angles), towards, up);
      EXPECT_TRUE(Near({found.x, found.y}, {turn.x, turn.y}, .01f));
      EXPECT_TRUE(
          Near(ApplyCameraRotation(FromEuler(angles), found, up) * kWorldForward, Normalized(towards)));
    }
  }
}

TEST(GaussianWindow, WeighsTheMiddleOfItsHistoryMost) {
  EXPECT_EQ(GaussianWindow1D_Vector3(10, 10).KernelSize(), 21);
  EXPECT_EQ(GaussianWindow1D_Vector3(.3f, 10).KernelSize(), 1);
  GaussianWindow1d<float> window(1, 1);
  const float side = std::exp(-.5f), sum = 1 + 2 * side;
  EXPECT_FLOAT_EQ(window.Filter(0), 0);
  for (const auto& [in, out] : {std::pair{sum, side}, {0, 1}, {0, side}, {0, 0}})
    EXPECT_FLOAT_EQ(window.Filter(in), out);
}

TEST(PositionPredictor, LooksAheadAndSurvivesAPause) {
  App app;
  PositionPredictor predictor;
  for (int i = 0; i <= 60; ++i) {
    app.Step(1 / 60.);
    predictor.AddPosition({float(i) / 20, 0, 0});
  }
  EXPECT_TRUE(Near(predictor.PredictPosition(.5f), {4.5f, 0, 0}));
  EXPECT_EQ(predictor.PredictPosition(Time::Delta() / 2), (Vec3{3, 0, 0}));  // half a step rounds to none
  app.Step(0);
  predictor.AddPosition({3, 0, 0});
  EXPECT_TRUE(Near(predictor.PredictPosition(.5f), {4.5f, 0, 0}));
  predictor.SetSmoothing(10);
  EXPECT_FALSE(predictor.IsEmpty());
  predictor.SetSmoothing(3);
  EXPECT_TRUE(predictor.IsEmpty());
}

TEST(RigMath, Normalized) {
  EXPECT_EQ(QuaternionExtends::Normalized({0, 0, 0, 2}), (platform::Quat{0, 0, 0, 1}));
  EXPECT_EQ(QuaternionExtends::Normalized({0, 0, 0, 1e-05f}), (platform::Quat{0, 0, 0, 0}));
}
