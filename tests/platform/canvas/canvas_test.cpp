// What canvases draw: order, batches, masks, groups and scaling, as lists of draws.
#include "platform/canvas/canvas.h"

#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "platform/canvas/mask.h"
#include "stage.h"

namespace platform {
namespace {

class Canvases : public Stage {
 protected:
  // The draws that the overlay camera would run.
  std::string Draws() {
    CommandList list;
    const DrawList& draws = CollectDraws();
    Camera::Running().back()->Record(draws, list);
    FrameDraws().Reset();
    return list.Text();
  }
};

TEST_F(Canvases, JoinWhatLooksAlike) {
  Show(
      R"({"name": "panel", "rect": {"sizeDelta": [200, 100]}, "components": [{"class": "Image", "sprite": "ui/panel"}], "children": [
    {"name": "a", "rect": {"position": [-50, 0], "sizeDelta": [40, 20]}, "components": [{"class": "Image", "sprite": "ui/gold"}],
     "children": [{"name": "text", "rect": {"sizeDelta": [40, 20]}, "components": [{"class": "Label", "text": "ab"}]}]},
    {"name": "b", "rect": {"position": [50, 0], "sizeDelta": [40, 20]}, "components": [{"class": "Image", "sprite": "ui/iron"}],
     "children": [{"name": "text", "rect": {"sizeDelta": [40, 20]}, "components": [{"class": "Label", "text": "c"}]}]}]})");
  EXPECT_EQ(Draws(), "view\ndraw 6 triangles x1 UI/Default ui\ndraw 6 triangles x1 UI/Default font\n");

  const auto b = SceneObject::Find("Canvas/panel/b");
  b->SetActive(false);
  EXPECT_EQ(Draws(), "view\ndraw 4 triangles x1 UI/Default ui\ndraw 4 triangles x1 UI/Default font\n");
  b->SetActive(true);
  b->SetLocalPosition({-45, 0, 0});  // covers the first text, so it can't join the first image
  EXPECT_EQ(Draws(),
            "view\ndraw 4 triangles x1 UI/Default ui\ndraw 4 triangles x1 UI/Default font\n"
            "draw 2 triangles x1 UI/Default ui\ndraw 2 triangles x1 UI/Default font\n");
  b->SetSiblingIndex(0);
  EXPECT_EQ(Draws(),
            "view\ndraw 4 triangles x1 UI/Default ui\ndraw 2 triangles x1 UI/Default font\n"
            "draw 2 triangles x1 UI/Default ui\ndraw 4 triangles x1 UI/Default font\n");
}

TEST_F(Canvases, RebuildOnlyWhatIsDirty) {
  static int built;
  built = 0;
  class Counting : public Graphic {
    void Populate(UiMesh& mesh) override {
      ++built;
      mesh.AddQuad(LocalArea(*object), {}, ToColor32(color));
    }
  };
  const auto object = SceneObject::Create("counting", canvas->object);
  const auto graphic = object->Add<Counting>();
  const auto built_by = [&](auto change) {
    built = 0;
    change();
    Frame();
    return built;
  };
  EXPECT_EQ(built_by([] {}), 1);
  EXPECT_EQ(built_by([] {}), 0);
  EXPECT_EQ(built_by([&] { object->SetLocalPosition({5, 5, 0}); }), 0);
  EXPECT_EQ(built_by([&] { graphic->SetTint({1, 0, 0, 1}); }), 0);
  EXPECT_EQ(built_by([&] { object->SetRect({.sizeDelta = {10, 10}}); }), 1);
  EXPECT_EQ(built_by([&] {
              graphic->SetColor({1, 0, 0, 1});
              graphic->SetVerticesDirty();
            }),
            1);
  EXPECT_EQ(built_by([&] { graphic->OnAnimated(); }), 1);

  const auto scaler = canvas->object->Add<CanvasScaler>();
  scaler->scaleMode = ScaleMode::ScaleWithScreenSize;
  scaler->referenceResolution = {200, 100};
  EXPECT_EQ(built_by([] {}), 0);
  EXPECT_EQ(built_by([] { SetScreenSize({400, 200}); }), 1) << "texts are to be drawn with more pixels";
}

