/*
 * Collects quads into a mesh and hands it to the filter of a loaded template. Callers reserve
 * vertices with SpawnIndex, which goes through MakeRoom when a pass begins or space runs out, and
 * then write through the public pointers. OnDrawing calls Show, which trims the written mesh, may
 * sort it, and swaps it with the shown one. room_ links these steps: while it isn't 0, there is
 * something new to show.
 */
#include "worldmap/renderer/mesh_drawers.h"

#include <algorithm>

#include "assets/asseter_ex.h"
#include "base/methods.h"
#include "core/merge_sort.h"
#include "platform/gpu/renderer.h"
#include "worldmap/renderer/drawers_by_path.h"
#include "worldmap/renderer/renderer_helper.h"

using namespace platform;

namespace {

DrawersByPath<TiledDrawMeshRenderDrawer> plainDrawers;
DrawersByPath<TiledDrawMeshRenderDrawerZWUVCutting> cuttingDrawers;

struct SortedQuad {
  Vec2 corner;
  int first;
};

// The higher quad is behind; within a hundredth of a unit, the left one. This is no strict order.
bool IsBehind(const SortedQuad& a, const SortedQuad& b) {
  // With a at y 2 and b at y 1.5 this is -50, so a is behind. Closeness doesn't carry over from
  // one pair to the next, which std::sort would not tolerate.
  const int higher = WholeOrLowest((b.corner.y - a.corner.y) * 100);
  return (higher ? higher : WholeOrLowest((a.corner.x - b.corner.x) * 100)) < 0;
}

template <class T>
void Reorder(T* values, std::span<const SortedQuad> order) {
  static std::vector<T> unsorted;
  unsorted.assign(values, values + order.size() * 4);
  for (const SortedQuad& quad : order) values = std::copy_n(unsorted.data() + quad.first, 4, values);
}

// Writes only the triangles that the mesh has not had yet.
void SetQuadCount(Mesh& mesh, std::size_t quads) {
  // If the mesh has triangles for 2 quads, a third adds indices from vertex 8 on; for fewer quads
  // the list is just cut.
  std::vector<std::uint32_t>& triangles = mesh.Triangles();
  for (auto quad = std::uint32_t(triangles.size() / 6); quad < quads; ++quad)
    for (const std::uint32_t corner : MapQuad::kTriangles) triangles.push_back(quad * 4 + corner);
  triangles.resize(quads * 6);
}

}  // namespace

bool QuadMeshDrawer::TryLoad() {
  if (_path.empty()) return _isLoadFinish;
  // Keeps the drawer alive until the template arrives. The path is emptied before the call, so a
  // second TryLoad can't start another load.
  const Shared<QuadMeshDrawer> self(this);
  TiledMapRendererHelper::LoadGameObject(std::exchange(_path, {}),
                                         [self](Ref<SceneObject> instance) { self->Arrive(instance); });
  return _isLoadFinish;
}

void QuadMeshDrawer::Arrive(Ref<SceneObject> instance) {
  if (_isLoadFinish) return AsseterEx::Destroy(instance);
  filter_ = instance->Get<MeshFilter>();
  _go = instance;
  filter_->mesh = mesh = Make<Mesh>();
  _isLoadFinish = true;
}

void QuadMeshDrawer::Release() {
  _path.clear();
  _isLoadFinish = true;
  if (_go) AsseterEx::Destroy(std::exchange(_go, {}));
}

