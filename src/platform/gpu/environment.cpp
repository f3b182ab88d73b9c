/*
 * Packs fog and ambient light into shader globals for the next draws.
 */
#include "platform/gpu/environment.h"

#include <algorithm>

#include "base/type.h"
#include "platform/gpu/material.h"

namespace platform {

Environment environment;

void SendEnvironment() {
  static const Name kFogColor = "_FogColor", kFogRange = "_FogRange", kAmbient = "_AmbientColor";
  const Environment& e = environment;
  // Keeps the division finite when the end isn't beyond the start.
  const float depth = std::max(e.fogEnd - e.fogStart, 1e-5f);
  globals.Set(kFogColor, e.fogColor);
  // Without fog the mode is 0, which no FogMode uses.
  globals.Set(kFogRange, Vec4{e.fogStart, 1 / depth, e.fogDensity, e.fog ? float(e.fogMode) : 0});
  globals.Set(kAmbient, e.ambient);
}

DESCRIBE_ENUM(FogMode, Linear, Exponential, ExponentialSquared)

}  // namespace platform
