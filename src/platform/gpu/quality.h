// The levels of quality that can be chosen. The device has one way to draw: the level is for those who adapt
// their work to it, and they find it in `environment`.
#pragma once

#include <array>
#include <string_view>

#include "base/type.h"
#include "platform/gpu/environment.h"

namespace platform {

inline constexpr std::array<std::string_view, 3> kQualityNames{"Low", "Medium", "High"};

inline int QualityLevel() { return environment.qualityLevel; }
// No change is expensive here, so all apply at once. Throws for a level that there is not.
inline void SetQualityLevel(int level, bool /*applyExpensiveChanges*/ = true) {
  environment.qualityLevel = InRange(level, {0, kQualityNames.size() - 1}, "quality level");
}

}  // namespace platform
