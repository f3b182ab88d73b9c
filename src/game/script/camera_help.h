// For scripts: which layers a camera sees, what lies under a point of the screen, and the order of a canvas.
#pragma once

#include "platform/gpu/camera.h"

struct CameraHelp {
  using Transform = platform::Ref<platform::SceneObject>;

  static void AddCullingMaskLayer(platform::Camera& camera, int layer);  // both take `layer` modulo 32
  static void RemoveCullingMaskLayer(platform::Camera& camera, int layer);

  // For cameras without perspective: the ray runs along the view. Null when it hits no collider.
  static Transform RaycastToTransformByScenePoint(const platform::Camera& camera, float sceneX, float sceneY);
  static Transform RaycastToTransformByScenePointLayer(const platform::Camera& camera, float sceneX,
                                                       float sceneY, int layer);  // `layer` is a mask

  static platform::Ray ScreenPointToRay(const platform::Camera& camera, float x, float y, float z);
  // Where the ray of ScreenPointToRay meets the plane z = 0; not finite when it never does.
  static platform::Vec3 GetIntersectWithBackground(const platform::Camera& camera, float x, float y, float z);

  static void SetCanvasInheritOrderInLayer(platform::SceneObject& canvasTrans,
                                           int orderInLayer);  // adds a Canvas if need be
  static void ClearCanvas(platform::SceneObject& canvasTrans);
};
