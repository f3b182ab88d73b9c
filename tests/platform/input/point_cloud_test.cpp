#include "platform/input/point_cloud.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/methods.h"
#include "platform/input/input.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"

using namespace platform;

namespace {

struct Ear : Component {
  std::string heard;
  void OnCustomGesture(std::string_view name) { heard += name; }
};
DESCRIBE(Ear, Component) { METHODS(OnCustomGesture); }

}  // namespace

TEST(PointClouds, KnowAShapeByItsInk) {
  const std::vector<Stroke> z{{{0, 1}, {1, 1}, {0, 0}, {1, 0}}};
  Stroke circle;
  for (float angle = 0; angle < 6.3f; angle += .2f) circle.push_back({std::cos(angle), std::sin(angle)});
  const struct {
    const char* what;
    std::vector<Stroke> strokes;
    bool alike;
  } kCases[] = {
      {"large and shaky", {{{400, 500}, {550, 515}, {710, 505}, {560, 350}, {385, 230}, {720, 215}}}, true},
      {"wide", {{{0, 300}, {400, 300}, {0, 0}, {400, 0}}}, true},
      {"backwards, in three strokes", {{{1, 0}, {0, 0}}, {{1, 1}, {0, 1}}, {{0, 0}, {1, 1}}}, true},
      {"mirrored", {{{1, 1}, {0, 1}, {1, 0}, {0, 0}}}, false},
      {"on its side", {{{0, 0}, {0, 1}, {1, 0}, {1, 1}}}, false},
      {"a drag", {{{0, 0}, {1, 1}}}, false},
      {"a seven", {{{0, 1}, {1, 1}, {0, 0}}}, false},
      {"a circle", {circle}, false},
      {"a tap", {{{5, 5}, {5, 5}}}, false},
      {"nothing", {}, false}};
  App app;
  const float limit = SceneObject::Create("hand")->Add<PointCloudRecognizer>()->MaxMatchDistance;
  for (const auto& [what, strokes, alike] : kCases) {
    const float distance = PointCloud(strokes).DistanceTo(PointCloud(z));
    EXPECT_EQ(distance <= limit, alike) << what << ": " << distance;
  }
}

TEST(PointClouds, ADrawingIsJudgedWithoutTheEarlierOnes) {
  App app;
  Input::Clear();
  const Ref<SceneObject> hand = SceneObject::Create("hand");
  hand->Add<PointCloudRecognizer>();
  const auto ear = hand->Add<Ear>();
  const auto shape = SceneObject::Create("shape", hand)->Add<PointCloudGestureTemplate>();
  shape->name = "z";
  shape->strokes = {{{0, 1}, {1, 1}, {0, 0}, {1, 0}}};
  const auto draw = [&](const Stroke& stroke) {
    Input::Feed({.kind = InputEvent::FingerDown, .position = stroke[0]});
    for (const Vec2 place : stroke) Input::Feed({.kind = InputEvent::FingerMove, .position = place});
    Input::Feed({.kind = InputEvent::FingerUp, .position = stroke.back()});
    for (int frames = 3; frames > 0; --frames) {
      Input::NewFrame();
      app.Step(.02);
    }
  };
  draw({{100, 900}, {900, 100}});  // a drag of the map
  draw({{400, 500}, {700, 500}, {400, 200}, {700, 200}});
  EXPECT_EQ(ear->heard, "z");
}
