#include "battleview/scene/camera/line_components.h"

#include <cmath>
#include <numbers>

#include "base/methods.h"
#include "battleview/scene/camera/camera_controller.h"
#include "battleview/scene/objects/scene_object.h"
#include "platform/scene/debug_lines.h"
#include "platform/scene/facing.h"

using namespace platform;

namespace BattleNew::Views::Components {

void BatchLineRenderer::SetPositionsCount(int count) {
  positions.resize(std::size_t(InRange(count, {0, 10000}, "PositionsCount")));
}

void BatchLineRenderer::SetSceneObjects(const Units& units) {
  sceneObjects = units;
  sceneObjectChanged = true;
}

void BatchLineRenderer::OnFrame() {
  if (std::exchange(sceneObjectChanged, false)) positions.clear();
  if (positions.size() < sceneObjects.size()) positions.resize(sceneObjects.size());
  for (std::size_t i = 0; i < sceneObjects.size(); ++i)
    if (sceneObjects[i]) positions[i] = sceneObjects[i]->Position();
  for (const Ref<LineRenderer>& line : lineRenderers) {
    if (!line) continue;
    line->positions = positions;
    for (Vec3& point : line->positions) point = point + Offset;
    if (positions.size() < 2) line->positions.assign(2, Vec3{});
  }
}

void DrawLineCamereViewer::OnEnable() { DebugLines::onPass += {this, &DrawLineCamereViewer::OnDrawGizmos}; }
void DrawLineCamereViewer::OnDisable() { DebugLines::onPass -= {this, &DrawLineCamereViewer::OnDrawGizmos}; }

static void DrawRectangle(const std::array<Vec3, 4>& corners, Color color) {
  for (const auto& [from, to] : {std::pair{0u, 1u}, {1, 3}, {3, 2}, {2, 0}})
    DebugLines::Draw(corners[from], corners[to], color);
}

void DrawLineCamereViewer::OnDrawGizmos() {
  constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1}, kWhite{1, 1, 1, 1};
  if (!currentCamera) currentCamera = object->Get<Camera>();
  if (!currentCamera) return;
  nearDistance = currentCamera->nearClipPlane;
  farDistance = currentCamera->farClipPlane;

  const Vec3 eye = object->Position();
  const auto far = FrustumCorners(*currentCamera, farDistance);
  DrawRectangle(far, kRed);
  DebugLines::Draw(eye, eye + Forward(*object) * farDistance, kRed);
  DrawRectangle(FrustumCorners(*currentCamera, nearDistance), kGreen);
  const float high = farDistance * std::tan(currentCamera->fieldOfView * std::numbers::pi_v<float> / 360);
  for (const float y : {-high, high}) DebugLines::Draw(eye, eye + Vec3{0, y, farDistance}, kBlue);
  for (const std::size_t corner : {1u, 3u, 2u, 0u}) DebugLines::Draw(eye, far[corner], kWhite);
}

DESCRIBE(BatchLineRenderer, Component) {
  FIELDS(lineRenderers, positions, Offset);
  PROPERTY(PositionsCount, PositionsCount, SetPositionsCount);
  METHODS(SetSceneObjects, SetPostion, GetPostion);
}
DESCRIBE(DrawLineCamereViewer, Component) { FIELDS(farDistance, nearDistance); }

}  // namespace BattleNew::Views::Components
