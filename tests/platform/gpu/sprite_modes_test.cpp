#include <gtest/gtest.h>

#include "platform/gpu/renderer.h"
#include "platform/scene/app.h"

namespace platform {

TEST(SpriteRenderer, FillsItsSizeWithAFrameOrWithTiles) {
  App app;
  const auto renderer = SceneObject::Create("Frame")->Add<SpriteRenderer>();
  renderer->sprite = MakeSprite(Make<Texture>(100, 100), {25, 25, 25, 25});
  const std::tuple<SpriteDrawMode, Vec2, const char*, float> cases[] = {
      {SpriteDrawMode::Simple, {3, 2}, " x1 ", 1},
      {SpriteDrawMode::Sliced, {3, 2}, " x9 ", 3},
      {SpriteDrawMode::Sliced, {.25f, 2}, " x6 ", .25f},
      {SpriteDrawMode::Tiled, {1.75f, 1}, " x15 ", 1.75f}};
  for (const auto& [mode, size, quads, width] : cases) {
    renderer->drawMode = mode;
    renderer->size = size;
    CommandList list;
    renderer->Record(list, Make<Material>("Sprites/Default"));
    EXPECT_NE(list.Text().find(quads), std::string::npos) << list.Text();
    EXPECT_FLOAT_EQ(renderer->Bounds().Size().x, width);
  }
}

}  // namespace platform
