// Two small effects: a radial blur over all that the UI camera draws, and gray for one picture.
#pragma once

#include "platform/canvas/graphic.h"
#include "presentation/graphics/picture_effects.h"

namespace TolvekAmbrel::GUI::QirUI::effects {

// While it is enabled, so is the blur on the camera of the manager that is registered with the application;
// without an application, that on the main camera.
class UIRadialBlurEffect : public platform::Component {
 public:
  float Power = 50;
  platform::Ref<RadialBlurEffect> effect;  // looked for at each enable while there is none

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;
};

struct InjectionMethod {
  static void SetGray(platform::Graphic& image, bool bo);  // either way it gets a new copy of its material
};

}  // namespace TolvekAmbrel::GUI::QirUI::effects
