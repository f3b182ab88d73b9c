// What lies over a whole scene. Shaders that want fog end with `result.rgb = Fogged(result.rgb)`.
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
  int resolution = 0;  // texels along a side of their map, at most what the quality level gives; 0: all of it
  Ref<Camera> view = {};  // they are made for what it sees; none: the main camera
  float reach = 1000;  // how far from it
};

struct Environment {
  bool fog = false;
  FogMode fogMode = FogMode::Linear;
  Color fogColor{.5f, .5f, .5f, 1};
  float fogStart = 0, fogEnd = 300;  // linear: where it begins, and where nothing else is seen
  float fogDensity = .01f;  // of the others
  Color ambient{.2f, .2f, .2f, 1};  // light from everywhere, _AmbientColor
  Vec3 sunlight;  // the way it goes; zero: there is no sun, and no shadow
  Shadows shadows;
  std::vector<Shared<Texture>> lightmaps;  // baked light; renderers name theirs by its index
  int qualityLevel = 2, samples = 4;  // see quality.h, which sets them
};
extern Environment environment;  // read before each picture

void SendEnvironment();  // to the shaders' globals

}  // namespace platform
