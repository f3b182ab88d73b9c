#include <gtest/gtest.h>

#include "platform/scene/app.h"
#include "presentation/animation/animation_2d.h"
#include "ui/framework/widgets/qir_image.h"
#include "ui/framework/widgets/qir_raw_image.h"

namespace RazavOvudodaze2V {
namespace {

using namespace platform;

template <class Widget>
void PlayBothKindsOn(const std::function<void(Widget&, const Shared<Texture>&)>& checkUvFrame) {
  App app;
  const auto texture = Make<Texture>(200, 100);
  const auto sprites = Make<SpriteClipData>();
  sprites->Frames = {MakeSprite(texture)};
  sprites->Frames[0]->part = {10, 10, 30, 20};
  sprites->Frames[0]->pivot = {.5f, 0};
  const auto parts = Make<UVClipData>();
  parts->Texture = texture;
  parts->Frames = {{{.25f, .5f}, {.25f, .5f}}};

  const auto object = SceneObject::Create("Widget");
  const auto widget = object->Add<Widget>();
  widget->SetMaterial(Make<Material>("UI/Default"));
  const auto player = object->Add<Animation2D>();
  player->target = widget;
  player->AdjustBorder = true;
  player->Play(parts);
  EXPECT_EQ(object->Size(), (Vec2{50, 50}));
  checkUvFrame(*widget, texture);

  player->Play(sprites);
  EXPECT_EQ(object->Size(), (Vec2{30, 20}));
  EXPECT_EQ(object->GetRect()->pivot, (Vec2{.5f, 0}));
  using enum FilpDirection;
  for (const auto& [flip, corner] :
       {std::pair{Horizontal, Vec3{-1, 1}}, {Both, {-1, -1}}, {Disable, {-1, -1}}, {None, {1, 1}}}) {
    player->SetFlip(flip);
    EXPECT_LT(Length(object->LocalRotation() * Vec3{1, 1, 0} - corner), 1e-5f) << int(flip);
  }
}

TEST(ImageSyncers, AnImageTakesSpritesAndThroughItsMaterialParts) {
  PlayBothKindsOn<QirImage>([](QirImage& image, const Shared<Texture>& texture) {
    EXPECT_EQ(image.MainTexture(), texture);
    EXPECT_EQ(image.material->Vector("_MainTex_ST"), (Vec4{.25f, .5f, .25f, .5f}));
  });
}

TEST(ImageSyncers, ARawImageTakesBothAsPartsOfItsTexture) {
  PlayBothKindsOn<QirRawImage>([](QirRawImage& image, const Shared<Texture>& texture) {
    EXPECT_EQ(image.texture, texture);
    EXPECT_EQ(image.uvRect, (Area{.25f, .5f, .25f, .5f}));
  });
}

}  // namespace
}  // namespace RazavOvudodaze2V
