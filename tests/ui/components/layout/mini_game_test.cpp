/*
 * Checks how a screen makes way for the controls that the host of a mini game draws over it. The
 * first test reads the safe area under two settings. The second hands the rectangle of the
 * controls to an adaptor and compares where the objects of its list end up. The adaptor works as a
 * routine that waits for its camera, so frames must run before a result can be seen.
 */
#include "ui/components/layout/mini_game.h"

#include "application/fixture.h"
#include "platform/canvas/image.h"
#include "platform/gpu/screen.h"
#include "platform/scene/templates.h"

using namespace platform;
using namespace MiniGame;

namespace {

using MiniGameScreen = ApplicationTest;

TEST_F(MiniGameScreen, TheSafeAreaMayBeBalanced) {
  SetScreenSize({1280, 720});
  Lua("CS.MiniGame.YBInitor.InitSDK(function(code) told = code end, CS.MiniGame.SafeAreaType.RightEqualsLeft)"
      "assert(told == 0 and CS.MiniGame.XScreen.width == 1280)");
  // Original leaves out 120 pixels on one side only, since 0 + 1160 stops short of 1280.
  // RightEqualsLeft takes as much from the other side: 120 + 1040 + 120 = 1280.
  EXPECT_EQ(XScreen::safeArea(), (Area{120, 60, 1040, 660}));
  XScreen::Init(SafeAreaType::Original);
  EXPECT_EQ(XScreen::safeArea(), (Area{0, 60, 1160, 660}));
}

TEST_F(MiniGameScreen, ElementsMakeWayForTheHostsControls) {
  SetScreenSize({1280, 720});  // a unit is a pixel, counted from the middle
  const Ref<SceneObject> root = Instantiate(LoadTemplate(R"({"name": "UI", "children": [
    {"name": "Late", "position": [0, 0, -10], "components": [{"class": "Camera", "orthographic": true, "orthographicSize": 360}]},
    {"name": "QirUICanvas#", "rect": {}, "children": [
      {"name": "Left", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]}, "components": [{"class": "Image"}],
       "children": [{"name": "Icon", "active": false}, {"name": "back", "position": [7, 8, 9]}]},
      {"name": "Down", "rect": {}}, {"name": "Insert", "rect": {}}, {"name": "Beside", "rect": {}},
      {"name": "Fixed", "rect": {}}, {"name": "Neighbour", "rect": {"position": [100, 0], "sizeDelta": [40, 40]}}]}],
    "components": [{"class": "MiniGame::BoundingRectAdaptor", "mList": [
      {"direction": "Left", "gameObject": "QirUICanvas#/Left", "sizeScale": [0.5, 2], "alpha": 0.5, "position": [1, 2]},
      {"direction": "Left", "gameObject": "QirUICanvas#/Left", "sizeScale": [3, 3]},
      {"direction": "Down", "gameObject": "QirUICanvas#/Down", "sizeScale": [0, 0], "position": [1, 2]},
      {"direction": "Position", "gameObject": "QirUICanvas#/Fixed", "position": [5, 6]}, {},
      {"gameObject": "QirUICanvas#/Insert", "insertOfObj": "QirUICanvas#/Neighbour", "sizeScale": [0.5, 1], "position": [10, 2]},
      {"direction": "LeftOfObj", "gameObject": "QirUICanvas#/Beside", "insertOfObj": "QirUICanvas#/Neighbour", "position": [-4, 0]}]}]})"));
  const auto adaptor = root->Get<BoundingRectAdaptor>();
  const Ref<SceneObject> canvas = root->Child("QirUICanvas#");
  EXPECT_FALSE(adaptor->StartRoutine(adaptor->DoStart())) << "there are no controls";
  // Counted from the middle, the controls begin at x = 1100 - 640 = 460 and y = 660 - 360 = 300.
  adaptor->StartRoutine(adaptor->PlaceBeside({1100, 660, 160, 50}));
  app->Run(3);
  EXPECT_EQ(canvas->Child("Left")->Size(), (Vec2{100, 100})) << "there is no camera yet";
  // The routine waits for a camera of this name, so the rename is what lets it go on.
  root->Child("Late")->name = "QirUICamera#";
  app->Run(1);

  // Left becomes 50 wide and ends at 460, so its middle is 435. Down keeps its height of 100
  // despite the zero scale and ends at 300. Insert, 50 wide with a gap of 10, pushes Neighbour
  // from 100 to 160 and ends at its new left edge, 140. Beside stops 4 short of that edge.
  const std::pair<const char*, Vec2> places[] = {
      {"Left", {435, 2}},      {"Left/back", {0, 8}}, {"Down", {1, 250}}, {"Fixed", {5, 6}},
      {"Neighbour", {160, 0}}, {"Insert", {115, 2}},  {"Beside", {86, 0}}};
  for (const auto& [name, place] : places) {
    EXPECT_NEAR(canvas->Child(name)->LocalPosition().x, place.x, .01) << name;
    EXPECT_NEAR(canvas->Child(name)->LocalPosition().y, place.y, .01) << name;
  }
  // The second entry for Left, with a scale of 3, has changed nothing.
  EXPECT_EQ(canvas->Child("Left")->Size(), (Vec2{50, 200}));
  EXPECT_EQ(canvas->Child("Left")->Get<Image>()->color.a, .5f);
}

}  // namespace
