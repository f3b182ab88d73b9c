/*
 * Converts between waypoint positions and distances on a path and finds the position nearest to a
 * point, knowing the curve only through EvaluatePosition. Distances rest on two tables built
 * together: ResamplePath adds up straight pieces between samples, and InvertDistances turns the
 * result round into positions at even distances. PathLength rebuilds them when they were cleared
 * or the sample count has changed, so the conversions call it before they read a table or a step
 * size.
 */
#include "presentation/rig/paths/path_base.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/methods.h"
#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;

namespace {

// Shorter paths count as a single point, which avoids dividing by a step near 0.
constexpr float kShortestPath = .0001f;

// Wraps or clamps `value` into 0..end; NaN becomes 0.
float Confined(float value, float end, bool wraps) {
  if (wraps) {
    // fmod keeps the sign, hence the added lap: with an end of 5, -1 becomes 4 and 12 becomes 2.
    // The end itself becomes 0. An end of 0 makes NaN, which the last line turns into 0.
    value = std::fmod(value, end);
    if (value < 0) value += end;
  }
  return value > 0 ? std::min(value, end) : 0;
}

// Reads between two entries: {0, 2, 6} at 1.5 gives 4. The last entry has no successor, so from
// there on `beyond` is the answer, as it is for NaN. `index` must not be negative.
float Interpolated(const std::vector<float>& table, float index, float beyond) {
  if (!(index < float(table.size()) - 1)) return beyond;
  const auto i = std::size_t(index);
  return table[i] + (table[i + 1] - table[i]) * (index - float(i));
}

}  // namespace

float KzvPathBase::NormalizePos(float pos) const { return Confined(pos, MaxPos(), Looped()); }

float KzvPathBase::NormalizePathDistance(float distance) {
  const float length = PathLength();
  return length < 1e-5f ? 0 : Confined(distance, length, Looped());
}

float KzvPathBase::NormalizeUnit(float pos, PositionUnits units) {
  return units == PositionUnits::Distance ? NormalizePathDistance(pos) : NormalizePos(pos);
}

float KzvPathBase::ToPathUnits(float pos, PositionUnits units) {
  return units == PositionUnits::Distance ? GetPathPositionFromDistance(pos) : pos;
}

float KzvPathBase::FromPathUnits(float pos, PositionUnits units) {
  return units == PositionUnits::Distance ? GetPathDistanceFromPosition(pos) : pos;
}

// Walks the path as straight pieces, then twice more in finer ones round the best so far. The pieces are
// counted, since the finest steps are too small to add to a position far along.
float KzvPathBase::FindClosestPoint(Vec3 p, int startSegment, int searchRadius, int stepsPerSegment) {
  // `best` starts as the given segment and is returned as it is when there are no pieces to walk.
  float start = MinPos(), end = MaxPos(), best = float(startSegment);
  if (searchRadius >= 0) {
    // At most half the path to either side. On a loop the range may pass the ends: segment 1 with
    // radius 2 gives -1 to 4, where an open path starts at 0.
    const float radius = std::floor(std::min(float(searchRadius), (end - start) / 2));
    start = Looped() ? best - radius : std::max(best - radius, start);
    end = Looped() ? best + radius + 1 : std::min(best + radius + 1, end);
  }

  const int fineness = std::clamp(stepsPerSegment, 1, 100);
  int pieces = int(std::max(end - start, 0.f)) * fineness;
  float step = 1 / float(fineness), nearest = std::numeric_limits<float>::max();
  // With a fineness of 5 the steps are .2, .04 and .008. At 1 the step wouldn't shrink, so further
  // passes would gain nothing.
  for (int passes = fineness == 1 ? 1 : 3; passes > 0; --passes) {
    Vec3 from = EvaluatePosition(start);
    for (int i = 0; i < pieces; ++i) {
      const Vec3 to = EvaluatePosition(start + float(i + 1) * step);
      const float part = Utility::AmbrelVectorExtensions::ClosestPointOnSegment(p, from, to);
      // `nearest` is kept from pass to pass, so a finer pass replaces the result only with a
      // closer point; of equal ones the first stays.
      if (const Vec3 away = p - Lerp(from, to, part); Dot(away, away) < nearest) {
        nearest = Dot(away, away);
        best = start + (float(i) + part) * step;
      }
      from = to;
    }
    // The next pass covers one old step to either side of the best point: two steps, each cut into
    // `fineness` pieces.
    start = best - step;
    step /= float(fineness);
    pieces = 2 * fineness;
  }
  return best;
}

// ---- distances ----

