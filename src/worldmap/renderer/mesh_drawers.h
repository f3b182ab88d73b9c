// Drawers that gather a pass's quads into one mesh, shown by a copy of a template with a MeshFilter. There is
// one for each template path and kind. Quads are written straight into a second mesh, which takes the shown
// one's place at the next submission: nothing is copied, and no frame sees half a pass.
#pragma once

#include <string>

#include "platform/gpu/mesh.h"
#include "worldmap/renderer/drawer_registry.h"

namespace platform {
class MeshFilter;
}

class QuadMeshDrawer : public platform::SharedObject, public ITiledDrawing {
 public:
  platform::Shared<platform::Mesh> mesh;  // the one that is shown
  int uvNumber = 1;  // above 1: uvszw replaces uvs, from the next pass on
  bool isSort = false;  // draws back to front; ignored with uvszw

  // Where to write vertices, until the next SpawnIndex. Channels that the drawer doesn't have are null.
  platform::Vec3* vertices = nullptr;
  platform::Vec2* uvs = nullptr;
  platform::Vec4* uvszw = nullptr;
  platform::Vec2* uvs1 = nullptr;

  bool TryLoad() final;
  bool OnDrawing() final;
  int SpawnIndex(int quads = 1) {  // reserves quads; returns the first one's first vertex
    if (!IsCurrent() || _offset + 4 * quads > room_) [[unlikely]]
      MakeRoom(quads);
    return std::exchange(_offset, _offset + 4 * quads);
  }
  void Release();  // for good: a template that arrives later is destroyed

 protected:
  QuadMeshDrawer(std::string_view path, bool cuts) : uvNumber(cuts ? 2 : 1), _path(path), cuts_(cuts) {}

 private:
  void Arrive(platform::Ref<platform::SceneObject> instance);
  void MakeRoom(int quads);
  void AddCapacity() { _offsetVer = _offsetVer ? _offsetVer * 2 : 2048; }
  void Resize(int vertexCount);
  void SortQuads();
  void Show();

  std::string _path;  // emptied when its load begins
  bool _isLoadFinish = false;
  const bool cuts_;
  bool wide_ = false;  // uvNumber was above 1 when this pass began
  platform::Ref<platform::SceneObject> _go;
  platform::Ref<platform::MeshFilter> filter_;
  platform::Shared<platform::Mesh> next_;
  int _offset = 0, _offsetVer = 0;  // vertices of this pass, and the capacity
  int room_ = 0;  // the capacity while the next mesh is being written, else 0
};

class TiledDrawMeshRenderDrawer final : public QuadMeshDrawer {
 public:
  explicit TiledDrawMeshRenderDrawer(std::string_view path) : QuadMeshDrawer(path, false) {}
  static platform::Shared<TiledDrawMeshRenderDrawer> GetTiledDrawMeshRenderDrawer(std::string_view path);
  static void ReleaseAll();
};

// Its uvs1 are the texture coordinates of the piece that another slot has at the same tile.
class TiledDrawMeshRenderDrawerZWUVCutting final : public QuadMeshDrawer {
 public:
  int cuttingDrawId = 0;  // draw id of that slot
  bool isTerrainEdge = false;

  explicit TiledDrawMeshRenderDrawerZWUVCutting(std::string_view path) : QuadMeshDrawer(path, true) {}
  static platform::Shared<TiledDrawMeshRenderDrawerZWUVCutting> GetTiledDrawMeshRenderDrawerZWUVCutting(
      std::string_view path);
  static void ReleaseAll();
};
