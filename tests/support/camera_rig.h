// A world with one virtual camera whose rig the test steps by hand, and a target for it. The lens is square
// and sees 90 degrees, so that at any distance the screen's edge is that far from its middle.
#pragma once

#include "platform/gpu/texture.h"
#include "platform/scene/app.h"
#include "presentation/rig/rig.h"

class CameraRig {
 public:
  using Place = platform::Ref<platform::SceneObject>;
  static constexpr float kStep = 1 / 60.f;

  platform::App app;
  const Place target = platform::SceneObject::Create("Runner"), camera = platform::SceneObject::Create("Eye");
  const platform::Ref<platform::Camera> lens = camera->Add<platform::Camera>();
  platform::Ref<TolvekAmbrel::Graphic::VisualCameraExtension> rig;

  // Adds the rig's stages, then the rig, which finds them. The rig follows the target, and with `looks` turns
  // to it.
  template <class First, class... More>
  platform::Ref<First> With(bool looks = false) {
    lens->fieldOfView = 90;
    lens->target = platform::Make<platform::Texture>(8, 8);
    camera->SetActive(false);
    camera->Add<TolvekAmbrel::Graphic::VisualCamera>()->SetEnabled(false);  // so that no manager steps it
    const platform::Ref<First> first = camera->Add<First>();
    (camera->Add<More>(), ...);
    rig = camera->Add<TolvekAmbrel::Graphic::VisualCameraExtension>();
    rig->m_Follow = target;
    if (looks) rig->m_LookAt = target;
    camera->SetActive(true);
    return first;
  }

  void Snap() { rig->UpdateExtension(-1); }
  void Play(int frames = 1, platform::Vec3 targetVelocity = {}) {
    while (frames--) {
      app.Step(kStep);
      target->SetPosition(target->Position() + targetVelocity * kStep);
      rig->UpdateExtension(kStep);
    }
  }
  platform::Vec3 OnScreen() const {  // the target: fractions from the left and the top, and its distance
    const platform::Vec3 seen = lens->WorldToViewport(target->Position());
    return {seen.x, 1 - seen.y, seen.z};
  }
};
