// One cubic Bezier segment: its points, derivatives and lengths. Splines and camera paths both stand on it.
// `t` is clamped to 0..1 wherever the curve is evaluated.
#pragma once

#include "base/vector.h"

namespace TolvekAmbrel::Splines::Bezier {

using platform::Vec3;

Vec3 GetPoint(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t);
Vec3 GetFirstDerivative(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t);
Vec3 GetSecondDerivative(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t);

// The length from t0 to t1; negative when t1 comes first. Integrate is the most exact, and the one in use.
float Integrate(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t0, float t1);
float IntegrateTrapezoid(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t0, float t1);
float IntegrateSimpson(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t0, float t1);
float IntegrateSimpson38(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t0, float t1);

// The t that lies `s` along the curve, to within `epsilon` of length, searched from the guess t0. After
// `jmax` tries it gives the best it has.
float GetArcLengthParameter(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float s, float t0, float epsilon, int jmax);

}  // namespace TolvekAmbrel::Splines::Bezier