// Clip rectangles drop what lies outside, and cut only what crosses them.
TEST_F(Canvases, ClipAndMask) {
  const auto window = Show(
      R"({"name": "window", "rect": {"sizeDelta": [100, 40]}, "components": [{"class": "RectMask"}], "children": [
    {"name": "in", "rect": {"sizeDelta": [20, 20]}, "components": [{"class": "Image"}]},
    {"name": "cut", "rect": {"position": [45, 0], "sizeDelta": [20, 20]}, "components": [{"class": "Image"}]},
    {"name": "out", "rect": {"position": [80, 0], "sizeDelta": [20, 20]}, "components": [{"class": "Image"}]}]})");
  EXPECT_EQ(Draws(),
            "view\ndraw 2 triangles x1 UI/Default white\ndraw 2 triangles x1 UI/Default white clip -50,-20 "
            "100x40\n");
  SceneObject::Find("Canvas/window/out")->Get<Graphic>()->maskable = false;
  EXPECT_EQ(Draws(),
            "view\ndraw 4 triangles x1 UI/Default white\ndraw 2 triangles x1 UI/Default white clip -50,-20 "
            "100x40\n");
  window->Get<RectMask>()->SetEnabled(false);
  EXPECT_EQ(Draws(), "view\ndraw 6 triangles x1 UI/Default white\n");

  // A mask draws its shape, then its content, then its shape again to clear the stencil.
  window->Add<Image>();
  window->Add<Mask>();
  EXPECT_EQ(Draws(),
            "view\ndraw 2 triangles x1 UI/Default white\ndraw 4 triangles x1 UI/Default white\n"
            "draw 2 triangles x1 UI/Default white\ndraw 2 triangles x1 UI/Default white\n");
}

TEST_F(Canvases, GroupsFadeAndSortingCanvasesStandApart) {
  const auto group = Show(R"({"name": "group", "components": [{"class": "CanvasGroup"}], "children": [
    {"name": "low", "components": [{"class": "Image"}]},
    {"name": "high", "components": [{"class": "Image", "sprite": "ui/gold"}, {"class": "Canvas", "overrideSorting": true, "sortingOrder": -1}]}]})");
  EXPECT_EQ(Draws(), "view\ndraw 2 triangles x1 UI/Default ui\ndraw 2 triangles x1 UI/Default white\n");
  group->Get<CanvasGroup>()->alpha = 0;
  EXPECT_EQ(Draws(), "view\n");
  group->Get<CanvasGroup>()->alpha = 1;
  SceneObject::Find("high")->Get<Canvas>()->SetEnabled(false);
  EXPECT_EQ(Draws(), "view\ndraw 2 triangles x1 UI/Default white\n");
}

TEST_F(Canvases, ScaleWithTheScreen) {
  const auto scaler = canvas->object->Add<CanvasScaler>();
  scaler->scaleMode = ScaleMode::ScaleWithScreenSize;
  scaler->referenceResolution = {1280, 720};
  struct {
    Vec2 screen;
    ScreenMatch match;
    float part;
    Vec2 size;
  } const cases[] = {
      {{1280, 720}, ScreenMatch::WidthOrHeight, 0, {1280, 720}},
      {{2560, 720}, ScreenMatch::WidthOrHeight, 0, {1280, 360}},
      {{2560, 720}, ScreenMatch::WidthOrHeight, 1, {2560, 720}},
      {{2560, 720}, ScreenMatch::WidthOrHeight, .5f, {1810.19f, 509.117f}},
      {{2560, 720}, ScreenMatch::Expand, 0, {2560, 720}},
      {{2560, 720}, ScreenMatch::Shrink, 0, {1280, 360}},
      {{640, 720}, ScreenMatch::Expand, 0, {1280, 1440}},
  };
  for (const auto& c : cases) {
    SetScreenSize(c.screen);
    scaler->screenMatch = c.match;
    scaler->match = c.part;
    Frame();
    EXPECT_NEAR(canvas->object->Size().x, c.size.x, .01f);
    EXPECT_NEAR(canvas->object->Size().y, c.size.y, .01f);
    const Vec3 corner = canvas->object->World() * Vec3{c.size.x / 2, c.size.y / 2};
    EXPECT_NEAR(corner.x, c.screen.x, .01f) << "a unit of the world is a pixel";
    EXPECT_NEAR(corner.y, c.screen.y, .01f);
  }
}

