// Settings of the whole scene: fog, light, shadows, quality. Shaders that want fog end with `result.rgb =
// Fogged(result.rgb)`.
#pragma once

#include <vector>

#include "platform/gpu/texture.h"

namespace platform {

class Camera;

enum class FogMode : int { Linear = 1, Exponential = 2, ExponentialSquared = 3 };

enum class ShadowType : int { None, FuzzyProjection, ModelProjection, ShadowMap };

// The sun's shadows, which fall on shaders that know SHADOWS: there `Sunlit()` gives 0 in a shadow and 1 in
// the sun. All types but None look alike, FuzzyProjection with softer edges.
struct Shadows {
  ShadowType type = ShadowType::None;
  int resolution = 0;  // texels along a side of the shadow map, at most the quality level's; 0: that many
  Ref<Camera> view = {};  // the camera for whose view they are made; null: the main camera
  float reach = 1000;  // how far from that camera
};

struct Environment {
  bool fog = false;
  FogMode fogMode = FogMode::Linear;
  Color fogColor{.5f, .5f, .5f, 1};
  float fogStart = 0, fogEnd = 300;  // linear: where it begins, and where nothing else is seen
  float fogDensity = .01f;  // for the exponential modes
  Color ambient{.2f, .2f, .2f, 1};  // light from everywhere; _AmbientColor in shaders
  Vec3 sunlight;  // direction in which it shines; zero: there is no sun, and no shadow
  Shadows shadows;
  std::vector<Shared<Texture>> lightmaps;  // baked light; renderers name theirs by its index
  int qualityLevel = 2, samples = 4;  // see quality.h, which sets them
};
extern Environment environment;  // read before each picture

void SendEnvironment();  // writes fog and ambient light into `globals`

}  // namespace platform
