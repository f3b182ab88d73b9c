#include "presentation/splines/spline.h"

#include <cmath>

#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "presentation/splines/bezier.h"
#include "presentation/splines/spline_animation.h"
#include "support/caught_log.h"
#include "support/near.h"

using namespace platform;
using namespace TolvekAmbrel::Splines;
using enum BezierControlPointMode;
using enum SplineWalkerMode;

namespace {

struct Splines : testing::Test {
  App app;
  CaughtLog log;
  const Ref<SceneObject> walker = SceneObject::Create("Walker");
  // Along x: a segment of length 3, then one of 6.
  const Ref<Spline> spline = Spline::Create({{0}, {1}, {2}, {3}, {5}, {7}, {9}});

  ~Splines() override { EXPECT_EQ(log.Count(LogKind::Exception), 0) << log.Text(); }
  std::string Modes() const {
    std::string modes;
    for (int knot = 0; knot <= spline->curveCount(); ++knot)
      modes += NameOf(spline->GetControlPointMode(3 * knot))[0];
    return modes;
  }
  std::vector<float> Xs(int frames) {  // of the walker, after each quarter of a second
    std::vector<float> xs;
    while (frames--) {
      app.Step(.25);
      xs.push_back(std::round(walker->Position().x * 100) / 100);
    }
    return xs;
  }
};
using Floats = std::vector<float>;

}  // namespace

TEST(Bezier, AllRulesAgreeOnALengthAndNewtonFindsItAgain) {
  const Vec3 a{0, 0, 0}, b{1, 0, 0}, c{2, 1, 0}, d{3, 3, 0};  // the parabola y = x * x / 3
  const float exact = .75f * (2 * std::sqrt(5.f) + std::asinh(2.f));
  const std::pair<decltype(&Bezier::Integrate), float> rules[] = {{Bezier::Integrate, 1e-5f},
                                                                  {Bezier::IntegrateSimpson, 1e-4f},
                                                                  {Bezier::IntegrateSimpson38, 1e-4f},
                                                                  {Bezier::IntegrateTrapezoid, 5e-3f}};
  for (const auto& [rule, within] : rules) {
    EXPECT_NEAR(rule(a, b, c, d, 0, 1), exact, within);
    EXPECT_NEAR(rule(a, b, c, d, 1, 0), -exact, within);
  }
  EXPECT_EQ(Bezier::GetPoint(a, b, c, d, 1.7f), d);
  EXPECT_TRUE(Near(Bezier::GetSecondDerivative(a, b, c, d, .3f), {0, 6, 0}));

  EXPECT_NEAR(
      Bezier::GetArcLengthParameter(a, b, c, d, Bezier::Integrate(a, b, c, d, 0, .7f), .1f, 1e-5f, 10), .7f,
      1e-5f);
  EXPECT_NEAR(Bezier::GetArcLengthParameter(a, a, b, b, .5f, 0, 1e-5f, 10), .5f,
              1e-4f);  // from a point without speed
  EXPECT_EQ(Bezier::GetArcLengthParameter(a, b, c, d, 99, .5f, 1e-5f, 2), .875f);
}

TEST_F(Splines, PointsAreInTheWorldAndLengthsAreNot) {
  spline->object->SetPosition({0, 1, 0});
  spline->object->SetLocalScale({2, 2, 2});
  for (const auto& [t, x] :
       {std::pair{-1.f, 0.f}, {.5f, 6}, {.75f, 12}, {std::nextafter(1.f, 0.f), 18}, {2, 18}})
    EXPECT_TRUE(Near(spline->GetPoint(t), {x, 1, 0}));
  EXPECT_TRUE(Near(spline->GetVelocity(0, 1, 1), {6, 0, 0}));
  EXPECT_TRUE(Near(spline->GetVelocity(.5f), {12, 0, 0}));

  EXPECT_NEAR(spline->length(), 9, 1e-4f);
  EXPECT_NEAR(spline->GetArcLength(.75f, .25f), 4.5f, 1e-4f);
  for (const auto& [s, t] : {std::pair{-1.f, 0.f}, {1.5f, .25f}, {4.5f, .625f}, {10, 1}}) {
    EXPECT_NEAR(spline->GetArcLengthParameter(s, .0001f), t, 1e-4f);
    EXPECT_NEAR(spline->GetArcLengthParameterApproximate(s), t, 1e-4f);
  }
  spline->SetSamplesDistance(6);
  EXPECT_NEAR(spline->GetArcLengthParameterApproximate(3), .375f, 1e-4f);

  for (const auto& [from, to] : {std::pair{4.f, 7.f}, {1.5f, 6}, {3.5f, 20}}) {
    const Spline::Points part = spline->GetSubdivision(from, to);
    for (std::size_t i = 0; i < 4; ++i)
      EXPECT_NEAR(part.at(i).x, 2 * std::lerp(from, std::min(to, 9.f), float(i) / 3), .002f) << from;
  }
  EXPECT_THROW(Spline::Create()->GetPoint(0), std::out_of_range);
}

