// A short bloom, for tests of effects on the whole picture.
#pragma once

#include "platform/gpu/camera.h"

namespace sample {

using namespace platform;

// Halves the picture five times, then climbs back through the same sizes with each stored level
// set as _BaseTex, and finishes by drawing into `to` with the original picture as the base.
class SampleBloom : public Component, public ImageEffect {
 public:
  float threshold = .8f, intensity = .35f;
  Shared<Material> material = Make<Material>("Hidden/PostEffect/Bloom");

  void RenderImage(const Shared<Texture>& from, const Shared<Texture>& to) override {
    constexpr int kLevels = 5;
    const float knee = threshold * .5f;
    material->Set("_Threshold", threshold);
    material->Set("_Intensity", intensity);
    // The defaults give a knee of .4 and so {.4, .8, .625, 0}. The threshold must not be zero,
    // because the knee is a divisor.
    material->Set("_Curve", Vec4{threshold - knee, 2 * knee, .25f / knee, 0});
    std::vector<Shared<Texture>> down{from};
    for (int i = 0; i < kLevels; ++i) {
      down.push_back(Temporary(down.back()->Width() / 2, down.back()->Height() / 2));
      Blit(down[std::size_t(i)], down.back(), material, i ? 4 : 0);
    }
    Shared<Texture> last = down.back();
    // Runs for i = 4, 3, 2, 1: `last` starts as level 5, and level 0 is `from`, kept for the final
    // pass.
    for (std::size_t i = kLevels; --i;) {
      const auto up = Temporary(down[i]->Width(), down[i]->Height());
      material->Set("_BaseTex", down[i]);
      Blit(last, up, material, 6);
      last = up;
    }
    material->Set("_BaseTex", from);
    Blit(last, to, material, 8);
  }
};

}  // namespace sample
