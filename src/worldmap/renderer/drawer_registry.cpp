/*
 * Keeps the drawers in use and submits them once a frame. `drawMap` hands out slots and lists the
 * used ones at positions from 1 to its count, and `drawing` holds the drawer of each slot.
 * ClearDraw starts a pass, JoinPass registers a drawer with its first item, and DoDrawAll drops
 * those that report nothing to draw.
 */
#include "worldmap/renderer/drawer_registry.h"

#include <algorithm>
#include <map>

#include "base/methods.h"
#include "base/numbers.h"
#include "core/index_map.h"
#include "platform/gpu/camera.h"

using namespace platform;

namespace {

struct Entry {
  ITiledDrawing* drawer = nullptr;
  Shared<SharedObject> object;  // keeps `drawer` alive
};

std::vector<Entry> drawing(1024);  // by slot
IndexArray drawMap;  // gives out the slots
std::map<std::string, Shared<Mesh>> meshBuffer;

std::size_t SlotAt(int position) { return std::size_t(drawMap.indexPool[std::size_t(position)]); }

Shared<Mesh> MakeQuad(Vec2 size) {
  auto mesh = Make<Mesh>();
  MapQuad::SetCorners(mesh->Resize<Vec3>(Channel::Position, 4).data(), {}, size);
  MapQuad::SetUVs(mesh->Resize<Vec2>(Channel::Uv0, 4).data(), {0, 0, 1, 1});
  std::ranges::fill(mesh->Resize<Vec3>(Channel::Normal, 4), Vec3{0, 0, -1});
  mesh->Triangles().assign(std::begin(MapQuad::kTriangles), std::end(MapQuad::kTriangles));
  return mesh;
}

}  // namespace

void ITiledDrawing::JoinPass() {
  if (_drawNumber == 0) TiledMapRenderer::RegisterDraw(this);
  // The number has to be other than 0 here, or the drawer would still look unregistered; so
  // ClearDraw must run before the first item, at the start and after Release.
  _drawNumber = TiledMapRenderer::currentDrawNumber;
}

void TiledMapRenderer::ClearDraw() { ++currentDrawNumber; }

void TiledMapRenderer::RegisterDraw(ITiledDrawing* drawer) {
  if (!drawer) ThrowNull(typeid(ITiledDrawing));
  const auto slot = std::size_t(drawMap.SpawnIndex());
  if (slot == drawing.size()) drawing.resize(slot * 2);
  drawing[slot] = {drawer, Shared(&dynamic_cast<SharedObject&>(*drawer))};
}

// Goes downward, since the last drawer takes the place of one that leaves. OnDrawing can run scripts, which
// may do anything to the registry.
void TiledMapRenderer::DoDrawAll() {
  // Runs before the count is read, so drawers that it registers are still drawn in this call.
  if (graphicsElementBeforeDrawingEvent) graphicsElementBeforeDrawingEvent();
  // If OnDrawing shrinks the registry from 5 drawers to 2, the loop goes on at 2 and not at 4.
  for (int at = drawMap.indexPoolCount; at > 0; at = std::min(at - 1, drawMap.indexPoolCount)) {
    const std::size_t slot = SlotAt(at);
    // A copy, since it keeps the drawer alive during OnDrawing, and a registration in there may
    // resize `drawing`.
    const Entry entry = drawing[slot];
    if (entry.object && entry.drawer->OnDrawing()) continue;
    // The slot was emptied or given to another drawer meanwhile, so it must not be freed here.
    if (drawing[slot].drawer != entry.drawer) continue;
    drawing[slot] = {};
    drawMap.DeSpawnIndex(int(slot));
  }
}

void TiledMapRenderer::Release() {
  currentDrawNumber = 0;
  targetCamera = nullptr;
  instancedDraw = true;
  for (Entry& entry : drawing) {
    // Must come before the entry is emptied, which may destroy the drawer.
    if (entry.drawer) entry.drawer->Leave();  // so that one held by a script can register again
    entry = {};
  }
  drawMap.Clear();
}

int TiledMapRenderer::GetTiledDrawArrayCount() { return drawMap.indexPoolCount; }

ITiledDrawing* TiledMapRenderer::GetTiledDrawing(int index) {
  // `index` counts from 0 and positions from 1; an empty registry has the upper bound -1 and so
  // refuses every index.
  const Entry& entry = drawing[SlotAt(InRange(index, {0, drawMap.indexPoolCount - 1.}, "index") + 1)];
  return entry.object ? entry.drawer : nullptr;
}

Shared<Mesh> TiledMapRenderer::GetMesh(float width, float height) {
  std::string key;
  PutNumber(PutNumber(key, width) += 'x', height);
  Shared<Mesh>& mesh = meshBuffer[key];
  if (!mesh) {
    mesh = MakeQuad({width, height});
    mesh->name = key;
  }
  return mesh;
}

DESCRIBE(ITiledDrawBuild, SharedObject) { METHODS(AddDraw); }
DESCRIBE(ITiledDrawUV) {}
DESCRIBE(ITiledDrawing) {}

DESCRIBE(TiledMapRenderer, Component) {
  STATICS(currentDrawNumber, targetCamera, instancedDraw, graphicsElementBeforeDrawingEvent);
  READ_ONLY(currentDrawNumber);
  METHODS(ClearDraw, RegisterDraw, DoDrawAll, Release, GetTiledDrawArrayCount, GetTiledDrawing, GetMesh);
}
