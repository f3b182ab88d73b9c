// A radial blur over all that the UI camera draws, and gray for one picture.
#pragma once

#include "platform/canvas/graphic.h"
#include "presentation/graphics/picture_effects.h"

namespace TolvekAmbrel::GUI::QirUI::effects {

// While enabled, switches on the blur of the UI manager's camera; without an application, of the main camera.
class UIRadialBlurEffect : public platform::Component {
 public:
  float Power = 50;
  platform::Ref<RadialBlurEffect> effect;  // null: looked for at each enable

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;
};

struct InjectionMethod {
  static void SetGray(platform::Graphic& image, bool bo);  // always sets a new copy of its material
};

}  // namespace TolvekAmbrel::GUI::QirUI::effects
