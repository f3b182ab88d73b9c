#include "presentation/splines/spline.h"

#include <algorithm>

#include "base/methods.h"
#include "base/numbers.h"
#include "base/rotation.h"
#include "core/text.h"
#include "presentation/splines/bezier.h"

namespace TolvekAmbrel::Splines {

using namespace platform;
using enum BezierControlPointMode;

namespace {

// The knot of a handle is the one beside it.
std::size_t KnotOf(int pointIndex) { return (std::size_t(pointIndex) + 1) / 3; }

float ReadNumber(std::string_view text) {
  if (const auto number = TolvekCore::ParseNumber<float>(text)) return *number;
  throw std::invalid_argument("spline: not a number: " + std::string(text));
}

}  // namespace

Ref<Spline> Spline::Create() { return SceneObject::Create("Spline")->Add<Spline>(); }
Ref<Spline> Spline::Create(Points RawPoints) { return Create()->init(std::move(RawPoints)); }

Ref<Spline> Spline::init(Points RawPoints) {
  _points = std::move(RawPoints);
  SetDirty(true, true);
  return this;
}

void Spline::Reset() {
  init({{1, 2, 2}, {2, 2, 2}, {3, 2, 2}, {4, 2, 2}});
  _modes = {Smooth, Smooth};
}

void Spline::OnAwake() {
  if (_id.empty()) _id = std::to_string(Id());
}

// ---- editing ----

// Gives every knot a mode, as points may have come without, and drops what was measured.
void Spline::BeginEdit() {
  _modes.resize(_points.size() / 3 + 1, Smooth);
  SetDirty(true, true);
}

void Spline::SetLoop(bool closed) {
  _loop = closed;
  if (!closed || curveCount() == 0) return;
  BeginEdit();
  _modes.back() = _modes.front();
  SetControlPoint(0, _points[0]);
}

void Spline::SetControlPoint(int index, Vec3 point) {
  const Vec3 delta = point - PointAt(index);
  BeginEdit();
  const int last = PointCount() - 1;
  const auto drag = [&](int handle) { PointAt(handle) = PointAt(handle) + delta; };
  if (_loop && (index == 0 || index == last)) {
    drag(1);
    drag(last - 1);
    _points.front() = _points.back() = point;
  } else if (index % 3 == 0) {
    if (index > 0) drag(index - 1);
    if (index < last) drag(index + 1);
  }
  PointAt(index) = point;
  _EnforceMode(index);
}

void Spline::SetControlPointRaw(int index, Vec3 point) {
  PointAt(index) = point;
  SetDirty(true, true);
}

BezierControlPointMode Spline::GetControlPointMode(int pointIndex) const {
  return KnotOf(pointIndex) < _modes.size() ? _modes[KnotOf(pointIndex)] : Smooth;
}

void Spline::SetControlPointMode(int index, BezierControlPointMode mode) {
  InRange(index, {0, PointCount() - 1.}, "index");
  BeginEdit();
  const std::size_t knot = KnotOf(index);
  _modes[knot] = mode;
  if (_loop && (knot == 0 || knot == _modes.size() - 1)) _modes.front() = _modes.back() = mode;
  _EnforceMode(index);
}

// Moves the handle opposite to `index` as the knot's mode demands.
void Spline::_EnforceMode(int index) {
  const std::size_t knot = KnotOf(index);
  const BezierControlPointMode mode = _modes[knot];
  if (mode == Corner || (!_loop && (knot == 0 || knot == _modes.size() - 1))) return;

  const int middle = int(knot) * 3, side = index <= middle ? -1 : 1;
  const auto handle = [&](int at) -> Vec3& {
    return PointAt(at < 0 ? PointCount() - 2 : at >= PointCount() ? 1 : at);
  };
  const Vec3 centre = PointAt(middle);
  Vec3& enforced = handle(middle - side);
  const Vec3 tangent = centre - handle(middle + side);
  enforced = centre + (mode == Aligned ? Normalized(tangent) * Length(enforced - centre) : tangent);
}

void Spline::AddPoint(int selectedIndex) {
  if (selectedIndex % 3 != 0 || selectedIndex == PointCount() - 1) return Append();
  Split(selectedIndex / 3);
}

void Spline::Append() {
  const Vec3 step = Normalized(Evaluate(Bezier::GetFirstDerivative, {curveCount() - 1, 1})),
             end = _points.back();
  BeginEdit();
  _points.insert(_points.end(), {end + step, end + step * 2, end + step * 3});
  _modes.back() = Aligned;
  _modes.push_back(Corner);
  _EnforceMode(PointCount() - 4);
  if (!_loop) return;
  _points.back() = _points.front();
  _modes.back() = _modes.front();
  _EnforceMode(0);
}

void Spline::Split(int curve) {
  const auto [p0, p1, p2, p3] = SegmentAt(curve);
  const float middle = GetArcLengthBetweenKnots(0, curve) + _CurveLength(curve) / 2;
  const float u = GetArcLengthParameter(middle, kTolerance) * float(curveCount()) - float(curve);
  const Vec3 knot = Bezier::GetPoint(p0, p1, p2, p3, u),
             slope = Bezier::GetFirstDerivative(p0, p1, p2, p3, u);

  BeginEdit();
  const int first = curve * 3;
  PointAt(first + 1) = p0 + (p1 - p0) * u;
  PointAt(first + 2) = p3 + (p2 - p3) * (1 - u);
  _points.insert(_points.begin() + first + 2, {knot - slope * (u / 3), knot, knot + slope * ((1 - u) / 3)});
  const auto made = _modes.insert(_modes.begin() + curve + 1, Aligned);
  made[-1] = made[1] = Corner;
}

void Spline::DeletePoint(int pointIndex) {
  if (curveCount() < 2) return;
  InRange(pointIndex, {0, PointCount() - 1.}, "pointIndex");
  BeginEdit();
  const int first = std::clamp(pointIndex - 1, 0, PointCount() - 3);
  _points = _RemoveRange(std::move(_points), first, first + 2);
  _modes = _RemoveAt(std::move(_modes), int(KnotOf(pointIndex)));
}

// ---- texts ----

std::string Spline::toStringList() const {
  std::string text;
  for (const Vec3& point : _points)
    for (const float number : {point.x, point.y, point.z})
      PutNumber(text.empty() ? text : text += ',', number);
  return text;
}

void Spline::ImportData_StringList(std::string_view StringList) {
  const auto parts = TolvekCore::Split(StringList, ",");
  if (parts.size() % 3 != 0) return;
  Points points;
  for (std::size_t i = 0; i < parts.size(); i += 3)
    points.push_back({ReadNumber(parts[i]), ReadNumber(parts[i + 1]), ReadNumber(parts[i + 2])});
  init(std::move(points));
}

std::string Spline::toJsonString() const {
  std::string text = R"({"points":[)";
  for (const Vec3& point : _points) {
    if (&point != _points.data()) text += ',';
    PutNumber(text += R"({"x":")", point.x);
    PutNumber(text += R"(","y":")", point.y);
    PutNumber(text += R"(","z":")", point.z) += R"("})";
  }
  return text + "]}";
}

