// What one of 1,000 name plates costs in a frame in which the camera has moved.
#include "benches/bench.h"
#include "platform/canvas/canvas.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "ui/components/motion/followers.h"

using namespace platform;

FIGURE("components.follower", "ns") {
  constexpr int kPlates = 1000;
  App app;
  SetScreenSize({1280, 720});
  const auto eye = SceneObject::Create("Eye")->Add<Camera>();
  const auto canvas = SceneObject::Create("Canvas")->Add<Canvas>();
  // The canvas has a camera of its own, so moving the eye leaves the canvas's view alone.
  canvas->mode = CanvasMode::Camera;
  canvas->camera = SceneObject::Create("UICamera")->Add<Camera>();
  canvas->camera->orthographic = true;
  for (int i = 0; i < kPlates; ++i) {
    const auto plate = SceneObject::Create("Plate", canvas->object);
    // Forty plates to a row: plate 85 follows the point x 5, z 52.
    UIFollowWorld::SetUIFollowWorld(*plate, eye, 0, 20, 0, 2, true, 100)
        ->StartFollow(float(i % 40), 0, float(50 + i / 40));
  }
  float angle = 0;
  return Nanoseconds(
      [&] {
        // Sweeps up to about 20 in steps of .1 and starts again at 0, so the eye has a new place
        // and direction in every frame.
        angle = angle < 20 ? angle + .1f : 0;
        eye->object->SetLocalPosition({angle, 30, 0});
        eye->object->SetLocalRotation(FromEuler({30, angle, 0}));
        // The whole frame is timed and then shared among the plates.
        app.Step(1 / 60.0);
      },
      kPlates);
}
