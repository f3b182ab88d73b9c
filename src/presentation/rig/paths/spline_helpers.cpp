#include "presentation/rig/paths/spline_helpers.h"

#include <algorithm>

namespace TolvekAmbrel::Graphic::Utility::SplineHelpers {
namespace {

// Solves one coordinate of three or more knots: a tridiagonal system for the first handles, from which the
// second follow.
void Solve(float Vec4::* axis, std::span<const Vec4> knot, std::span<Vec4> ctrl1, std::span<Vec4> ctrl2) {
  const std::size_t last = knot.size() - 2;  // the last segment's index
  const auto k = [&](std::size_t i) { return knot[i].*axis; };
  std::vector<float> diagonal{2}, right{k(0) + 2 * k(1)};
  for (std::size_t i = 1; i <= last; ++i) {
    const float factor = (i < last ? 1 : 2) / diagonal.back();
    diagonal.push_back((i < last ? 4 : 7) - factor);
    right.push_back((i < last ? 4 * k(i) + 2 * k(i + 1) : 8 * k(i) + k(i + 1)) - factor * right.back());
  }

  ctrl1[last].*axis = right[last] / diagonal[last];
  ctrl2[last].*axis = (k(last + 1) + ctrl1[last].*axis) / 2;
  for (std::size_t i = last; i-- > 0;) {
    ctrl1[i].*axis = (right[i] - ctrl1[i + 1].*axis) / diagonal[i];
    ctrl2[i].*axis = 2 * k(i + 1) - ctrl1[i + 1].*axis;
  }
}

}  // namespace

void ComputeSmoothControlPoints(std::span<const Vec4> knot, std::vector<Vec4>& ctrl1,
                                std::vector<Vec4>& ctrl2) {
  ctrl1.assign(knot.begin(), knot.end());
  ctrl2 = ctrl1;
  for (float Vec4::* axis : {&Vec4::x, &Vec4::y, &Vec4::z, &Vec4::w}) {
    if (knot.size() > 2) {
      Solve(axis, knot, ctrl1, ctrl2);
    } else if (knot.size() == 2) {
      const float way = knot[1].*axis - knot[0].*axis;
      ctrl1[0].*axis += way * .33333f;
      ctrl2[0].*axis += way * .66666f;
    }
  }
}

// Solves an open chain that overlaps itself at both ends: a few knots in, the ends are no longer felt.
void ComputeSmoothControlPointsLooped(std::span<const Vec4> knot, std::vector<Vec4>& ctrl1,
                                      std::vector<Vec4>& ctrl2) {
  const std::ptrdiff_t margin = std::clamp<std::ptrdiff_t>(std::ssize(knot) - 1, 0, 4);
  std::vector<Vec4> chain(knot.end() - margin, knot.end());
  chain.insert(chain.end(), knot.begin(), knot.end());
  chain.insert(chain.end(), knot.begin(), knot.begin() + margin);
  ComputeSmoothControlPoints(chain, ctrl1, ctrl2);
  for (std::vector<Vec4>* handles : {&ctrl1, &ctrl2}) {
    handles->erase(handles->begin(), handles->begin() + margin);
    handles->resize(knot.size());
  }
}

}  // namespace TolvekAmbrel::Graphic::Utility::SplineHelpers
