// Where a LerpMove may go: within a town's rectangle, or on the diamond of the world map.
#pragma once

#include <string>
#include <vector>

#include "worldmap/isometric.h"
#include "worldmap/lerp_move.h"

namespace platform {
class Camera;
}

// Keeps two points of a camera's view between two limit points, and pushes the view away from edge markers
// that come into sight. Measured anew at each step, so it follows the zoom.
class LerpMoveLimitAABB : public platform::Component, public LerpMove::IMoveLimit {
 public:
  using Vec2 = platform::Vec2;
  using Vec3 = platform::Vec3;
  using Marker = platform::Ref<platform::SceneObject>;
  enum class Edge : int { Left, Rigth, Down, Up };

  platform::Ref<platform::Camera> aabbCamera;
  Vec2 LogicViewEdge{1, 1};  // in the viewport: a marker nearer than this is in sight
  float EdgeMoveOffset_X = 1;  // the size of a push
  std::vector<std::string> CloseToEdgeList;  // edges in sight at the last clamp: "L", "R", "D", "U"
  Marker LE, DE, RE, UE;  // the left, lower, right and upper edge
  Marker LeftLimitPoint, RightLimtPoint;  // lower left, upper right
  Vec2 MaxOffset, MinOffset;  // what the last clamp allowed
  Vec3 LeftVecLimit{.1f, .1f, 0}, RightVecLimit{.9f, .9f, 0};  // viewport points that stay within the limits

  Vec3 ClampRange(Vec3 pos) override;  // to the rectangle as it was measured last
  Vec3 ClampMoveing(Vec3 pos) override;

  void SetMoveViewLimit();
  Vec3 GetLeaveEdgeOffset(Vec3 pos, Marker obj, Edge type);

 private:
  Vec2 LimitFor(Vec3 viewportPoint, Marker limitPoint) const;
  Vec3 PushAt(Vec3 pos);
};

class DiamondMapping : public platform::SharedObject {
 public:
  using Vec2 = platform::Vec2;
  explicit DiamondMapping(Vec2 diamondTile) : mapping_{diamondTile} {}

  Vec2 DiamondTile() const { return mapping_.tile; }
  platform::Matrix TransformMatrix() const { return mapping_.AsMatrix(); }
  Vec2 QuadToDiamond(Vec2 coord) const { return mapping_.ToPlane(coord); }
  Vec2 DiamondToQuad(Vec2 coord) const { return mapping_.ToGrid(coord); }

 private:
  Isometric mapping_;
};

// Keeps a position on a map of diamonds whose middle lies at the origin.
class LerpMoveLimitDiamondMapping : public platform::SharedObject, public LerpMove::IMoveLimit {
 public:
  using Vec3 = platform::Vec3;

  platform::Shared<DiamondMapping> diamondMapping;
  float mapEnlargeSize = 0;  // used by scripts only
  float tileDataUMaxNum = 0, tileDataVMaxNum = 0;  // in cells; half of U is the middle on both axes

  void SetDiamondMapping(float width, float height);  // of a tile
  Vec3 ClampRange(Vec3 pos) override;
  Vec3 ClampMoveing(Vec3 pos) override { return ClampRange(pos); }
};
