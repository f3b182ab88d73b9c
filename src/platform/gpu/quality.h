// The levels of quality that can be chosen, and what the lower ones save.
#pragma once

#include <array>
#include <string_view>

#include "base/type.h"
#include "platform/gpu/environment.h"

namespace platform {

inline constexpr std::array<std::string_view, 3> kQualityNames{"Low", "Medium", "High"};

struct Quality {
  float particles;  // share of the particles that is emitted
  int shadowSize;  // side of the shadow map in texels; 0: no shadows
  int samples;  // for each pixel, for cameras with `allowMSAA`
};
inline constexpr std::array<Quality, kQualityNames.size()> kQualities{
    {{.4f, 0, 1}, {.7f, 1024, 2}, {1, 2048, 4}}};

inline int QualityLevel() { return environment.qualityLevel; }
inline const Quality& CurrentQuality() { return kQualities[std::size_t(QualityLevel())]; }
// Changing the samples is expensive, as all pictures are made anew: without `applyExpensiveChanges` they
// stay. Throws for an unknown level.
inline void SetQualityLevel(int level, bool applyExpensiveChanges = true) {
  environment.qualityLevel = InRange(level, {0, kQualityNames.size() - 1}, "quality level");
  if (applyExpensiveChanges) environment.samples = CurrentQuality().samples;
}

}  // namespace platform