TEST_F(Splines, HandlesFollowTheirKnotAndItsMode) {
  const std::pair<BezierControlPointMode, Vec3> cases[] = {
      {Corner, {2, 0, 0}}, {Aligned, {3, -1, 0}}, {Smooth, {3, -2, 0}}};
  for (const auto& [mode, opposite] : cases) {
    spline->SetControlPointMode(3, mode);
    spline->SetControlPoint(4, {3, 2, 0});
    EXPECT_TRUE(Near(spline->GetControlPoint(2), opposite));
  }
  spline->SetControlPoint(3, {3, 0, 1});
  EXPECT_EQ(spline->toStringList(), "0,0,0,1,0,0,3,-2,1,3,0,1,3,2,1,7,0,0,9,0,0");

  spline->SetLoop(true);
  spline->SetControlPoint(6, {0, 0, 5});
  EXPECT_EQ(spline->toStringList(), "0,0,5,-7,0,5,3,-2,1,3,0,1,3,2,1,7,0,5,0,0,5");
  spline->SetControlPointMode(5, Corner);
  EXPECT_EQ(Modes(), "CSC");
  spline->AddPoint(-1);
  EXPECT_EQ(spline->GetControlPoint(9), (Vec3{0, 0, 5}));
}

TEST_F(Splines, KnotsComeAndGo) {
  spline->Reset();
  spline->DeletePoint(0);
  spline->AddPoint(-1);
  EXPECT_EQ(spline->toStringList(), "1,2,2,2,2,2,3,2,2,4,2,2,5,2,2,6,2,2,7,2,2");
  EXPECT_EQ(Modes(), "SAC");
  spline->DeletePoint(3);
  EXPECT_EQ(spline->toStringList(), "1,2,2,2,2,2,6,2,2,7,2,2");
  EXPECT_EQ(Modes(), "SC");

  spline->SetControlPoint(1, {1, 9, 2});
  const float length = spline->length();
  const auto along = [&](float part) {
    return spline->GetPoint(spline->GetArcLengthParameter(part * length, 1e-4f));
  };
  const Vec3 early = along(.2f), middle = along(.5f), late = along(.9f);
  spline->AddPoint(0);
  EXPECT_EQ(Modes(), "CAC");
  EXPECT_TRUE(Near(spline->GetControlPoint(3), middle));
  EXPECT_TRUE(Near(along(.2f), early, .01f));
  EXPECT_TRUE(Near(along(.9f), late, .01f));

  spline->AddPoint(6);
  spline->DeletePoint(0);
  spline->DeletePoint(6);
  EXPECT_TRUE(Near(spline->GetPoint(0), middle));
  EXPECT_EQ(spline->GetPoint(1), (Vec3{7, 2, 2}));
}

TEST_F(Splines, ImportedPointsGetTheirOwnLengthsAndModes) {
  spline->ImportData_StringList("0.1,-2,3E+20, 4,5,6");
  spline->ImportData_StringList("1,2,3,4,5");
  EXPECT_THROW(spline->ImportData_StringList("1,2,x"), std::invalid_argument);
  EXPECT_EQ(spline->toJsonString(),
            R"({"points":[{"x":"0.1","y":"-2","z":"3E+20"},{"x":"4","y":"5","z":"6"}]})");

  spline->Reset();
  spline->SetControlPointMode(0, Corner);
  EXPECT_NEAR(spline->length(), 3, 1e-4f);
  spline->ImportData_StringList("0,0,0,1,0,0,2,0,0,3,0,0,4,0,0,5,0,0,6,0,0");
  EXPECT_NEAR(spline->length(), 6, 1e-4f);
  spline->SetControlPoint(6, {7, 0, 0});
  EXPECT_EQ(Modes(), "CSS");
}

