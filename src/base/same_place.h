// Whether two places of the shown world count as one: they lie less than 0.00001 apart.
#pragma once

#include "base/vector.h"

namespace platform {

inline bool IsSamePlace(Vec3 a, Vec3 b) { return Dot(a - b, a - b) < 1e-10f; }
inline bool IsSamePoint(Vec2 a, Vec2 b) { return IsSamePlace({a.x, a.y}, {b.x, b.y}); }

}  // namespace platform
