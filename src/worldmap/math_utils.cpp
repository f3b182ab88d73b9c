/*
 * Computes the springs from a count of whole milliseconds, which StepsIn supplies: SpringLerp
 * loops over them, while SpringDampen gets the same decay from a power. The overloads for two
 * dimensions go through the ones for three.
 */
#include "worldmap/math_utils.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"
#include "core/math.h"

using platform::Vec2, platform::Vec3;

namespace MathUtils {

// A frame of 0.0166 s gives 17 steps, and one of 2.5 s gives 1000.
static int StepsIn(float deltaTime) {
  return TolvekCore::QNMath::ToInteger<int>(std::nearbyint(std::min(deltaTime, 1.f) * 1000));
}

float SpringLerp(float from, float to, float strength, float deltaTime) {
  for (int steps = StepsIn(deltaTime); steps > 0; --steps)
    from = TolvekCore::QNMath::Lerp(from, to, strength * .001f);
  return from;
}

Vec3 SpringDampen(Vec3& velocity, float strength, float deltaTime) {
  const auto steps = float(StepsIn(deltaTime));
  const float kept = std::max(1 - strength * .001f, 0.f), left = std::pow(kept, steps);
  // The integral of kept^t over the steps: the way as a number of steps at the starting velocity.
  // At strength 10, 100 steps leave 0.366 of the velocity and count as about 63. Without decay the
  // logarithm is 0, so the steps are taken as they are.
  const float fullSteps = kept == 1 ? steps : (left - 1) / std::log(kept);
  const Vec3 way = velocity * fullSteps * .06f;
  velocity = velocity * left;
  return way;
}

Vec2 SpringDampen(Vec2& velocity, float strength, float deltaTime) {
  Vec3 inSpace{velocity.x, velocity.y, 0};
  const Vec3 way = SpringDampen(inSpace, strength, deltaTime);
  velocity = {inSpace.x, inSpace.y};
  return {way.x, way.y};
}

float GetDistance(Vec2 a, Vec2 b) { return GetDistance(a.x, b.x, a.y, b.y); }
float GetDistance(float x1, float x2, float y1, float y2) { return Length(Vec3{x1 - x2, y1 - y2, 0}); }

DESCRIBE_NAMESPACE(MathUtils) {
  FUNCTIONS(SpringLerp);
  METHOD("SpringDampen", static_cast<Vec3 (*)(Vec3&, float, float)>(SpringDampen));
  METHOD("SpringDampen", static_cast<Vec2 (*)(Vec2&, float, float)>(SpringDampen));
  METHOD("GetDistance", static_cast<float (*)(Vec2, Vec2)>(GetDistance));
  METHOD("GetDistance", static_cast<float (*)(float, float, float, float)>(GetDistance));
}

}  // namespace MathUtils

namespace BitHelper {
DESCRIBE_NAMESPACE(BitHelper) { FUNCTIONS(And, Or, Xor, Not, Shl, Shr); }
}  // namespace BitHelper
