// The levels of quality that can be chosen, and what the lower ones save.
#pragma once

#include <array>
#include <string_view>

#include "base/type.h"
#include "platform/gpu/environment.h"

namespace platform {

inline constexpr std::array<std::string_view, 3> kQualityNames{"Low", "Medium", "High"};

struct Quality {
  float particles;  // the part of them that is born
  int shadowSize;  // of the picture that shadows are read from, in texels; 0: there are none
  int samples;  // of each pixel, for cameras that allow several
};
inline constexpr std::array<Quality, kQualityNames.size()> kQualities{
    {{.4f, 0, 1}, {.7f, 1024, 2}, {1, 2048, 4}}};

inline int QualityLevel() { return environment.qualityLevel; }
inline const Quality& CurrentQuality() { return kQualities[std::size_t(QualityLevel())]; }
// Samples are expensive to change, as all pictures are then made anew: else they stay as they are. Throws for
// a level that there is not.
inline void SetQualityLevel(int level, bool applyExpensiveChanges = true) {
  environment.qualityLevel = InRange(level, {0, kQualityNames.size() - 1}, "quality level");
  if (applyExpensiveChanges) environment.samples = CurrentQuality().samples;
}

}  // namespace platform
