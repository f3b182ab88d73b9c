/*
 * Clamps positions for a LerpMove in two ways. The rectangle is measured from the camera and the
 * limit points: ClampMoveing measures it, adds the push from nearby edges and clamps last, while
 * ClampRange alone relies on the bounds of an earlier SetMoveViewLimit. The diamond is clamped in
 * grid coordinates, where its sides are straight along the axes, and needs its mapping set before
 * the first clamp.
 */
#include "worldmap/move_limits.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "base/rotation.h"
#include "base/same_place.h"
#include "core/math.h"
#include "platform/gpu/camera.h"

using namespace platform;
using TolvekCore::QNMath::Clamp;

// ---- a rectangle ----

Vec2 LerpMoveLimitAABB::LimitFor(Vec3 viewportPoint, Marker limitPoint) const {
  // The way from the viewport point to the middle of the view, added to the limit point, gives the
  // middle at which the two points meet. If the viewport point is 4 left of and 3 below the
  // middle, a limit point at (-20, -10) gives (-16, -7).
  const Vec3 inward = aabbCamera->ViewportToWorld({.5f, .5f, 0}) - aabbCamera->ViewportToWorld(viewportPoint);
  const Vec3 limit = limitPoint->Position() + Normalized(Vec3{inward.x, inward.y, 0}) * Length(inward);
  const auto toHundredths = [](double value) { return float(std::nearbyint(value * 100) / 100); };
  return {toHundredths(limit.x), toHundredths(limit.y)};
}

void LerpMoveLimitAABB::SetMoveViewLimit() {
  if (!aabbCamera) throw NullReference("MainCityCamera is null");
  MinOffset = LimitFor(LeftVecLimit, LeftLimitPoint);
  MaxOffset = LimitFor(RightVecLimit, RightLimtPoint);
}

// Also notes a close edge in CloseToEdgeList, which PushAt empties beforehand and reads
// afterwards; other callers add to the list of the last clamp.
Vec3 LerpMoveLimitAABB::GetLeaveEdgeOffset(Vec3 pos, Marker obj, Edge type) {
  const Vec3 reach = aabbCamera->ViewportToWorld({LogicViewEdge.x, LogicViewEdge.y, 0}) - pos;
  const Vec3 way = pos - obj->Position();
  if ((type == Edge::Left || type == Edge::Rigth) && std::fabs(way.x) < reach.x) {
    CloseToEdgeList.emplace_back(type == Edge::Left ? "L" : "R");
    return {type == Edge::Left ? -EdgeMoveOffset_X : EdgeMoveOffset_X, 0, 0};
  }
  if ((type == Edge::Down || type == Edge::Up) && std::fabs(way.y) < reach.y) {
    CloseToEdgeList.emplace_back(type == Edge::Down ? "D" : "U");
    // The test above lets only a positive `reach.y` through, so the division is sound. With a
    // reach of 16 by 9 and an EdgeMoveOffset_X of 1, the push is 1.78.
    const float push = reach.x * EdgeMoveOffset_X / reach.y;
    return {0, type == Edge::Down ? -push : push, 0};
  }
  return {};
}

// Adds up the pushes of the single edges, but two close edges that share a corner replace the sum
// by one push of length EdgeMoveOffset_X, straight from that corner towards `pos`. If several
// corners are close, the last in the table decides.
Vec3 LerpMoveLimitAABB::PushAt(Vec3 pos) {
  static constexpr struct {
    const char *side, *end;
    Vec2 inViewport;
    const char* remark;
  } kCorners[] = {{"L", "D", {0, 0}, "LD   向右上移动"},
                  {"L", "U", {0, 1}, "LU   向右下移动"},
                  {"R", "D", {1, 0}, "RD    向左上移动"},
                  {"R", "U", {1, 1}, nullptr}};

  CloseToEdgeList.clear();
  Vec3 push;
  for (const auto& [marker, edge] :
       {std::pair{LE, Edge::Left}, {RE, Edge::Rigth}, {DE, Edge::Down}, {UE, Edge::Up}})
    push = push + GetLeaveEdgeOffset(pos, marker, edge);
  const auto isClose = [&](const char* edge) { return std::ranges::count(CloseToEdgeList, edge) > 0; };
  for (const auto& corner : kCorners) {
    if (!isClose(corner.side) || !isClose(corner.end)) continue;
    const Vec3 place = aabbCamera->ViewportToWorld({corner.inViewport.x, corner.inViewport.y, pos.z});
    push = Normalized(pos - place) * EdgeMoveOffset_X;
    if (corner.remark) LogInfo(corner.remark);
  }
  return push;
}

