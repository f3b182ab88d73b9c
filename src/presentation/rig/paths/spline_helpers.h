// The curves of camera paths: Bezier segments, and the handles that make a chain of them smooth.
#pragma once

#include <span>
#include <vector>

#include "base/vector.h"
#include "presentation/splines/bezier.h"

namespace TolvekAmbrel::Graphic::Utility::SplineHelpers {

using platform::Vec3;
using platform::Vec4;

inline Vec3 Bezier3(float t, Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3) {
  return Splines::Bezier::GetPoint(p0, p1, p2, p3, t);
}
inline Vec3 BezierTangent3(float t, Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3) {
  return Splines::Bezier::GetFirstDerivative(p0, p1, p2, p3, t);
}
inline float Bezier1(float t, float p0, float p1, float p2, float p3) {
  return Bezier3(t, {p0}, {p1}, {p2}, {p3}).x;
}

// Fill in, for each knot, the two handles of the segment that leaves it, so that neither speed nor bend jumps
// at a knot.
void ComputeSmoothControlPoints(std::span<const Vec4> knot, std::vector<Vec4>& ctrl1,
                                std::vector<Vec4>& ctrl2);
void ComputeSmoothControlPointsLooped(std::span<const Vec4> knot, std::vector<Vec4>& ctrl1,
                                      std::vector<Vec4>& ctrl2);

}  // namespace TolvekAmbrel::Graphic::Utility::SplineHelpers
