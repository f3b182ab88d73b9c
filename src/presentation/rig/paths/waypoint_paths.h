// The two kinds of camera paths, both Bezier segments through waypoints in their object's space. A roll is in
// degrees about the direction of travel. A path without waypoints gives its object's place and forward.
#pragma once

#include <vector>

#include "presentation/rig/paths/path_base.h"

namespace TolvekAmbrel::Graphic {

class WaypointPath : public KzvPathBase {
 public:
  bool m_Looped = false;  // the last waypoint leads back to the first

  float MinPos() const override { return 0; }
  float MaxPos() const override { return Count() < 2 ? 0 : float(m_Looped ? Count() : Count() - 1); }
  bool Looped() const override { return m_Looped; }
  int DistanceCacheSampleStepsPerSegment() const override { return m_Resolution; }

  Vec3 EvaluatePosition(float pos) override;
  Vec3 EvaluateTangent(float pos) override;
  Quat EvaluateOrientation(float pos) override;
  // Finds the waypoints before and after `pos`; returns `pos` normalised.
  virtual float GetBoundingIndices(float pos, int& indexA, int& indexB) const = 0;

 protected:
  struct Span {
    std::size_t a, b;  // indexes of waypoints
    float t;  // 0 to 1 between them
  };
  virtual int Count() const = 0;
  virtual Vec3 PositionIn(Span span) = 0;  // in the object's space
  virtual Vec3 TangentIn(Span span) = 0;  // in the world
  virtual float RollIn(Span span) = 0;

 private:
  Span SpanAt(float pos) const;
};

// Each waypoint says in which direction, and how hard, the path goes through it.
class KzvPath : public WaypointPath {
 public:
  struct Waypoint {
    Vec3 position, tangent;
    float roll = 0;
  };
  std::vector<Waypoint> m_Waypoints;

  // Exactly on a waypoint, both indexes name that one.
  float GetBoundingIndices(float pos, int& indexA, int& indexB) const override;

 private:
  int Count() const override { return int(m_Waypoints.size()); }
  Vec3 PositionIn(Span span) override;
  Vec3 TangentIn(Span span) override;
  float RollIn(Span span) override;
};

// Finds its own smooth way through the waypoints, and through their rolls.
class KzvSmoothPath : public WaypointPath {
 public:
  struct Waypoint {
    Vec3 position;
    float roll = 0;

    platform::Vec4 AsVector4() const { return {position.x, position.y, position.z, roll}; }
    static Waypoint FromVector4(platform::Vec4 v) { return {{v.x, v.y, v.z}, v.w}; }
  };
  std::vector<Waypoint> m_Waypoints;

  float GetBoundingIndices(float pos, int& indexA, int& indexB) const override;
  void InvalidateDistanceCache() override;

 private:
  int Count() const override { return int(m_Waypoints.size()); }
  Vec3 PositionIn(Span span) override;
  Vec3 TangentIn(Span span) override;
  float RollIn(Span span) override;
  void UpdateControlPoints();

  std::vector<Waypoint> m_ControlPoints1, m_ControlPoints2;  // of the segment that leaves each waypoint
  bool m_IsLoopedCache = false;
};

}  // namespace TolvekAmbrel::Graphic