TEST_F(Splines, AWalkKeepsItsSpeedAcrossKnotsAndTurnsAtMostOnceAFrame) {
  const struct {
    int from, to;
    float speed;
    SplineWalkerMode mode;
    Floats xs;
  } cases[] = {
      {0, 2, 8, Once, {2, 4, 6, 8, 8, 8}},
      {2, 0, 8, Once, {7, 5, 3, 1, 1, 1}},
      {0, 2, 8, Loop, {2, 4, 6, 8, 2, 4}},
      {1, 2, 10, PingPong, {5.5f, 8, 6.5f, 4, 4, 6.5f}},
      {1, 1, 8, Loop, {3, 3}},
      {0, 0, 8, PingPong, {0, 0}},
      {0, 2, 99, PingPong, {0, 9}},
  };
  const Ref<Spline> runner = Spline::Create();
  for (const auto& [from, to, speed, mode, xs] : cases) {
    int completed = 0;
    runner->StartRoutine(spline->WalkAtSpeed(from, to, speed, walker, mode, true, [&] { ++completed; }));
    EXPECT_EQ(Xs(int(xs.size())), xs) << from << " to " << to;
    EXPECT_EQ(completed, mode == Once);
    runner->StopRoutines();
  }
  EXPECT_TRUE(TurnedTo(walker->Rotation(), {0, 90, 0}));

  const auto walk =
      runner->StartRoutine(spline->WalkDuration(2, 1, 1, {}, Loop, true, {}, [&](Vec3 at, float) {
        EXPECT_NEAR(at.x, 7.5f, 1e-3f);
        DestroyNow(spline);
      }));
  Xs(2);
  EXPECT_FALSE(walk);
}

TEST_F(Splines, APointWithoutSpeedIsLeftAtOnceUnlessNoTimePasses) {
  spline->SetControlPointRaw(1, {});
  spline->SetControlPointRaw(4, {3});
  EXPECT_EQ(spline->GetProgressAtSpeed(0, 1, 0, 1), 0);
  EXPECT_EQ(spline->GetProgressAtSpeed(0, 1, .1f, 1), 1);
  EXPECT_EQ(spline->GetProgressAtSpeed(.49f, 1, .2f, 1), 1);
}

// ---- the animation ----

TEST_F(Splines, AnAnimationRunsOnceRoundOrToAndFro) {
  const struct {
    SplineWalkerMode mode;
    bool reverse;
    float value;
    bool isTime;
    float limit;
    Floats xs;
  } cases[] = {{Once, false, 8, false, 0, {2, 4, 6, 8, 9, 9}},
               {Loop, false, 8, false, 1.5f, {2, 4, 6, 8, 0, 2, 2}},
               {PingPong, true, 0, false, 1.75f, {7, 5, 3, 1, 0, 2, 4, 4}},
               {Once, true, .9f, true, 0, {6.5f, 4, 1.5f, 0, 0}}};
  const auto animation = walker->Add<SplineAnimation>();
  for (const auto& [mode, reverse, value, isTime, limit, xs] : cases) {
    int ended = 0;
    animation->Play(
        spline, mode, {}, reverse, false, false, value, isTime, [&](Ref<SceneObject>) { ++ended; }, limit);
    EXPECT_EQ(Xs(int(xs.size())), xs) << NameOf(mode);
    animation->Stop();
    EXPECT_EQ(ended, 1);
  }
}

