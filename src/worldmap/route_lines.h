// Routes on the map: graphics made of straight strips, whose texture repeats along them so that dashes keep
// their length. Points are in the graphic's own space, which must be the world's if it follows armies. Masks
// don't change a route's material. Its shader must ignore the vertices' colour, which is nearly black.
#pragma once

#include <array>
#include <vector>

#include "platform/canvas/graphic.h"
#include "ui/framework/widgets/ui_vertex_object.h"
#include "worldmap/mach_army.h"

using UnsafeUIVertexObject = UIVertexObject;

struct RouteStrip {
  std::array<platform::Vec2, 4> quad;  // runs round: two corners at the start, two at the end
  float dis = 0;  // how often the texture repeats

  void Stretch(platform::Vec2 start, platform::Vec2 end, float halfWidth, float scale);
};

// Base of the three kinds of routes.
class RouteGraphic : public platform::Graphic {
 public:
  using Vec2 = platform::Vec2;
  using Army = platform::Shared<MachArmyObject>;
  static const platform::Shared<UIVertexObject>& UIVertexUtils();  // shared: meshes are built one at a time

  platform::Shared<platform::Texture> MainTexture() const override;
  platform::Shared<platform::Material> GetModifiedMaterial(
      const platform::Shared<platform::Material>& base) override {
    return base;
  }

 protected:
  void Populate(platform::UiMesh& mesh) override;
  void SwapTexture(const platform::Shared<platform::Texture>& texture);  // null keeps the old one

  std::vector<RouteStrip> strips_;
};

// Says when a route that follows armies must read their positions again.
class FollowingRouteGraphic : public RouteGraphic {
 public:
  float refreshRate = 0;  // seconds; 0: in every frame

 protected:
  bool IsRefreshDue();  // call once a frame

 private:
  float cacheRefreshRate = 0;
};

// Any number of lines, each between two points or between a point and an army. A frame updates half of them.
class MultiStraightLine : public FollowingRouteGraphic {
 public:
  // Each returns the line's id, which is never used again.
  int AddLine(Vec2 from, Vec2 to);
  int AddLine(std::int64_t toArmy, Vec2 from);
  int AddLine(Vec2 to, std::int64_t fromArmy);
  int AddLine(std::int64_t toArmy, float fromX, float fromY);
  void RemoveLine(int id);
  void Clear();
  void Repaint(bool fullRepaint);

  void OnLateFrame() override;

 private:
  struct LineData {
    static constexpr float lineWidth = .2f, scale = 1;
    Army startMachArmy, endMachArmy;
    Vec2 startPoint, endPoint;
    int id = 0;
  };
  int Add(LineData line);

  std::vector<LineData> linesMap;  // by id; strips_ has each line's strip at the same index
  std::uint32_t selfFrame = 0;
  int idCache = 0;
  bool immediateRefresh = false;
};

// A route of segments. The one on which its army walks shrinks as the army advances.
class BrokenStraightLine : public FollowingRouteGraphic {
 public:
  // `points` are pairs of a segment's beginning and end. Segments count from 1: those before `lineIndex` are
  // left out. `sp` becomes the material's texture, unless it is null.
  void AddLines(const platform::Shared<platform::Texture>& sp, const std::vector<Vec2>& points,
                std::int64_t machArmyUId = 0, int lineIndex = 1);
  void SetFollow(std::int64_t machArmyUId);  // 0: nobody
  void ClearAllLine();
  void Repaint();

  void OnLateFrame() override;

 private:
  struct LineData {
    int number;
    Vec2 startPoint, currentPoint;  // drawn from the segment's end, so that dashes stand still as it shrinks
  };

  std::vector<LineData> solidlinesDic;
  Army followTarget;
  int curIndex = 0;
};

// A line through points.
class BrokenStraightLineAlpha : public RouteGraphic {
 public:
  void AddLines(const platform::Shared<platform::Texture>& sp, const std::vector<Vec2>& points);
  void ClearAllLine();
  void Repaint() { SetVerticesDirty(); }  // its strips never move
};
