#include "support/staged_scene.h"
#include "ui/components/effects/raw_image_effects.h"
#include "ui/components/effects/render_order.h"
#include "ui/framework/widgets/controls.h"

using namespace platform;

namespace {

using RenderOrder = StagedScene;
using RawImageEffects = StagedScene;

TEST_F(RenderOrder, AnEffectTakesTheOrderOfTheNearestNode) {
  const auto canvas = New<Canvas>();
  canvas->sortingOrder = 10;
  const auto node = New<UIConstDepth>("node", canvas->object);
  node->isUI = node->isGraphicRaycaster = true;
  Frames(1);
  EXPECT_EQ(node->object->Get<Canvas>()->sortingOrder, 11);
  EXPECT_TRUE(node->object->Get<QirGraphicRaycaster>());

  const auto inner = New<Canvas>("inner", node->object);  // nearer than the node, and without a depth
  inner->sortingOrder = 5;
  for (const auto& [parent, order] : {std::pair<Place, int>{node->object, 11}, {inner->object, 6}, {{}, 0}}) {
    const auto renderer = New<MeshRenderer>("effect", parent);
    renderer->object->Add<UIEffectRenderer>();
    EXPECT_EQ(renderer->sortingOrder, order);
  }
  const auto single = New<MeshRenderer>("single", inner->object);
  single->object->Add<UIRendererDepth>()->_addSortingOrder = 3;
  Frames(1);
  EXPECT_EQ(single->sortingOrder, 8);
  Lua("SceneObject.Find('node'):GetComponent('UIConstDepth'):Init()");
  EXPECT_EQ(node->object->Get<Canvas>()->sortingOrder, 12);
}

TEST_F(RawImageEffects, APausedBreathSinksOnItsOwnMaterial) {
  const auto image = New<QirRawImage>();
  const auto shared = Make<Material>("UI/AlphaMask");
  image->SetMaterial(shared);
  image->object->Add<Breathe>()->mainScale = 1;
  const auto scaleAfter = [&](const std::string& call, int frames) {
    Lua("SceneObject.Find('thing'):GetComponent('Breathe'):" + call + "()");
    Frames(frames);
    return image->material->Number("_Main_Scale");
  };
  EXPECT_EQ(scaleAfter("SetCanControll", 1), 1);
  EXPECT_NEAR(scaleAfter("Pause", 2), .68, 1e-5);
  EXPECT_EQ(scaleAfter("Pause", 9), 0);
  EXPECT_EQ(scaleAfter("Play", 1), 1);
  EXPECT_FALSE(shared->Find("_Main_Scale"));
}

TEST_F(RawImageEffects, ABlurredPictureTakesThePlaceOfTheSharpOne) {
  OpenScreen();
  Bitmap halves{64, 64, {}};
  for (int i = 0; i < 64 * 64; ++i) halves.pixels.push_back(i % 64 < 32 ? Color32{0, 0, 0} : Color32{});
  const auto image = New<QirRawImage>();
  image->SetTexture(MakeTexture(halves));
  image->object->Add<GaussBlur>();
  Frames(1);
  const std::vector<Color32> seen = image->texture->Read();
  EXPECT_TRUE(seen[0].r == 0 && seen[30].r > 20 && seen[33].r < 235 && seen[63].r == 255);
}

}  // namespace
