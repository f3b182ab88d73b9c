// A track for cameras and carts. A position on it counts waypoints, 1.5 lying between the second and the
// third, or else distance in the world. Distances come from tables that are sampled when first needed: C++
// code that changes a path calls InvalidateDistanceCache. Positions beyond the ends wrap on a looped path and
// stop on an open one.
#pragma once

#include <vector>

#include "base/color.h"
#include "platform/scene/scene.h"

namespace TolvekAmbrel::Graphic {

class KzvPathBase : public platform::Component {
 public:
  using Vec3 = platform::Vec3;
  using Quat = platform::Quat;
  enum class PositionUnits : int { PathUnits, Distance };
  struct Appearance {  // for tools that draw it
    platform::Color pathColor{0, 1, 0, 1}, inactivePathColor{.5f, .5f, .5f, 1};
    float width = .2f;
  };

  int m_Resolution = 20;  // samples from one waypoint to the next
  Appearance m_Appearance;

  // ---- by waypoints; results are in the world ----

  virtual float MinPos() const = 0;
  virtual float MaxPos() const = 0;
  virtual bool Looped() const = 0;
  virtual float NormalizePos(float pos) const;
  virtual Vec3 EvaluatePosition(float pos) = 0;
  virtual Vec3 EvaluateTangent(float pos) = 0;
  virtual Quat EvaluateOrientation(float pos) = 0;
  // Looks `searchRadius` segments to either side of `startSegment`, or everywhere when that radius is
  // negative. The result isn't normalised.
  virtual float FindClosestPoint(Vec3 p, int startSegment, int searchRadius, int stepsPerSegment);

  // ---- in either unit ----

  float MinUnit(PositionUnits units) const { return units == PositionUnits::Distance ? 0 : MinPos(); }
  float MaxUnit(PositionUnits units) { return units == PositionUnits::Distance ? PathLength() : MaxPos(); }
  virtual float NormalizeUnit(float pos, PositionUnits units);
  float ToPathUnits(float pos, PositionUnits units);
  float FromPathUnits(float pos, PositionUnits units);
  Vec3 EvaluatePositionAtUnit(float pos, PositionUnits units) {
    return EvaluatePosition(ToPathUnits(pos, units));
  }
  Vec3 EvaluateTangentAtUnit(float pos, PositionUnits units) {
    return EvaluateTangent(ToPathUnits(pos, units));
  }
  Quat EvaluateOrientationAtUnit(float pos, PositionUnits units) {
    return EvaluateOrientation(ToPathUnits(pos, units));
  }

  // ---- distances ----

  float PathLength();
  float NormalizePathDistance(float distance);
  float GetPathPositionFromDistance(float distance);
  float GetPathDistanceFromPosition(float pos);

  virtual int DistanceCacheSampleStepsPerSegment() const = 0;
  virtual void InvalidateDistanceCache();
  bool DistanceCacheIsValid() const;
  void ResamplePath(int stepsPerSegment);

  void OnCreate() override { InvalidateDistanceCache(); }
  void OnAnimated() override { InvalidateDistanceCache(); }

 private:
  void InvertDistances();

  std::vector<float> m_DistanceToPos, m_PosToDistance;  // sampled at even steps of distance, and of position
  int m_CachedSampleSteps = 0;
  float m_PathLength = 0, m_cachedPosStepSize = 0, m_cachedDistanceStepSize = 0;
};

}  // namespace TolvekAmbrel::Graphic
