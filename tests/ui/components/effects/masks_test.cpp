#include "ui/components/effects/masks.h"

#include <set>

#include "platform/canvas/buttons.h"
#include "platform/gpu/image_file.h"
#include "support/caught_log.h"
#include "ui/components/effects/image_effects.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

using Masks = WidgetStage;
using ImageEffects = WidgetStage;

TEST_F(Masks, AHoleTakesPointersWhereItIsClear) {
  const Shared<Texture> texture = MakeTexture({4, 1, {{.a = 51}, {.a = 77}, {.a = 77}, {.a = 0}}});
  texture->keep = true;
  const Ref<Image> image = Put<Image>();
  image->SetSprite(MakeSprite(texture, {.left = 1, .right = 1}));
  const Ref<HoleMask> hole = image->object->Add<HoleMask>();
  int clicks = 0;
  image->object->Add<Button>()->onClick = [&] { ++clicks; };
  Frame();
  for (const float x : {60, 80, 120, 140}) Tap(x, 50);
  EXPECT_EQ(clicks, 2);
  image->type = ImageType::Sliced;
  for (const auto& [x, clear] : {std::pair{50.5f, true}, {60, false}, {140, false}, {149.5f, true}})
    EXPECT_EQ(hole->IsRaycastLocationValid({x, 50}, {}), clear) << x;

  const CaughtLog log;
  texture->keep = false;
  EXPECT_FALSE(hole->IsRaycastLocationValid({50.5f, 50}, {}));
  EXPECT_TRUE(hole->IsRaycastLocationValid({10, 50}, {}));
  EXPECT_TRUE(log.Text().starts_with("Mask texture not readable"));
}

TEST_F(Masks, EffectsAreCutToTheNearestMask) {
  const Ref<RectMask> mask = Put<RectMask>({40, 20});
  const Ref<SpriteRenderer> renderer = Put<SpriteRenderer>({}, mask->object);
  renderer->object->Add<UIEffectRenderer>();
  const Ref<ParticleClipRect> clip = renderer->object->Add<ParticleClipRect>();
  Frame(), Frame();
  const Shared<Material> material = renderer->FirstMaterial();
  EXPECT_TRUE(material->HasKeyword("UIMASKCLIP_ON") && material->Number("_UseClipRect") == 1);
  EXPECT_EQ(material->Vector("_ClipRect"), (Vec4{80, 40, 120, 60}));
  mask->object->SetLocalPosition({5, 0, 0});
  Frame();
  EXPECT_EQ(material->Vector("_ClipRect"), (Vec4{85, 40, 125, 60}));

  clip->SetEnabled(false);
  clip->object->SetParent(canvas->object);
  clip->SetEnabled(true);
  Frame(), Frame();
  EXPECT_FALSE(material->HasKeyword("UIMASKCLIP_ON") || material->HasKeyword("_USE_UIMASKCLIP_ON"));
}

TEST_F(Masks, ImagesAreClippedOnceAndSkeletonsFollowed) {
  const Ref<ClipMask> clip = Put<ClipMask>({40, 20});
  const Ref<Image> image = Put<Image>({30, 10});
  image->object->Add<SkeletonUIMask>();
  Frame();
  clip->SetClipRect(image);
  clip->object->SetLocalPosition({5, 0, 0});
  clip->SetClipRect(image);
  EXPECT_EQ(clip->clipRect, (Area{100, 50, 40, 20}));

  image->object->SetRect({.position = {3, 4}, .sizeDelta = {1, 1}});
  Frame();
  EXPECT_EQ(image->material->Vector("_CornerAndSize"), (Vec4{-12, -1, 30, 10}));
  EXPECT_EQ(std::get<Matrix>(*image->material->Find("_WordToLocalMatrix")).Origin(), (Vec3{-103, -54, 0}));
  EXPECT_FALSE(DefaultUiMaterial()->Find("_CornerAndSize"));
}

TEST_F(ImageEffects, HalfAPictureIsMirrored) {
  using enum UIImageMirror::MirrorType;
  const struct {
    ImageType type;
    Border border;
    UIImageMirror::MirrorType mirror;
    std::size_t vertices;
    std::set<float> columns;
  } cases[] = {{ImageType::Simple, {}, Horizontal, 12, {-50, 0, 50}},
               {ImageType::Simple, {}, Vertical, 12, {-50, 50}},
               {ImageType::Sliced, {}, Quarter, 24, {-50, 0, 50}},
               {ImageType::Sliced, {.left = 10}, Horizontal, 24, {-50, -40, 0, 40, 50}},
               {ImageType::Sliced, {.left = 60}, Horizontal, 12, {-50, 0, 50}},
               {ImageType::Filled, {}, Quarter, 4, {-50, 50}}};
  const Ref<Image> image = Put<Image>({100, 50});
  const Ref<UIImageMirror> mirror = image->object->Add<UIImageMirror>();
  for (const auto& c : cases) {
    image->type = c.type;
    image->SetSprite(SpriteOf(64, 32, c.border));
    mirror->SetMirrorType(c.mirror);
    std::set<float> columns;
    for (const UiVertex& vertex : Vertices(image)) columns.insert(vertex.position.x);
    EXPECT_EQ(columns, c.columns);
    EXPECT_EQ(image->GetMesh().vertices.size(), c.vertices);
  }

  image->type = ImageType::Tiled;
  mirror->SetMirrorType(Horizontal);
  for (const UiVertex& vertex : Vertices(image))  // both tiles meet with their right edge
    if (vertex.position.x == 14) EXPECT_EQ(vertex.uv.x, 1);
  mirror->SetMirrorType(Vertical);
  mirror->SetNativeSize();
  EXPECT_EQ(image->object->Size(), (Vec2{64, 64}));
}

TEST_F(ImageEffects, CellsGetTheirSpritesAndASetItsGray) {
  const Ref<Image> image = Put<Image>();
  image->SetMaterial(Make<Material>("UI/SpriteTiled"));
  const Ref<SpriteTiled> tiled = image->object->Add<SpriteTiled>();
  tiled->sprites = {SpriteOf(8, 8), SpriteOf(8, 8)};
  tiled->sprites[1]->part = {2, 4, 2, 4};
  for (const int cell : {-1, 49, 50}) tiled->SetOffsetAt(cell, {float(cell)});
  tiled->SetRowColumn(3, 4);
  std::vector<Vec2> corners;
  for (const UiVertex& vertex : Vertices(image)) corners.push_back(vertex.uv);
  EXPECT_EQ(corners, (std::vector<Vec2>{{0, 0}, {0, 3}, {4, 3}, {4, 0}}));
  const auto last = [&](Name name) {
    return std::get<std::vector<Vec4>>(*image->material->Find(name)).back();
  };
  EXPECT_EQ(last("_uvRect"), (Vec4{.25f, .5f, .5f, 1}));
  EXPECT_EQ(last("_OffSetData"), Vec4{49});

  Lua(R"(
    local image, set = New "Image", New "UISaturationSet"
    set.uiImageArray, set.SaturationMat = {image}, image.defaultMaterial
    set:SetSaturationGray(true)
    assert(image.material == image.defaultMaterial)
    set:SetSaturationGray(false)
    assert(image.material == nil))");
}

}  // namespace
