// How long a spline is, where a distance lies on it, and going along it at a speed.
#include <algorithm>
#include <cmath>

#include "base/rotation.h"
#include "platform/scene/time.h"
#include "presentation/splines/bezier.h"
#include "presentation/splines/spline.h"

namespace TolvekAmbrel::Splines {

using namespace platform;

// ---- what is measured once ----

void Spline::SetDirty(bool lenghts, bool orientations) {
  if (lenghts) {
    _curveLengths.clear();
    _tSample.clear();
  }
  if (orientations) _orientationVectors.clear();
}

void Spline::SetSamplesDistance(float distance) {
  _samplesDistance = distance;
  SetDirty(true, true);
}

void Spline::_UpdateCache() {
  if (curveCount() == 0) return;  // its points may come later
  _InitSamples();
  _UpdateOrientations();
}

float Spline::Integrate(int curve, float u0, float u1) const {
  const auto [p0, p1, p2, p3] = SegmentAt(curve);
  return Bezier::Integrate(p0, p1, p2, p3, u0, u1);
}

void Spline::_UpdateLengths() {
  if (!_curveLengths.empty()) return;
  _arcLengths = {0};
  for (int curve = 0; curve < curveCount(); ++curve) {
    _curveLengths.push_back(Integrate(curve, 0, 1));
    _arcLengths.push_back(_arcLengths.back() + _curveLengths.back());
  }
}

std::size_t Spline::SampleCount() {
  return std::size_t(InRange(length() / _samplesDistance, {0, 100000}, "length / samplesDistance"));
}

void Spline::_InitSamples() {
  if (!_tSample.empty()) return;
  _tSample.resize(SampleCount() + 2);
  _tsSlope.assign(_tSample.size(), 0);
  for (std::size_t i = 1; i < _tSample.size(); ++i) {
    _tSample[i] = GetArcLengthParameter(float(i) * _samplesDistance, kTolerance);
    _tsSlope[i] = (_tSample[i] - _tSample[i - 1]) / _samplesDistance;
  }
}

void Spline::_UpdateOrientations() {
  if (!_orientationVectors.empty()) return;
  const Vec3 ahead = GetDirection(0);
  const Vec3 side = ahead.y < .9f ? Cross(kWorldUp, ahead) : ahead.x < .9f ? kWorldRight : kWorldForward;
  _orientationVectors.resize(SampleCount() + 1);
  _orientationVectors[0] = Cross(ahead, side);
}

// ---- between distance and t ----

float Spline::length() {
  _UpdateLengths();
  return _arcLengths.back();
}

float Spline::_CurveLength(int curveIndex) {
  _UpdateLengths();
  return _curveLengths.at(std::size_t(curveIndex));
}

float Spline::GetArcLengthBetweenKnots(int startKnot, int endKnot) {
  float sum = 0;
  for (int curve = std::min(startKnot, endKnot); curve < std::max(startKnot, endKnot); ++curve)
    sum += _CurveLength(curve);
  return sum;
}

float Spline::GetArcLength(float t0, float t1) {
  if (t0 == t1) return 0;
  const Spot from = Locate(0, curveCount(), std::min(t0, t1)), to = Locate(0, curveCount(), std::max(t0, t1));
  if (from.curve == to.curve) return Integrate(from.curve, from.u, to.u);
  return Integrate(from.curve, from.u, 1) + GetArcLengthBetweenKnots(from.curve + 1, to.curve) +
         Integrate(to.curve, 0, to.u);
}

float Spline::GetArcLengthParameter(float s, float epsilon) {
  if (!(s > 0)) return 0;
  if (!(s < length())) return 1;
  const auto end = std::upper_bound(_arcLengths.begin() + 1, _arcLengths.end() - 1, s);
  const int curve = int(end - _arcLengths.begin()) - 1;
  const auto [p0, p1, p2, p3] = SegmentAt(curve);
  const float rest = s - end[-1];
  const float u =
      Bezier::GetArcLengthParameter(p0, p1, p2, p3, rest, rest / _CurveLength(curve), epsilon, 10);
  return (u + float(curve)) / float(curveCount());
}

float Spline::GetArcLengthParameterApproximate(float s) {
  _InitSamples();
  if (!(s > 0)) return 0;
  if (!(s < length())) return 1;
  // The rest is counted from this very sample: std::fmod could round to the one before.
  const auto sample = std::size_t(s / _samplesDistance);
  return _tSample.at(sample) + (s - float(sample) * _samplesDistance) * _tsSlope.at(sample + 1);
}

Spline::Points Spline::GetSubdivision(float s0, float s1) {
  const float t0 = GetArcLengthParameter(s0, kTolerance), t1 = GetArcLengthParameter(s1, kTolerance);
  const int first = Locate(0, curveCount(), t0).curve, last = Locate(0, curveCount(), t1).curve;
  const auto reach = [&](int curve) {  // length of a handle, as a fraction of the velocity
    return (first == last ? (t1 - t0) * float(curveCount()) : (s1 - s0) / _CurveLength(curve)) / 3;
  };
  const Vec3 from = GetPoint(t0), to = GetPoint(t1);
  return {from, from + GetVelocity(t0) * reach(first), to - GetVelocity(t1) * reach(last), to};
}

// ---- walking ----

float Spline::GetProgressAtSpeed(float currProgress, float velocity, float deltaTime, int direction) const {
  const float span = 1 / float(curveCount()), way = span * velocity * deltaTime * float(direction);
  const float from = std::clamp(currProgress, 0.f, 1.f);
  float to = std::clamp(from + way / Length(GetVelocity(from)), 0.f, 1.f);

  // The speed jumps at a knot: what is left of the step beyond it goes at the speed found there.
  const bool forwards = direction == 1;
  const float earlier = forwards ? from : to, later = forwards ? to : from;
  if (to > 0 && to < 1 && earlier < later && std::fmod(earlier, span) > std::fmod(later, span)) {
    const int knot = std::min(int(later / span), forwards ? curveCount() - 1 : curveCount());
    const float atKnot = float(knot) * span, left = 1 - (atKnot - from) / (to - from);
    const Vec3 beyond = forwards ? GetVelocity(knot, knot + 1, 0) : GetVelocity(knot - 1, knot, 1);
    to = std::clamp(atKnot + way * left / Length(beyond), 0.f, 1.f);
  }
  return std::isnan(to) ? currProgress : to;  // NaN where the spline has no speed: stays there
}

float Spline::GetProgressAtSpeedByTime(float currProgress, float velocity, int direction) const {
  return GetProgressAtSpeed(currProgress, velocity, Time::Delta(), direction);
}

float Spline::GetProgressAtSpeedByFixTime(float currProgress, float velocity, int direction) const {
  return GetProgressAtSpeed(currProgress, velocity, Time::kFixedDelta, direction);
}

Routine Spline::WalkDuration(int startIndex, int endIndex, float duration, Ref<SceneObject> transform,
                             SplineWalkerMode mode, bool lookForward, WalkCompleteFunction completeFunction,
                             WalkUpdateFunction updateFunction) {
  return WalkAtSpeed(startIndex, endIndex, GetArcLengthBetweenKnots(startIndex, endIndex) / duration,
                     transform, mode, lookForward, std::move(completeFunction), std::move(updateFunction));
}

Routine Spline::WalkAtSpeed(int startIndex, int endIndex, float velocity, Ref<SceneObject> transform,
                            SplineWalkerMode mode, bool lookForward, WalkCompleteFunction completeFunction,
                            WalkUpdateFunction updateFunction) {
  float origin = float(startIndex) / float(curveCount()), limit = float(endIndex) / float(curveCount());
  float progress = origin;
  int direction = endIndex > startIndex ? 1 : -1;
  const auto stepArrives = [&] {
    progress = GetProgressAtSpeedByTime(progress, velocity, direction);
    return direction == 1 ? progress >= limit : progress <= limit;
  };

  while (true) {
    co_await NextFrame();
    if (stepArrives()) {
      if (mode == SplineWalkerMode::Once) break;
      if (mode == SplineWalkerMode::Loop) {
        progress -= limit - origin;
      } else {
        direction = -direction;
        std::swap(origin, limit);
      }
      if (stepArrives()) progress = limit;  // the next reversal waits for the next frame
    }
    const Vec3 position = GetPoint(progress);
    if (transform) transform->SetPosition(position);
    if (transform && lookForward) {
      if (const Vec3 ahead = GetDirection(progress); ahead != Vec3{})
        transform->SetRotation(LookRotation(ahead));
    }
    if (updateFunction) updateFunction(position, progress);
  }
  if (completeFunction) completeFunction();
}

}  // namespace TolvekAmbrel::Splines
