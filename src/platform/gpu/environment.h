// What lies over a whole scene. Shaders that want fog end with `result.rgb = Fogged(result.rgb)`.
#pragma once

#include <vector>

#include "platform/gpu/texture.h"

namespace platform {

enum class FogMode : int { Linear = 1, Exponential = 2, ExponentialSquared = 3 };

struct Environment {
  bool fog = false;
  FogMode fogMode = FogMode::Linear;
  Color fogColor{.5f, .5f, .5f, 1};
  float fogStart = 0, fogEnd = 300;  // linear: where it begins, and where nothing else is seen
  float fogDensity = .01f;  // of the others
  Color ambient{.2f, .2f, .2f, 1};  // light from everywhere, _AmbientColor
  std::vector<Shared<Texture>> lightmaps;  // baked light; renderers name theirs by its index
  int qualityLevel = 0;  // for those who adapt to it: the device has one way to draw
};
extern Environment environment;  // read before each picture

void SendEnvironment();  // to the shaders' globals

}  // namespace platform
