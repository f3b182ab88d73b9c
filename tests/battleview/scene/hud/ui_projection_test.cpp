/*
 * Checks the direct projection of a world point onto a UI layer against the long way: through the
 * world camera to pixels, then through the UI camera back to the layer's plane. One scene serves
 * all cases and the changes pile up, so a later case still has the zoom, viewport and window size
 * of the earlier ones.
 */
#include "battleview/scene/hud/ui_projection.h"

#include <gtest/gtest.h>

#include <functional>

#include "platform/canvas/rects.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "support/near.h"

namespace {

using namespace platform;
using BattleNew::Views::UiProjection;

TEST(UiProjection, AgreesWithTheWayThroughBothCamerasWhateverChanges) {
  App app;
  const Vec2 screen = ScreenSize();
  const Ref<Camera> eye = SceneObject::Create("eye")->Add<Camera>();
  eye->object->tag = "MainCamera";
  eye->object->SetPosition({3, 30, -40});
  eye->object->SetRotation(FromEuler({35, 10, 0}));
  Ref<Camera> ui = SceneObject::Create("ui")->Add<Camera>();
  ui->orthographic = true;
  ui->object->SetPosition({0, 100, -100});
  const Ref<SceneObject> canvas = SceneObject::Create("canvas");
  canvas->SetPosition({0, 100, 0});
  canvas->SetLocalScale({.01f, .01f, .01f});
  const Ref<SceneObject> layers[] = {SceneObject::Create("a", canvas), SceneObject::Create("b", canvas),
                                     canvas};
  layers[1]->SetLocalPosition({40, -25, 0});

  const std::pair<const char*, std::function<void()>> changes[] = {
      {"nothing", [] {}},
      {"the eye moves", [&] { eye->object->SetPosition({-5, 25, -30}); }},
      {"it zooms", [&] { eye->fieldOfView = 30; }},
      {"it fills a part", [&] { eye->viewport = {.1f, .2f, .7f, .6f}; }},
      {"the window", [] { SetScreenSize({900, 700}); }},
      {"the canvas turns", [&] { canvas->SetRotation(FromEuler({10, 20, 30})); }},
      {"the UI camera's size", [&] { ui->orthographicSize = 3.6f; }},
      {"it gets a perspective", [&] { ui->orthographic = false, ui->fieldOfView = 3.6f; }},
      {"it is gone", [&] { ui = nullptr, canvas->SetLocalScale({1, 1, 1}); }}};
  for (const auto& [what, change] : changes) {
    // Asked once before the change, so that anything kept from the old state would show up as a
    // wrong point after it.
    UiProjection::Onto(layers[0], ui);
    change();
    for (const Ref<SceneObject>& layer : layers) {
      const Vec3 point{8, 1.5f, 6}, pixels = eye->WorldToScreen(point);
      const Vec2 wanted = *ScreenToLocal(*layer, {pixels.x, pixels.y}, ui);
      EXPECT_TRUE(Near(UiProjection::Onto(layer, ui)(point), {wanted.x, wanted.y, 0}, .1f)) << what;
    }
  }

  // A canvas squeezed to no width has no local coordinates to give, so the answer is zero.
  canvas->SetLocalScale({0, 1, 1});
  EXPECT_EQ(UiProjection::Onto(canvas, ui)({8, 1, 6}), Vec3{});
  // The eye's own object serves as the layer because its scale is intact: here the zero comes from
  // the disabled camera.
  eye->SetEnabled(false);
  EXPECT_EQ(UiProjection::Onto(eye->object, ui)({8, 1, 6}), Vec3{});
  SetScreenSize(screen);
}

}  // namespace