Vec3 LerpMoveLimitAABB::ClampMoveing(Vec3 pos) {
  if (!Ref<Component>(this)) return pos;
  SetMoveViewLimit();
  const Vec3 push = PushAt(pos);
  // The clamp comes after the push, so a push can't carry the position over the limits. The
  // qualified name calls this class's ClampRange even if a derived class overrides it.
  return LerpMoveLimitAABB::ClampRange(IsSamePlace(push, {}) ? pos : pos + push);
}

Vec3 LerpMoveLimitAABB::ClampRange(Vec3 pos) {
  return {Clamp(pos.x, MinOffset.x, MaxOffset.x), Clamp(pos.y, MinOffset.y, MaxOffset.y), pos.z};
}

DESCRIBE_ENUM(LerpMoveLimitAABB::Edge, Left, Rigth, Down, Up)
DESCRIBE(LerpMoveLimitAABB, Component) {
  INTERFACES(LerpMove::IMoveLimit);
  FIELDS(aabbCamera, LogicViewEdge, EdgeMoveOffset_X, CloseToEdgeList, LE, DE, RE, UE, LeftLimitPoint,
         RightLimtPoint, MaxOffset, MinOffset, LeftVecLimit, RightVecLimit);
  METHODS(ClampRange, ClampMoveing, SetMoveViewLimit, GetLeaveEdgeOffset);
}

// ---- a diamond ----

void LerpMoveLimitDiamondMapping::SetDiamondMapping(float width, float height) {
  diamondMapping = Make<DiamondMapping>(Vec2{width, height});
}

Vec3 LerpMoveLimitDiamondMapping::ClampRange(Vec3 pos) {
  const float half = tileDataUMaxNum * .5f;
  // With 1500 cells on both axes, the grid coordinates run from -750 to 749.
  const Vec2 cell = diamondMapping->DiamondToQuad({pos.x, pos.y});
  const Vec2 kept{Clamp(cell.x, -half, tileDataUMaxNum - 1 - half),
                  Clamp(cell.y, -half, tileDataVMaxNum - 1 - half)};
  // Not converted back if inside: far from the origin, a mover would take the rounding for a limit.
  const Vec2 place = kept == cell ? Vec2{pos.x, pos.y} : diamondMapping->QuadToDiamond(kept);
  return {place.x, place.y, 0};
}

DESCRIBE(DiamondMapping, SharedObject) {
  CONSTRUCTORS((Vec2));
  PROPERTY(DiamondTile, DiamondTile);
  PROPERTY(TransformMatrix, TransformMatrix);
  METHODS(QuadToDiamond, DiamondToQuad);
  METHOD("QuadToDiamond", [](DiamondMapping& self, float x, float y) { return self.QuadToDiamond({x, y}); });
  METHOD("DiamondToQuad", [](DiamondMapping& self, float x, float y) { return self.DiamondToQuad({x, y}); });
}
DESCRIBE(LerpMoveLimitDiamondMapping, SharedObject) {
  INTERFACES(LerpMove::IMoveLimit);
  LOCALS(diamondMapping, mapEnlargeSize, tileDataUMaxNum, tileDataVMaxNum);
  CONSTRUCTORS(());
  METHODS(SetDiamondMapping, ClampRange, ClampMoveing);
}