// ---- evaluating ----

Spline::Spot Spline::Locate(int startIndex, int endIndex, float t) {
  constexpr Range kKnots{0, 1 << 24};
  const int count = InRange(endIndex, kKnots, "endIndex") - InRange(startIndex, kKnots, "startIndex");
  const float x = t > 0 ? t * float(count) : 0;
  if (t >= 1 || (count > 0 && x >= float(count))) return {endIndex - 1, 1};  // just below 1 may round up
  return {startIndex + int(x), x - float(int(x))};
}

Spline::Segment Spline::SegmentAt(int curve) const {
  if (curve < 0 || curve >= curveCount())
    throw std::out_of_range("spline: no segment " + std::to_string(curve));
  const Vec3* p = &_points[std::size_t(curve) * 3];
  return {p[0], p[1], p[2], p[3]};
}

Vec3 Spline::Evaluate(Vec3 (*of)(Vec3, Vec3, Vec3, Vec3, float), Spot spot) const {
  const auto [p0, p1, p2, p3] = SegmentAt(spot.curve);
  return of(p0, p1, p2, p3, spot.u);
}

Vec3 Spline::GetPoint(int startIndex, int endIndex, float t) const {
  return object->World() * Evaluate(Bezier::GetPoint, Locate(startIndex, endIndex, t));
}

