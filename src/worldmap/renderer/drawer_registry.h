// How tiles reach the screen: a piece adds each of its tiles to a drawer, and the registry submits each
// drawer once a frame. Nothing is cleared between passes: what carries another pass's number is stale, and a
// drawer that a pass has not used leaves the registry by itself.
#pragma once

#include <cstring>
#include <span>

#include "base/delegate.h"
#include "base/vector.h"
#include "platform/scene/component.h"
#include "worldmap/renderer/tiled_map_setting.h"

namespace platform {
class Camera;
class Mesh;
}  // namespace platform

class ITiledDrawBuild : public platform::SharedObject {  // a piece: the look of a tile
 public:
  // Adds the tile to a drawer. The first calls only start loads, which may end inside the call and run
  // scripts.
  virtual void AddDraw(int u, int v) = 0;
  virtual void AddDraws(std::span<const UVData> tiles) {  // AddDraw for each in turn
    for (const auto [u, v] : tiles) AddDraw(u, v);
  }
};

class ITiledDrawUV {  // a piece by whose shape others can be cut
 public:
  // The texture rectangle of each of its sprites: left, bottom, right, top. Empty until they are loaded,
  // which this starts.
  virtual std::span<const platform::Vec4> LoadUVs() = 0;

 protected:
  ~ITiledDrawUV() = default;
};

class ITiledDrawing;

class TiledMapRenderer final : public platform::Component {
 public:
  static inline int currentDrawNumber = 0;  // number of the current pass
  static inline platform::Ref<platform::Camera> targetCamera;  // the only one for instanced draws; null: all
  static inline bool instancedDraw = true;
  static inline platform::Delegate<void()> graphicsElementBeforeDrawingEvent;

  static void ClearDraw();  // the next pass begins
  static void RegisterDraw(ITiledDrawing* drawer);  // keeps `drawer` alive
  static void DoDrawAll();
  static void Release();  // keeps the meshes and the event

  static int GetTiledDrawArrayCount();
  static ITiledDrawing* GetTiledDrawing(int index);
  static platform::Shared<platform::Mesh> GetMesh(float width, float height);  // one quad for each size
};

// A drawer of a pass's tiles; also a SharedObject.
class ITiledDrawing {
 public:
  virtual bool TryLoad() = 0;  // starts the loads it needs; true once they have ended
  virtual bool OnDrawing() = 0;  // submits; false: it has nothing of this pass, and leaves the registry

 protected:
  ~ITiledDrawing() = default;
  bool IsCurrent() const { return _drawNumber == TiledMapRenderer::currentDrawNumber; }
  void JoinPass();  // called with the first item of a pass
  void Leave() { _drawNumber = 0; }

 private:
  friend class TiledMapRenderer;
  int _drawNumber = 0;  // of the pass that filled it last; 0: not registered
};

// All quads of the map run lower left, upper right, lower right, upper left.
namespace MapQuad {

constexpr std::uint32_t kTriangles[] = {0, 1, 2, 1, 0, 3};

inline void SetCorners(platform::Vec3* quad, platform::Vec2 centre, platform::Vec2 size) {
  constexpr float kDepth = 3.061617e-17f;
  using platform::Float4;
  const Float4 r =
      Float4{centre.x, centre.y, centre.x, centre.y} +
      Float4{size.x, size.y, size.x, size.y} * Float4{-.5f, -.5f, .5f, .5f};  // left, bottom, right, top
  const Float4 corners[] = {
      {r[0], r[1], -kDepth, r[2]}, {r[3], kDepth, r[2], r[1]}, {-kDepth, r[0], r[3], kDepth}};
  std::memcpy(static_cast<void*>(quad), corners, sizeof corners);  // three stores in place of twelve
}

// `rect`: left, bottom, right, top.
inline void SetUVs(platform::Vec2* quad, platform::Vec4 rect) {
  quad[0] = {rect.x, rect.y};
  quad[1] = {rect.z, rect.w};
  quad[2] = {rect.z, rect.y};
  quad[3] = {rect.x, rect.w};
}
inline void SetUVs(platform::Vec4* quad, platform::Vec4 rect, platform::Vec4 second) {
  quad[0] = {rect.x, rect.y, second.x, second.y};
  quad[1] = {rect.z, rect.w, second.z, second.w};
  quad[2] = {rect.z, rect.y, second.z, second.y};
  quad[3] = {rect.x, rect.w, second.x, second.w};
}

}  // namespace MapQuad
