#include "application/fixture.h"
#include "platform/scene/templates.h"

using platform::Vec2;

TEST_F(ApplicationTest, TheInterfaceKeepsClearOfNotches) {
  const struct {
    Vec2 screen;
    float cutTop;
    const char* model;
    bool notched;
    float inset, background;
    Vec2 filmSize;
    float filmScale;
  } cases[] = {
      {{1920, 1080}, 0, "Plain 1", false, 0, 1, {1280, 0}, 1},
      {{1024, 768}, 0, "Plain 1", false, 0, 1, {0, 720}, 1},
      {{2400, 1080}, 0, "Plain 1", true, 0, 1, {1280, 0}, 1},
      {{1920, 1080}, 0, "A Notched 2", true, 0, 1, {1280, 0}, 1},
      {{2560, 1280}, 80, "Plain 1", true, 80, 1.125f, {1160, 0}, .925f},
      {{1024, 640}, 40, "Plain 1", true, 80, 1.125f, {0, 720}, .925f},
  };
  const auto original = platform::LoadTemplate(R"({"components": [
      {"class": "CanvasScaler", "referenceResolution": [1280, 720]}, {"class": "CanvasAdaptation", "uiRoot": "Root"}],
    "children": [
      {"name": "Root", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [-10, 0]}},
      {"name": "Background", "components": [{"class": "BackgroundAdaptation"}]},
      {"name": "Film", "rect": {}, "components": [{"class": "CGCanvasAdaptation"}]}]})");
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    const NewPhone another;
    GameSystemConfig::LoadGamesystemconfig();
    platform::SetScreenSize(c.screen);
    platform::Device().cutouts.top = c.cutTop;
    platform::Device().model = c.model;
    const auto canvas = platform::Instantiate(original);
    app->Run(1);
    EXPECT_EQ(CanvasAdaptation::hasNotch, c.notched);
    EXPECT_EQ(canvas->Child("Root")->GetRect()->OffsetMin(), (Vec2{5, c.notched ? 20.f : 0}));
    EXPECT_EQ(canvas->Child("Root")->GetRect()->OffsetMax(), (Vec2{-5, -c.inset}));
    EXPECT_FLOAT_EQ(canvas->Child("Background")->LocalScale().x, c.background);
    EXPECT_EQ(canvas->Child("Film")->GetRect()->sizeDelta, c.filmSize);
    EXPECT_FLOAT_EQ(canvas->Child("Film")->LocalScale().x, c.filmScale);
  }
  EXPECT_TRUE(Logged("屏幕类型检测结果..hasNotch: True，OffsetX: 80\n"));
}