Vec3 Spline::GetVelocity(int startIndex, int endIndex, float t) const {
  return object->World().Direction(Evaluate(Bezier::GetFirstDerivative, Locate(startIndex, endIndex, t)));
}

Vec3 Spline::GetAcceleration(int startIndex, int endIndex, float t) const {
  return object->World().Direction(Evaluate(Bezier::GetSecondDerivative, Locate(startIndex, endIndex, t)));
}

Vec3 Spline::GetDirection(int startIndex, int endIndex, float t) const {
  return Normalized(GetVelocity(startIndex, endIndex, t));
}

// Scripts cannot start a routine, so for them a walk starts itself, on the spline.
template <auto walk>
static Ref<Running> Started(Spline& self, int startIndex, int endIndex, float pace,
                            Ref<SceneObject> transform, SplineWalkerMode mode, bool lookForward,
                            Spline::WalkCompleteFunction complete, Spline::WalkUpdateFunction update) {
  return self.StartRoutine(
      (self.*walk)(startIndex, endIndex, pace, transform, mode, lookForward, complete, update));
}

DESCRIBE_ENUM(BezierControlPointMode, Corner, Aligned, Smooth)
DESCRIBE_ENUM(SplineWalkerMode, Once, Loop, PingPong)

DESCRIBE(Spline, App::OvoSwitch) {
  FIELDS(_id, _points, _modes, showGizmo, showVelocities, showAccelerations, showNumbers, color, _loop,
         _samplesDistance);
  PROPERTY(id, id);
  PROPERTY(curveCount, curveCount);
  PROPERTY(loop, loop, SetLoop);
  PROPERTY(samplesDistance, samplesDistance, SetSamplesDistance);
  PROPERTY(length, length);
  METHODS(init, Reset, GetControlPoint, GetPointAtIndex, SetControlPoint, SetControlPointRaw,
          GetControlPointMode, SetControlPointMode, AddPoint, DeletePoint, toStringList,
          ImportData_StringList, toJsonString, GetArcLengthBetweenKnots, GetArcLength, GetArcLengthParameter,
          GetArcLengthParameterApproximate, GetSubdivision, SetDirty, GetProgressAtSpeed,
          GetProgressAtSpeedByTime, GetProgressAtSpeedByFixTime);
  METHOD("Create", [] { return Spline::Create(); });
  METHOD("Create", [](Spline::Points points) { return Spline::Create(std::move(points)); });

  METHOD("WalkAtSpeed", Started<&Spline::WalkAtSpeed>);
  METHOD("WalkDuration", Started<&Spline::WalkDuration>);

  using OfWhole = Vec3 (Spline::*)(float) const;
  using OfRun = Vec3 (Spline::*)(int, int, float) const;
  const auto both = [&](const char* name, OfWhole whole, OfRun run) {
    METHOD(name, whole);
    METHOD(name, run);
  };
  both("GetPoint", &Spline::GetPoint, &Spline::GetPoint);
  both("GetVelocity", &Spline::GetVelocity, &Spline::GetVelocity);
  both("GetAcceleration", &Spline::GetAcceleration, &Spline::GetAcceleration);
  both("GetDirection", &Spline::GetDirection, &Spline::GetDirection);
}
DESCRIBE(SplineCollector, App::OvoSwitch) {}

}  // namespace TolvekAmbrel::Splines
