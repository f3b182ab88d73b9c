#include "game/script/camera_help.h"

#include "base/hotfix.h"
#include "base/rotation.h"
#include "platform/canvas/canvas.h"
#include "platform/gpu/collider.h"

using namespace platform;

static int BitOf(int layer) { return 1 << (layer & 31); }

void CameraHelp::AddCullingMaskLayer(Camera& camera, int layer) {
  HOTFIX(camera, layer);
  camera.cullingMask |= BitOf(layer);
}
void CameraHelp::RemoveCullingMaskLayer(Camera& camera, int layer) {
  HOTFIX(camera, layer);
  camera.cullingMask &= ~BitOf(layer);
}

Ref<SceneObject> CameraHelp::RaycastToTransformByScenePoint(const Camera& camera, float sceneX,
                                                            float sceneY) {
  HOTFIX(camera, sceneX, sceneY);
  return RaycastToTransformByScenePointLayer(camera, sceneX, sceneY, -1);
}

Ref<SceneObject> CameraHelp::RaycastToTransformByScenePointLayer(const Camera& camera, float sceneX,
                                                                 float sceneY, int layer) {
  HOTFIX(camera, sceneX, sceneY, layer);
  constexpr float kReach = 10'000;
  const Vec3 point = camera.ScreenToWorld({sceneX, sceneY, 0});
  const Ray ray{{point.x, point.y, camera.object->Position().z}, camera.object->Rotation() * kWorldForward};
  const std::optional<RayHit> hit = Raycast(ray, kReach, layer);
  return hit ? hit->collider->object : nullptr;
}

Ray CameraHelp::ScreenPointToRay(const Camera& camera, float x, float y, float z) {
  HOTFIX(camera, x, y, z);
  return camera.ScreenRay({x, y});
}

Vec3 CameraHelp::GetIntersectWithBackground(const Camera& camera, float x, float y, float z) {
  HOTFIX(camera, x, y, z);
  Ray ray = ScreenPointToRay(camera, x, y, z);
  ray.direction = Normalized(ray.direction);
  return ray.At(-ray.origin.z / ray.direction.z);
}

void CameraHelp::SetCanvasInheritOrderInLayer(SceneObject& canvasTrans, int orderInLayer) {
  HOTFIX(canvasTrans, orderInLayer);
  InRange(orderInLayer, {-32768, 32767}, "orderInLayer");
  Canvas& canvas = *canvasTrans.GetOrAdd<Canvas>();
  canvas.overrideSorting = true;
  canvas.sortingOrder = orderInLayer;
}

void CameraHelp::ClearCanvas(SceneObject& canvasTrans) {
  HOTFIX(canvasTrans);
  Destroy(canvasTrans.Get<Canvas>());
}

DESCRIBE(CameraHelp) {
  METHODS(AddCullingMaskLayer, RemoveCullingMaskLayer, RaycastToTransformByScenePoint,
          RaycastToTransformByScenePointLayer, ScreenPointToRay, GetIntersectWithBackground,
          SetCanvasInheritOrderInLayer, ClearCanvas);
}
