/*
 * Evaluates cubic Bezier curves and measures their arc length by integrating the speed, which is
 * the length of the first derivative. GetArcLengthParameter goes the other way and finds the t at
 * which a given length is reached, calling Integrate on each try. Integrate uses the Gauss rule;
 * the other three integrators share Composite and differ only in scale and weights. The point and
 * derivative functions clamp t to 0..1, so beyond it they give the values at the nearer end.
 */
#include "presentation/splines/bezier.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "base/methods.h"

namespace TolvekAmbrel::Splines::Bezier {
namespace {

constexpr int integrationSteps = 12;
static_assert(integrationSteps % 6 == 0, "Simpson's rules take the steps in twos and in threes");

// The 12-point Gauss-Legendre rule on -1..1.
constexpr float Tvalues[] = {-.1252334085f, .1252334085f, -.3678314990f, .3678314990f,
                             -.5873179543f, .5873179543f, -.7699026742f, .7699026742f,
                             -.9041172564f, .9041172564f, -.9815606342f, .9815606342f};
constexpr float Wvalues[] = {.2491470458f, .2491470458f, .2334925365f, .2334925365f,
                             .2031674267f, .2031674267f, .1600783285f, .1600783285f,
                             .1069393260f, .1069393260f, .0471753364f, .0471753364f};

struct Speed {
  Vec3 p0, p1, p2, p3;
  float operator()(float t) const { return Length(GetFirstDerivative(p0, p1, p2, p3, t)); }
};

// Integrates in even steps. Both ends weigh 1; the samples between them take `weights` in turn.
float Composite(const Speed& speed, float t0, float t1, float scale, std::initializer_list<float> weights) {
  // With speed 1 over 0..1, Simpson's rule sums 2 + 6 * 4 + 5 * 2 = 36, and 36 / 3 / 12 gives the
  // length 1.
  const float h = (t1 - t0) / integrationSteps;
  float sum = speed(t0) + speed(t1);
  for (int i = 1; i < integrationSteps; ++i)
    sum += weights.begin()[std::size_t(i - 1) % weights.size()] * speed(t0 + float(i) * h);
  return h * scale * sum;
}

}  // namespace

Vec3 GetPoint(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t) {
  t = std::clamp(t, 0.f, 1.f);
  const float u = 1 - t;
  return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
}

Vec3 GetFirstDerivative(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t) {
  t = std::clamp(t, 0.f, 1.f);
  const float u = 1 - t;
  return (p1 - p0) * (3 * u * u) + (p2 - p1) * (6 * u * t) + (p3 - p2) * (3 * t * t);
}

Vec3 GetSecondDerivative(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t) {
  t = std::clamp(t, 0.f, 1.f);
  return (p1 - p0) * (-6 * (1 - t)) + (p2 - p1) * (6 * (1 - 2 * t)) + (p3 - p2) * (6 * t);
}

float Integrate(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t0, float t1) {
  const Speed speed{p0, p1, p2, p3};
  const float half = (t1 - t0) / 2, middle = (t1 + t0) / 2;
  float sum = 0;
  // Maps each node from -1..1 into t0..t1: for 0..0.5 both half and middle are 0.25, so -1 would
  // fall on 0 and 1 on 0.5.
  for (std::size_t k = 0; k < std::size(Tvalues); ++k) sum += Wvalues[k] * speed(half * Tvalues[k] + middle);
  return half * sum;
}

float IntegrateTrapezoid(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t0, float t1) {
  return Composite({p0, p1, p2, p3}, t0, t1, 1.f / 2, {2});
}

float IntegrateSimpson(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t0, float t1) {
  return Composite({p0, p1, p2, p3}, t0, t1, 1.f / 3, {4, 2});
}

float IntegrateSimpson38(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t0, float t1) {
  return Composite({p0, p1, p2, p3}, t0, t1, 3.f / 8, {3, 3, 2});
}

// Newton's method. A step that would leave the range known to hold the answer goes halfway to its bound.
float GetArcLengthParameter(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float s, float t0, float epsilon, int jmax) {
  const Speed speed{p0, p1, p2, p3};
  float t = t0, lower = 0, upper = 1;
  for (int tries = 0; tries < jmax; ++tries) {
    const float excess = Integrate(p0, p1, p2, p3, 0, t) - s;
    if (std::abs(excess) < epsilon) break;
    // The length grows with t at the rate speed(t), hence the quotient. At constant speed 10 with
    // s = 4, t = 0.5 gives an excess of 1 and next = 0.4. A speed of 0 makes next infinite or NaN,
    // and the tests below then go halfway instead.
    const float next = t - excess / speed(t);
    if (excess > 0) {
      upper = t;
      t = next > lower ? next : (lower + t) / 2;
    } else {
      lower = t;
      t = next < upper ? next : (upper + t) / 2;
    }
  }
  // After jmax tries this is the last guess, whether or not it met epsilon. An s longer than the
  // curve moves t towards 1.
  return t;
}

DESCRIBE_NAMESPACE(TolvekAmbrel::Splines::Bezier) {
  FUNCTIONS(GetPoint, GetFirstDerivative, GetSecondDerivative, Integrate, IntegrateTrapezoid,
            IntegrateSimpson, IntegrateSimpson38);
  METHOD("GetArcLengthParameter",
         [](Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float s, float t0, float epsilon, int jmax) {
           // An epsilon of 0 may never be met, and then only the number of tries ends the loop.
           constexpr int kMostTries = 1000;  // more than can improve a float
           return GetArcLengthParameter(p0, p1, p2, p3, s, t0, epsilon, std::min(jmax, kMostTries));
         });
}

}  // namespace TolvekAmbrel::Splines::Bezier
