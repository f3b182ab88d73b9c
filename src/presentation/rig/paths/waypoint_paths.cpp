/*
 * Turns a position along a path into a place, a tangent and an orientation. The shared class
 * resolves the position to two waypoints and a fraction, and its subclasses interpolate within
 * that span. One subclass reads its Bezier handles straight from its waypoints' tangents. The
 * other solves them for the whole chain when a query needs them, and keeps them until the loop
 * flag, the number of waypoints or an invalidation makes them stale.
 */
#include "presentation/rig/paths/waypoint_paths.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"
#include "presentation/rig/paths/spline_helpers.h"
#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;
using namespace Utility::SplineHelpers;

WaypointPath::Span WaypointPath::SpanAt(float pos) const {
  int a = 0, b = 0;
  pos = GetBoundingIndices(pos, a, b);
  // In a loop of three waypoints, 2.25 gives waypoints 2 and 0 and a fraction of .25. Where both
  // indexes are the same the fraction means nothing, so the subclasses test for that first.
  return {std::size_t(a), std::size_t(b), pos - float(a)};
}

Vec3 WaypointPath::EvaluatePosition(float pos) {
  // An empty path has to stop here, since a span would index waypoints that don't exist.
  return Count() == 0 ? object->Position() : object->World() * PositionIn(SpanAt(pos));
}

Vec3 WaypointPath::EvaluateTangent(float pos) {
  return Count() == 0 ? object->Rotation() * kWorldForward : TangentIn(SpanAt(pos));
}

Quat WaypointPath::EvaluateOrientation(float pos) {
  const Quat own = object->Rotation();
  if (Count() == 0) return own;
  const Span span = SpanAt(pos);
  const Vec3 forward = TangentIn(span);
  if (Utility::AmbrelVectorExtensions::AlmostZero(forward)) return own;
  // The roll is multiplied on the right, so it turns about the direction of travel and not about
  // the world's forward.
  return LookRotation(forward, own * kWorldUp) * AngleAxis(RollIn(span), kWorldForward);
}

// ---- with tangents ----

float KzvPath::GetBoundingIndices(float pos, int& indexA, int& indexB) const {
  pos = NormalizePos(pos);
  const auto wrapped = [&](float index) { return int(index) < Count() ? int(index) : 0; };
  indexA = wrapped(std::floor(pos));
  indexB = wrapped(std::ceil(pos));
  return pos;
}

Vec3 KzvPath::PositionIn(Span span) {
  const Waypoint &a = m_Waypoints[span.a], &b = m_Waypoints[span.b];
  if (span.a == span.b) return a.position;
  return Bezier3(span.t, a.position, a.position + a.tangent, b.position - b.tangent, b.position);
}

Vec3 KzvPath::TangentIn(Span span) {
  const Waypoint &a = m_Waypoints[span.a], &b = m_Waypoints[span.b];
  if (span.a == span.b) return object->World().Direction(a.tangent);
  return object->World().Direction(
      BezierTangent3(span.t, a.position, a.position + a.tangent, b.position - b.tangent, b.position));
}

float KzvPath::RollIn(Span span) {
  float from = m_Waypoints[span.a].roll, to = m_Waypoints[span.b].roll;
  if (span.a == span.b) return from;
  if (span.b == 0) {  // from last to first: whole turns aren't undone
    // A last roll of 725 and a first of 5 both become 5, so the closing segment holds still
    // instead of spinning back twice.
    from = std::fmod(from, 360.f);
    to = std::fmod(to, 360.f);
  }
  return from + (to - from) * span.t;
}

// ---- smooth ----

float KzvSmoothPath::GetBoundingIndices(float pos, int& indexA, int& indexB) const {
  pos = NormalizePos(pos);
  indexA = indexB = 0;
  if (Count() < 2) return pos;
  if (pos >= float(Count())) pos -= MaxPos();
  // On an open path of four waypoints, 3 gives the segment from 2 to 3 with a fraction of 1,
  // because no handles are solved for a segment leaving the last waypoint.
  indexA = m_Looped ? int(pos) : std::min(int(pos), Count() - 2);  // an open path ends with its last segment
  indexB = (indexA + 1) % Count();
  return pos;
}

// Must be called after a waypoint is edited in place: the count stays the same then, so
// UpdateControlPoints would go on using the old handles.
void KzvSmoothPath::InvalidateDistanceCache() {
  WaypointPath::InvalidateDistanceCache();
  m_ControlPoints1.clear();
  m_ControlPoints2.clear();
}

void KzvSmoothPath::UpdateControlPoints() {
  if (m_Looped == m_IsLoopedCache && m_ControlPoints1.size() == m_Waypoints.size()) return;
  std::vector<Vec4> knots, first, second;
  // The roll travels as a fourth coordinate, so it is smoothed by the same equations as the place.
  for (const Waypoint& waypoint : m_Waypoints) knots.push_back(waypoint.AsVector4());
  (m_Looped ? ComputeSmoothControlPointsLooped : ComputeSmoothControlPoints)(knots, first, second);
  m_ControlPoints1.resize(knots.size());
  m_ControlPoints2.resize(knots.size());
  std::ranges::transform(first, m_ControlPoints1.begin(), Waypoint::FromVector4);
  std::ranges::transform(second, m_ControlPoints2.begin(), Waypoint::FromVector4);
  m_IsLoopedCache = m_Looped;
}

Vec3 KzvSmoothPath::PositionIn(Span span) {
  const auto [a, b, t] = span;
  if (a == b) return m_Waypoints[a].position;
  UpdateControlPoints();
  return Bezier3(t, m_Waypoints[a].position, m_ControlPoints1[a].position, m_ControlPoints2[a].position,
                 m_Waypoints[b].position);
}

Vec3 KzvSmoothPath::TangentIn(Span span) {
  const auto [a, b, t] = span;
  if (a == b) return object->Rotation() * kWorldForward;
  UpdateControlPoints();
  return object->World().Direction(BezierTangent3(t, m_Waypoints[a].position, m_ControlPoints1[a].position,
                                                  m_ControlPoints2[a].position, m_Waypoints[b].position));
}

float KzvSmoothPath::RollIn(Span span) {
  const auto [a, b, t] = span;
  if (a == b) return m_Waypoints[a].roll;
  UpdateControlPoints();
  return Bezier1(t, m_Waypoints[a].roll, m_ControlPoints1[a].roll, m_ControlPoints2[a].roll,
                 m_Waypoints[b].roll);
}

DESCRIBE(WaypointPath, KzvPathBase) { FIELDS(m_Looped); }
DESCRIBE(KzvPath::Waypoint) {
  FIELDS(position, tangent, roll);
  CONSTRUCTORS((), (Vec3, Vec3, float));
}
DESCRIBE(KzvPath, WaypointPath) { FIELDS(m_Waypoints); }
DESCRIBE(KzvSmoothPath::Waypoint) {
  FIELDS(position, roll);
  CONSTRUCTORS((), (Vec3, float));
}
DESCRIBE(KzvSmoothPath, WaypointPath) { FIELDS(m_Waypoints); }

}  // namespace TolvekAmbrel::Graphic