void KzvPathBase::InvalidateDistanceCache() {
  m_DistanceToPos.clear();
  m_PosToDistance.clear();
  m_CachedSampleSteps = 0;
  m_PathLength = 0;
}

bool KzvPathBase::DistanceCacheIsValid() const {
  // A path without extent needs no tables and is never resampled.
  return MaxPos() == MinPos() ||
         (m_CachedSampleSteps > 0 && m_CachedSampleSteps == DistanceCacheSampleStepsPerSegment());
}

float KzvPathBase::PathLength() {
  if (DistanceCacheSampleStepsPerSegment() < 1) return 0;
  if (!DistanceCacheIsValid()) ResamplePath(DistanceCacheSampleStepsPerSegment());
  return m_PathLength;
}

void KzvPathBase::ResamplePath(int stepsPerSegment) {
  // Has to come first: it also zeroes the sample count set next and the length that the loop adds
  // to.
  InvalidateDistanceCache();
  m_CachedSampleSteps = stepsPerSegment;
  m_cachedPosStepSize = 1 / float(std::max(1, stepsPerSegment));
  // Rounded, since a division that ends just below a whole number would otherwise lose the last
  // sample.
  const int steps = int(std::nearbyint((MaxPos() - MinPos()) / m_cachedPosStepSize));

  m_PosToDistance.push_back(0);
  Vec3 from = EvaluatePosition(0);
  for (int i = 1; i <= steps; ++i) {
    const Vec3 to = EvaluatePosition(MinPos() + float(i) * m_cachedPosStepSize);
    m_PosToDistance.push_back(m_PathLength += Length(to - from));
    from = to;
  }
  InvertDistances();
}

// For example, distances {0, 1, 4} at position steps of .5 give distance steps of 2. Distance 2
// lies a third of the way from 1 to 4, so its position is (1 + 1/3) * .5 = .667, and the table
// becomes {0, .667, 1}.
void KzvPathBase::InvertDistances() {
  const std::size_t last = m_PosToDistance.size() - 1;
  m_DistanceToPos.push_back(0);
  if (last == 0) return;
  m_cachedDistanceStepSize = m_PathLength / float(last);
  // `next` never goes back, because the distances only rise; one walk through the samples serves
  // all entries.
  for (std::size_t i = 1, next = 1; i <= last; ++i) {
    const float distance = float(i) * m_cachedDistanceStepSize;
    while (m_PosToDistance[next] < distance && next < last) ++next;
    // Samples at the same place make `step` 0; the earlier one is then taken instead of dividing.
    const float before = m_PosToDistance[next - 1], step = m_PosToDistance[next] - before;
    m_DistanceToPos.push_back((float(next - 1) + (step > 0 ? (distance - before) / step : 0)) *
                              m_cachedPosStepSize);
  }
}

float KzvPathBase::GetPathPositionFromDistance(float distance) {
  // The negated test also sends a NaN length to the start.
  if (!(PathLength() >= kShortestPath)) return MinPos();
  distance = NormalizePathDistance(distance);
  if (distance == m_PathLength) return MaxPos();  // exactly, however the division rounds
  return MinPos() + Interpolated(m_DistanceToPos, distance / m_cachedDistanceStepSize, MaxPos() - MinPos());
}

float KzvPathBase::GetPathDistanceFromPosition(float pos) {
  if (!(PathLength() >= kShortestPath)) return 0;
  // The end of an open path gives the whole length; that of a loop is wrapped to 0 first and gives
  // 0.
  return Interpolated(m_PosToDistance, NormalizePos(pos) / m_cachedPosStepSize, m_PathLength);
}

DESCRIBE_ENUM(KzvPathBase::PositionUnits, PathUnits, Distance)
DESCRIBE(KzvPathBase::Appearance) { FIELDS(pathColor, inactivePathColor, width); }
DESCRIBE(KzvPathBase, Component) {
  FIELDS(m_Resolution, m_Appearance);
  RANGE(m_Resolution, 0, 1000);
  PROPERTY(MinPos, MinPos);
  PROPERTY(MaxPos, MaxPos);
  PROPERTY(Looped, Looped);
  PROPERTY(PathLength, PathLength);
  METHODS(NormalizePos, EvaluatePosition, EvaluateTangent, EvaluateOrientation, FindClosestPoint, MinUnit,
          MaxUnit, NormalizeUnit, EvaluatePositionAtUnit, EvaluateTangentAtUnit, EvaluateOrientationAtUnit,
          NormalizePathDistance, GetPathPositionFromDistance, GetPathDistanceFromPosition,
          InvalidateDistanceCache);
}

}  // namespace TolvekAmbrel::Graphic
