// A path of cubic Bezier segments, joined end to end: knot, handle, handle, knot... in its object's space.
// The parameter t runs from 0 to 1 and gives every segment an equal share, however long it is. Lengths are
// local and measured when first asked for; points and velocities are in the world. An index that names no
// point, and evaluating without a whole segment, throw.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "application/ovo_switch.h"
#include "base/color.h"
#include "platform/scene/routine.h"

namespace TolvekAmbrel::Splines {

// The handles of a knot are: independent; on one line through it; mirror images.
enum class BezierControlPointMode : int { Corner, Aligned, Smooth };
enum class SplineWalkerMode : int { Once, Loop, PingPong };

class Spline : public App::OvoSwitch {
 public:
  using Vec3 = platform::Vec3;
  using Points = std::vector<Vec3>;
  using WalkUpdateFunction = platform::Delegate<void(Vec3 position, float progress)>;
  using WalkCompleteFunction = platform::Delegate<void()>;

  // For tools that draw it.
  bool showGizmo = true, showVelocities = false, showAccelerations = false, showNumbers = false;
  platform::Color color{1, 1, 1, 1};

  static platform::Ref<Spline> Create();  // on a new object, without points
  static platform::Ref<Spline> Create(Points RawPoints);
  platform::Ref<Spline> init(Points RawPoints);  // knots that had no mode yet are Smooth
  void Reset();  // one short, straight segment

  platform::Text id() const { return _id; }  // absent until it wakes
  int curveCount() const { return (PointCount() - 1) / 3; }
  bool loop() const { return _loop; }
  void SetLoop(bool closed);  // closing moves the last knot onto the first

  // ---- editing ----

  Vec3 GetControlPoint(int pointIndex) const { return _points.at(std::size_t(pointIndex)); }
  Vec3 GetPointAtIndex(int pointIndex) const { return object->World() * GetControlPoint(pointIndex); }
  void SetControlPoint(int index, Vec3 point);  // a knot takes its handles along, and its mode is kept
  void SetControlPointRaw(int index, Vec3 point);  // moves no other point
  BezierControlPointMode GetControlPointMode(int pointIndex) const;
  void SetControlPointMode(int index, BezierControlPointMode mode);
  // Splits the segment that begins at this knot in the middle of its length. For the last knot, a handle or
  // -1 it appends a straight one.
  void AddPoint(int selectedIndex);
  void DeletePoint(int pointIndex);  // a knot with its handles; the only segment stays

  std::string toStringList() const;  // "x0,y0,z0,x1,..."
  void ImportData_StringList(std::string_view StringList);  // ignored unless the numbers come in threes
  std::string toJsonString() const;

  template <class T>
  static std::vector<T> _RemoveRange(std::vector<T> source, int start, int end) {  // both included
    if (end < start) return source;
    if (start < 0 || std::size_t(end) >= source.size()) throw std::out_of_range("spline: no such point");
    source.erase(source.begin() + start, source.begin() + end + 1);
    return source;
  }
  template <class T>
  static std::vector<T> _RemoveAt(std::vector<T> source, int index) {
    return _RemoveRange(std::move(source), index, index);
  }

  // ---- evaluating: the whole spline, or the segments from knot `startIndex` to knot `endIndex` ----
  // Derivatives are by the parameter of one segment, not by t.

  Vec3 GetPoint(float t) const { return GetPoint(0, curveCount(), t); }
  Vec3 GetVelocity(float t) const { return GetVelocity(0, curveCount(), t); }
  Vec3 GetAcceleration(float t) const { return GetAcceleration(0, curveCount(), t); }
  Vec3 GetDirection(float t) const { return GetDirection(0, curveCount(), t); }
  Vec3 GetPoint(int startIndex, int endIndex, float t) const;
  Vec3 GetVelocity(int startIndex, int endIndex, float t) const;
  Vec3 GetAcceleration(int startIndex, int endIndex, float t) const;
  Vec3 GetDirection(int startIndex, int endIndex, float t) const;  // zero where it has no speed

  // ---- distances: spline_distances.cpp ----

  float length();
  float _CurveLength(int curveIndex);
  float GetArcLengthBetweenKnots(int startKnot, int endKnot);  // in either order
  float GetArcLength(float t0, float t1);  // in either order
  float GetArcLengthParameter(float s, float epsilon);  // the t at distance s
  float GetArcLengthParameterApproximate(float s);  // from a table: faster, less exact
  float samplesDistance() const { return _samplesDistance; }  // between the table's entries
  void SetSamplesDistance(float distance);
  Points GetSubdivision(float s0, float s1);  // one segment in the world, close to that stretch

  void SetDirty(bool lenghts, bool orientations);
  void _UpdateCache();

  // ---- walking: spline_distances.cpp ----
  // Handles must lie beside their knots: on one, the path has no speed, and the next step leads to its end.

  // The t after going at `velocity`, in units of the world a second; `direction` is 1 or -1. Stops at the
  // ends.
  float GetProgressAtSpeed(float currProgress, float velocity, float deltaTime, int direction) const;
  float GetProgressAtSpeedByTime(float currProgress, float velocity, int direction) const;
  float GetProgressAtSpeedByFixTime(float currProgress, float velocity, int direction) const;

  // Routines for any component to start. From the next frame on they move `transform`, if any, from knot to
  // knot, turning round or starting again at most once a frame. Only a walk in mode Once completes; all end
  // with the spline.
  platform::Routine WalkAtSpeed(int startIndex, int endIndex, float velocity,
                                platform::Ref<platform::SceneObject> transform, SplineWalkerMode mode,
                                bool lookForward, WalkCompleteFunction completeFunction = {},
                                WalkUpdateFunction updateFunction = {});
  platform::Routine WalkDuration(int startIndex, int endIndex, float duration,
                                 platform::Ref<platform::SceneObject> transform, SplineWalkerMode mode,
                                 bool lookForward, WalkCompleteFunction completeFunction = {},
                                 WalkUpdateFunction updateFunction = {});

  void OnAwake() override;
  void Initialization() override { _UpdateCache(); }
  void OnAnimated() override { SetDirty(true, true); }

 private:
  friend void Describe(platform::Describer<Spline>);
  static constexpr float kTolerance = .0001f;  // of lengths
  struct Segment {
    Vec3 p0, p1, p2, p3;
  };
  struct Spot {
    int curve;
    float u;  // 0 to 1 along that segment
  };
  static Spot Locate(int startIndex, int endIndex, float t);
  Segment SegmentAt(int curve) const;
  Vec3 Evaluate(Vec3 (*of)(Vec3, Vec3, Vec3, Vec3, float), Spot spot) const;
  float Integrate(int curve, float u0, float u1) const;

  int PointCount() const { return int(_points.size()); }
  Vec3& PointAt(int index) { return _points.at(std::size_t(index)); }
  void BeginEdit();
  void _EnforceMode(int index);
  void Append();
  void Split(int curve);

  void _UpdateLengths();
  void _InitSamples();
  void _UpdateOrientations();
  std::size_t SampleCount();

  platform::Text _id;
  Points _points;
  std::vector<BezierControlPointMode> _modes;  // by knot; those that are missing count as Smooth
  std::vector<float> _curveLengths, _arcLengths;  // of each segment; up to each knot
  Points _orientationVectors;
  std::vector<float> _tSample, _tsSlope;  // t at even distances, and its slope up to each
  bool _loop = false;
  float _samplesDistance = 1;
};

// Marks an object whose children carry splines.
class SplineCollector : public App::OvoSwitch {};

}  // namespace TolvekAmbrel::Splines