void QuadMeshDrawer::MakeRoom(int quads) {
  if (!IsCurrent()) {
    _offset = 0;
    JoinPass();
  }
  if (!next_) next_ = Make<Mesh>();
  if (_offset == 0) {
    // Fixed for the whole pass, as its quads share one Uv0 channel of either Vec2 or Vec4.
    wide_ = cuts_ || uvNumber > 1;
  } else if (room_ == 0 && mesh) {  // after a submission, the pass goes on in a copy
    next_->Set(Channel::Position, mesh->Get<Vec3>(Channel::Position));
    wide_ ? next_->Set(Channel::Uv0, mesh->Get<Vec4>(Channel::Uv0))
          : next_->Set(Channel::Uv0, mesh->Get<Vec2>(Channel::Uv0));
    next_->Set(Channel::Uv1, mesh->Get<Vec2>(Channel::Uv1));
  }
  while (_offset + 4 * quads > _offsetVer) AddCapacity();
  // Resizing can move the storage, so pointers taken before SpawnIndex are stale. For 600 quads,
  // or 2400 vertices, the capacity goes from 2048 to 4096.
  Resize(room_ = _offsetVer);
}

void QuadMeshDrawer::Resize(int vertexCount) {
  const auto count = std::size_t(vertexCount);
  vertices = next_->Resize<Vec3>(Channel::Position, count).data();
  uvs = wide_ ? nullptr : next_->Resize<Vec2>(Channel::Uv0, count).data();
  uvszw = wide_ ? next_->Resize<Vec4>(Channel::Uv0, count).data() : nullptr;
  uvs1 = cuts_ ? next_->Resize<Vec2>(Channel::Uv1, count).data() : nullptr;
}

bool QuadMeshDrawer::OnDrawing() {
  if (_isLoadFinish && IsCurrent()) {
    if (room_) Show();
    return true;
  }
  Leave();
  _offset = room_ = 0;
  // Without this, the last pass's quads would stay in the shown mesh.
  if (mesh) mesh->Clear();
  return false;
}

void QuadMeshDrawer::Show() {
  // Cleared first, so that the next SpawnIndex goes to MakeRoom, even after the early return.
  room_ = 0;
  if (!next_) return;  // a script has destroyed it
  Resize(_offset);
  // Sorting moves vertices and leaves the triangles alone. A drawer with cuts is always wide, so
  // uvs1 never needs reordering.
  if (isSort && !wide_) SortQuads();
  SetQuadCount(*next_, std::size_t(_offset / 4));
  std::swap(mesh, next_);
  if (filter_) filter_->mesh = mesh;
}

void QuadMeshDrawer::SortQuads() {
  static std::vector<SortedQuad> order, spare;
  order.clear();
  for (int first = 0; first < _offset; first += 4)
    order.push_back({{vertices[first].x, vertices[first].y}, first});
  TolvekCore::MergeSort(order, IsBehind, spare);
  Reorder(vertices, order);
  Reorder(uvs, order);
}

Shared<TiledDrawMeshRenderDrawer> TiledDrawMeshRenderDrawer::GetTiledDrawMeshRenderDrawer(
    std::string_view path) {
  return plainDrawers.Get(path);
}
void TiledDrawMeshRenderDrawer::ReleaseAll() { plainDrawers.ReleaseAll(); }

Shared<TiledDrawMeshRenderDrawerZWUVCutting>
TiledDrawMeshRenderDrawerZWUVCutting::GetTiledDrawMeshRenderDrawerZWUVCutting(std::string_view path) {
  return cuttingDrawers.Get(path);
}
void TiledDrawMeshRenderDrawerZWUVCutting::ReleaseAll() { cuttingDrawers.ReleaseAll(); }

DESCRIBE(QuadMeshDrawer, SharedObject) {
  INTERFACES(ITiledDrawing);
  LOCALS(mesh, uvNumber, isSort);
  READ_ONLY(mesh);
  METHODS(TryLoad, OnDrawing);
}
DESCRIBE(TiledDrawMeshRenderDrawer, QuadMeshDrawer) { METHODS(GetTiledDrawMeshRenderDrawer, ReleaseAll); }
DESCRIBE(TiledDrawMeshRenderDrawerZWUVCutting, QuadMeshDrawer) {
  LOCALS(cuttingDrawId, isTerrainEdge);
  METHODS(GetTiledDrawMeshRenderDrawerZWUVCutting, ReleaseAll);
}
