/*
 * Times a camera rig that follows a target round a full circle, one degree per update. The rig is
 * assembled on an inactive object, started by running the app briefly, and then updated directly,
 * so the rest of the app's frame is not in the figure.
 */
#include "benches/bench.h"
#include "platform/scene/app.h"
#include "presentation/rig/stages/composer.h"
#include "presentation/rig/stages/noise.h"
#include "presentation/rig/stages/transposer.h"

using namespace platform;
using namespace TolvekAmbrel::Graphic;

// One step of a rig behind a target that runs in a circle, outside the dead zone; with the target's own move.
FIGURE("presentation.rig", "ns") {
  App app;
  const auto target = SceneObject::Create("Runner"), camera = SceneObject::Create("Eye");
  camera->SetActive(false);
  camera->Add<Camera>();
  camera->Add<VisualCamera>()->SetEnabled(false);
  camera->Add<Transposer>()->m_FollowOffset = {0, 4, -10};
  camera->Add<Composer>()->SetSoftGuideRect({.5f, .5f, 0, 0});
  const auto profile = camera->Add<BasicNoisePerlin>()->m_NoiseProfile = Make<NoiseSettings>();
  profile->m_Position = {{{.1f, .5f}, {.1f, .6f}, {.1f, .4f}}};
  profile->m_Orientation = {{{2, .2f}, {2, .15f}, {1, .1f}}, {{.5f, 1.1f}, {.5f, .9f}, {.2f, 1.3f}}};
  const auto rig = camera->Add<VisualCameraExtension>();
  rig->m_Follow = rig->m_LookAt = target;
  camera->SetActive(true);
  app.Run(1);

  // Worked out beforehand, so that the conversion from angles is not timed.
  std::vector<Quat> lap;
  for (int degrees = 0; degrees < 360; ++degrees) lap.push_back(FromEuler({0, float(degrees), 0}));
  return Nanoseconds(
      [&] {
        for (const Quat turn : lap) {
          target->SetLocalRotation(turn);
          // Turning a fixed offset keeps the target on a circle of radius 8, beginning at (-8, 0,
          // 0).
          target->SetLocalPosition(turn * Vec3{-8, 0, 0});
          rig->UpdateExtension(1 / 60.f);
        }
      },
      double(lap.size()));
}
