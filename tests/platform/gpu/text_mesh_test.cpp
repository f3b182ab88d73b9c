#include "platform/gpu/text_mesh.h"

#include <gtest/gtest.h>

#include "platform/gpu/camera.h"
#include "platform/gpu/screen.h"
#include "platform/gpu/screen_copy.h"
#include "platform/scene/app.h"

using namespace platform;

TEST(TextMesh, IsSeenAtItsAnchorAndFollowsItsFields) {
  const Screen window(64, 64, false);
  App app;
  const auto camera = SceneObject::Create("eye")->Add<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = .32f;
  const auto mesh = SceneObject::Create("name")->Add<TextMesh>();
  mesh->object->SetPosition({0, 0, 1});
  mesh->color = {0, 1, 0, 1};
  const auto greenIn = [](const Area& area) {
    ScreenCopy screen;
    DrawFrame();
    return std::ranges::count_if(screen.Read(area).pixels, [](Color32 p) { return p.g > 128 && p.r == 0; });
  };
  const Area lowerRight{32, 0, 32, 32}, upperLeft{0, 32, 32, 32};
  EXPECT_EQ(greenIn(lowerRight), 0);
  mesh->text = "H";
  EXPECT_GT(greenIn(lowerRight), 40);
  EXPECT_LT(greenIn(lowerRight), 250) << "a character, not its box";
  EXPECT_EQ(greenIn(upperLeft), 0);
  mesh->anchor = TextAnchor::LowerRight;
  EXPECT_GT(greenIn(upperLeft), 40);
  EXPECT_LE(mesh->Bounds().max.x, .01f);
}