TEST_F(Splines, AnAnimationTurnsItsObjectAndItsOffsetAlongThePath) {
  spline->object->SetRotation(FromEuler({0, 0, 45}));
  const auto animation = walker->Add<SplineAnimation>();
  walker->SetRotation(FromEuler({5, 0, 7}));
  animation->Play(spline, Once, {1, 0, 0}, false, true, true, 4, false);
  Xs(1);
  EXPECT_TRUE(TurnedTo(walker->Rotation(), {5, 90, 7}));
  EXPECT_TRUE(Near(walker->Position(), {.7071f, .7071f, -1}));
  animation->Play(spline, Once, {}, true, true, false, 4, false);
  Xs(1);
  EXPECT_TRUE(TurnedTo(walker->Rotation(), {45, -90, 0}));

  spline->SetControlPointRaw(1, {});  // now the path has no direction where it ends
  EXPECT_EQ(Xs(12).back(), 0);
  EXPECT_TRUE(TurnedTo(walker->Rotation(), {45, -90, 0}));

  walker->SetRotation(FromEuler({0, 30, 0}));
  animation->Play(spline, Once, {}, false, true, false, 4, false);
  app.Step(0);
  EXPECT_TRUE(TurnedTo(walker->Rotation(), {0, 30, 0}));
}

TEST_F(Splines, OfKeysPassedTogetherTheLastIsToldAndWaitedAt) {
  const auto animation = walker->Add<SplineAnimation>();
  std::string told;
  animation->onSplineAnimKeyInfo = [&](Ref<SceneObject>, SplineAnimation::SplineAnimKeyInfo info) {
    told += info.animationName.View();
    if (info.animationName == "end") DestroyNow(animation);
  };
  animation->AddKey(.1f, {"trot"});
  animation->AddKey(.2f, {"bow ", {}, .5f});
  animation->AddKey(.2f, {"twice"});
  animation->AddKey(.4f, {"dropped"});
  animation->AddKey(.8f, {"end"});
  animation->DeleteKey(.4f);
  animation->Play(spline, Once, {}, false, false, false, 8, false);
  EXPECT_EQ(Xs(4), (Floats{2, 2, 2, 4}));
  EXPECT_EQ(animation->totalTime(), .5f);
  EXPECT_NE(log.Text().find("index = 1 , _infoList = "), std::string::npos);

  animation->Pause();
  EXPECT_EQ(Xs(1), Floats{4});
  animation->runAnimationOneFrame();
  animation->Continue();
  EXPECT_EQ(Xs(2), (Floats{6, 6}));
  EXPECT_EQ(told, "bow end");
}

TEST_F(Splines, AScriptStartsAWalkAndStopsIt) {
  OpenScripts();
  RunScript(R"(
    local Find = CS.platform.SceneObject.Find
    spline = Find('Spline'):GetComponent('Spline')
    walk = spline:WalkDuration(0, 1, 0.75, Find('Walker'), CS.TolvekAmbrel.Splines.SplineWalkerMode.Loop, false,
                               nil, function(position) x = position.x end))");
  EXPECT_EQ(Xs(2), (Floats{1, 2}));
  RunScript("assert(math.abs(x - 2) < 0.01) spline:StopRoutine(walk)");
  EXPECT_EQ(Xs(1), (Floats{2}));
  CloseScripts();
}

TEST_F(Splines, AScriptPlaysAFollowUpFromTheEndOfAnAnimation) {
  walker->Add<SplineAnimation>();
  OpenScripts();
  RunScript(R"(
    local Splines, Vec3 = CS.TolvekAmbrel.Splines, CS.platform.Vec3
    local spline = Splines.Spline.Create({Vec3(0, 0, 0), Vec3(1, 0, 0), Vec3(2, 0, 0), Vec3(3, 0, 0)})
    assert(spline.curveCount == 1 and spline:GetPoint(0.5).x == 1.5 and spline:GetPoint(0, 1, 1).x == 3)
    assert(Splines.Bezier.GetPoint(Vec3(), Vec3(), Vec3(), Vec3(8, 0, 0), 0.5).x == 1)
    local animation = CS.platform.SceneObject.Find('Walker'):GetComponent('SplineAnimation')
    animation:Play(spline, Splines.SplineWalkerMode.Once, Vec3(), false, false, false, 8, false, function()
      animation:Play(0, false, function(walker) walker.name = "Arrived" end, 0, CS.platform.AnimationCurve.Linear(0, 0.625, 1, 0.625))
    end, 0, nil))");
  EXPECT_EQ(Xs(5), (Floats{2, 3, 1.25f, 2.5f, 3}));
  EXPECT_EQ(walker->name, "Arrived");
  CloseScripts();
}
