// The meshes of images, texts and effects: boxes and texture parts, quad by quad.
#include <cmath>

#include "base/utf.h"
#include "platform/canvas/effects.h"
#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "platform/canvas/mask.h"
#include "stage.h"

namespace platform {
namespace {

// "x,y wxh u,v uxv" for each quad, texture coordinates in hundredths.
std::string Quads(const UiMesh& mesh) {
  std::string text;
  for (std::size_t i = 0; i + 4 <= mesh.vertices.size(); i += 4) {
    const UiVertex &low = mesh.vertices[i], &high = mesh.vertices[i + 2];
    char line[96];
    std::snprintf(line, sizeof line, "%g,%g %gx%g %g,%g %gx%g; ", low.position.x, low.position.y,
                  high.position.x - low.position.x, high.position.y - low.position.y, low.uv.x * 100,
                  low.uv.y * 100, (high.uv.x - low.uv.x) * 100, (high.uv.y - low.uv.y) * 100);
    text += line;
  }
  return text;
}

std::string Outline(const UiMesh& mesh) {
  std::string text;
  for (const UiVertex& vertex : mesh.vertices) {
    char point[48];
    std::snprintf(point, sizeof point, "%g,%g ", double(std::lround(vertex.position.x)),
                  double(std::lround(vertex.position.y)));
    text += point;
  }
  return text;
}

class Graphics : public Stage {
 protected:
  Graphics() {
    image = SceneObject::Create("image", canvas->object)->Add<Image>();
    sprite = MakeSprite(Make<Texture>(100, 100));
  }
  const UiMesh& Built(Vec2 size) {
    image->object->SetRect({.pivot = {0, 0}, .sizeDelta = size});
    image->SetAllDirty();
    Frame();
    return image->GetMesh();
  }
  Ref<Image> image;
  Shared<Sprite> sprite;
};

TEST_F(Graphics, ImagesOfEachType) {
  EXPECT_EQ(Quads(Built({30, 20})), "0,0 30x20 0,0 100x100; ");
  sprite->part = {10, 20, 40, 20};
  image->SetSprite(sprite);
  EXPECT_EQ(Quads(Built({80, 80})), "0,0 80x80 10,20 40x20; ");
  image->preserveAspect = true;
  EXPECT_EQ(Quads(Built({80, 80})), "0,0 80x40 10,20 40x20; ");
  sprite->padding = {.left = 10, .top = 20};  // cut off when it was packed
  image->preserveAspect = false;
  EXPECT_EQ(Quads(Built({100, 80})), "20,0 80x40 10,20 40x20; ");
  image->SetNativeSize();
  EXPECT_EQ(image->object->Size(), (Vec2{50, 40}));
  sprite->padding = {};

  sprite->border = {10, 5, 10, 5};
  image->type = ImageType::Sliced;
  EXPECT_EQ(Quads(Built({100, 50})),
            "0,0 10x5 10,20 10x5; 0,5 10x40 10,25 10x10; 0,45 10x5 10,35 10x5; "
            "10,0 80x5 20,20 20x5; 10,5 80x40 20,25 20x10; 10,45 80x5 20,35 20x5; "
            "90,0 10x5 40,20 10x5; 90,5 10x40 40,25 10x10; 90,45 10x5 40,35 10x5; ");
  EXPECT_EQ(Quads(Built({10, 50})).substr(0, 18), "0,0 5x5 10,20 10x5") << "too narrow: borders shrink";

  image->type = ImageType::Tiled;
  image->fillCenter = false;
  EXPECT_EQ(Quads(Built({50, 10})),
            "0,0 10x5 10,20 10x5; 0,5 10x5 10,35 10x5; "
            "10,0 20x5 20,20 20x5; 30,0 10x5 20,20 10x5; 10,5 20x5 20,35 20x5; 30,5 10x5 20,35 10x5; "
            "40,0 10x5 40,20 10x5; 40,5 10x5 40,35 10x5; ");
}

TEST_F(Graphics, FilledImages) {
  image->type = ImageType::Filled;
  const struct {
    FillMethod method;
    int origin;
    float amount;
    bool clockwise;
    const char* shape;
  } cases[] = {
      {FillMethod::Horizontal, 0, .25f, true, "0,0 0,100 25,100 25,0 "},
      {FillMethod::Vertical, 1, .25f, true, "0,75 0,100 100,100 100,75 "},
      {FillMethod::Radial360, 2, .25f, true, "50,50 50,100 100,100 100,50 "},
      {FillMethod::Radial360, 0, .375f, false, "50,50 100,100 100,0 50,0 "},
      {FillMethod::Radial180, 0, .5f, true, "50,0 0,0 0,100 50,100 "},
      {FillMethod::Radial90, 0, .5f, true, "0,0 0,100 100,100 "},
      {FillMethod::Radial90, 2, 1, true, "0,0 0,100 100,100 100,0 "},
      {FillMethod::Radial360, 0, 0, true, ""},
  };
  for (const auto& c : cases) {
    image->fillMethod = c.method;
    image->fillOrigin = c.origin;
    image->fillClockwise = c.clockwise;
    image->fillAmount = c.amount;
    EXPECT_EQ(Outline(Built({100, 100})), c.shape) << int(c.method) << " from " << c.origin;
  }
}

TEST_F(Graphics, EffectsLieBelow) {
  image->SetColor({1, 1, 1, .5f});
  const auto shadow = image->object->Add<Shadow>();
  shadow->effectDistance = {2, -3};
  const UiMesh& mesh = Built({10, 10});
  EXPECT_EQ(Quads(mesh), "2,-3 10x10 0,0 100x100; 0,0 10x10 0,0 100x100; ");
  EXPECT_EQ(mesh.vertices[0].color, (Color32{0, 0, 0, 64}));
  EXPECT_EQ(mesh.vertices[4].color, (Color32{255, 255, 255, 128}));
  EXPECT_EQ(mesh.indices, (UiIndices{0, 1, 2, 2, 3, 0, 4, 5, 6, 6, 7, 4}));

  shadow->SetEnabled(false);
  const auto outline = image->object->Add<platform::Outline>();
  outline->SetEffectDistance({1, 2});
  EXPECT_EQ(Outline(Built({10, 10})).substr(0, 5), "1,2 1");
  EXPECT_EQ(mesh.vertices.size(), 20u);
  EXPECT_EQ(mesh.vertices[16].position, (Vec3{0, 0, 0})) << "its own shape comes last";
}

TEST_F(Graphics, LabelsSayWhatRoomTheyNeed) {
  const auto label = SceneObject::Create("label", canvas->object)->Add<Label>();
  label->SetFontSize(20);
  label->SetText("城<color=red>a</color>");
  Frame();
  EXPECT_EQ(label->Layout().quads.size(), Utf16Length(label->text)) << "one for each unit";
  EXPECT_EQ(label->GetMesh().vertices.size(), 8u) << "of which two are seen";
  EXPECT_NEAR(label->PreferredWidth(), 31, 2);
  label->SetText("城城");
  EXPECT_NEAR(label->PreferredWidth(), 40, 1);
  const float line = label->PreferredHeight();
  label->object->SetRect({.sizeDelta = {30, 100}});
  EXPECT_NEAR(label->PreferredHeight(), line * 2, 1);

  // Text drawn with twice as many pixels takes the same room.
  label->object->SetRect({.sizeDelta = {100, 100}});
  Frame();
  canvas->object->Add<CanvasScaler>()->scaleFactor = 2;
  Frame();
  EXPECT_EQ(label->Layout().characters[1].cursor.x - label->Layout().characters[0].cursor.x, 40);
  EXPECT_NEAR(label->PreferredWidth(), 40, 1);
}

TEST_F(Graphics, MaskedMaterialsFollowTheirOriginal) {
  const auto base = Make<Material>("UI/Default");
  const auto inside = StencilMaterial(base, StencilUse::Inside, 2);
  EXPECT_EQ(inside->state.stencilRead, 3);
  EXPECT_EQ(inside->state.stencilValue, 3);
  EXPECT_EQ(StencilMaterial(base, StencilUse::Inside, 2), inside);
  base->Set("_Color", Vec4{1, 0, 0, 1});
  EXPECT_EQ(StencilMaterial(base, StencilUse::Inside, 2)->Vector("_Color"), (Vec4{1, 0, 0, 1}));
}

}  // namespace
}  // namespace platform