TEST_F(Canvases, FillTheViewOfTheirCamera) {
  const auto eye = SceneObject::Create("eye")->Add<Camera>();
  eye->object->SetLocalPosition({3, 4, -5});
  eye->object->SetLocalRotation(FromEuler({10, 30, 0}));
  canvas->mode = CanvasMode::Camera;
  canvas->camera = eye;
  EXPECT_EQ(canvas->EventCamera(), eye);
  const auto corner = SceneObject::Create("corner", canvas->object);
  corner->SetRect({.anchorMin = {1, 1}, .anchorMax = {1, 1}});
  for (const bool flat : {false, true}) {
    eye->orthographic = flat;
    Frame();
    const Vec3 seen = eye->WorldToScreen(corner->Position());
    EXPECT_NEAR(seen.x, 200, .05f);
    EXPECT_NEAR(seen.y, 100, .05f);
    EXPECT_NEAR(seen.z, canvas->planeDistance, .01f);
    const auto point = ScreenToLocal(*canvas->object, {150, 25}, eye);
    EXPECT_NEAR(point->x, 50, .05f);
    EXPECT_NEAR(point->y, -25, .05f);
  }
  canvas->mode = CanvasMode::Overlay;
  EXPECT_FALSE(canvas->EventCamera()) << "fingers touch an overlay where it is drawn";
}

TEST_F(Canvases, TextsStayOnWholePixels) {
  Screen screen(100, 50, false);
  SceneObject::Create("eye")->Add<Camera>();
  const auto text = Show(
      R"({"name": "text", "rect": {"sizeDelta": [80, 40]}, "components": [{"class": "Label", "text": "中文"}]})");
  const auto target = Make<Texture>(100, 50, Format::Rgba8, true);
  const auto picture = [&](float x) {
    text->SetLocalPosition({x, 0, 0});
    DrawFrame(target);
    return target->Read();
  };
  EXPECT_TRUE(picture(.3f) == picture(0));
}

// On the device: a mask lets through its shape, and what comes after it is whole again.
TEST_F(Canvases, MasksCutTheirShape) {
  Screen screen(100, 50, false);
  SceneObject::Create("eye")->Add<Camera>();
  Show(R"({"name": "disc", "rect": {"sizeDelta": [40, 40]}, "components": [
      {"class": "Image", "sprite": "ui/disc"}, {"class": "Mask", "showMaskGraphic": false}],
    "children": [{"name": "red", "rect": {"sizeDelta": [100, 50]}, "components": [{"class": "Image", "color": {"g": 0, "b": 0}}]}]})");
  Show(
      R"({"name": "blue", "rect": {"position": [-45, 0], "sizeDelta": [10, 50]}, "components": [{"class": "Image", "color": {"r": 0, "g": 0}}]})");
  const auto target = Make<Texture>(100, 50, Format::Rgba8, true);
  DrawFrame(target);
  const std::vector<Color32> pixels = target->Read();
  const auto at = [&](std::size_t x, std::size_t y) { return pixels[y * 100 + x]; };
  constexpr Color32 kRed{255, 0, 0, 255}, kBlue{0, 0, 255, 255}, kNothing{0, 0, 0, 255};
  EXPECT_EQ(at(50, 25), kRed);
  EXPECT_EQ(at(50, 8), kRed);
  EXPECT_EQ(at(32, 7), kNothing) << "the corner of the disc's rectangle";
  EXPECT_EQ(at(75, 25), kNothing);
  EXPECT_EQ(at(5, 5), kBlue);
}

}  // namespace
}  // namespace platform
