// The fifteen values that describe a camera: where each lies in a description, in the settings' arrays and in
// a camera. Importing, exporting, copying, applying and blending all walk this table.
#pragma once

#include "presentation/graphics/camera_settings.h"
#include "presentation/rig/visual_camera.h"

namespace TolvekAmbrel::Graphics {

template <class T>
struct CameraValue {
  T GCamGDesInfo::* described;
  platform::Array<T> GraphicsSettingAsset::* stored;
  T platform::Camera::* ofCamera = nullptr;  // null: a camera has no such value
  bool Graphic::VisualCamera::* overridden = nullptr;  // null: virtual cameras leave it alone
  bool inherited = false;  // the cameras below the main one copy it
};

template <class F>
void ForEachCameraValue(F visit) {
  using platform::Camera, Graphic::VisualCamera;
  constexpr bool kInherited = true;
#define VALUE(name, ...)                                                                            \
  visit(CameraValue<decltype(GCamGDesInfo::name)>{&GCamGDesInfo::name, &GraphicsSettingAsset::name, \
                                                  __VA_ARGS__})
  VALUE(Name);
  VALUE(CamType);
  VALUE(CullingMask, &Camera::cullingMask);
  VALUE(Depth, &Camera::depth);
  VALUE(ClearFlags, &Camera::clearFlags, &VisualCamera::OverrideClearFlags);
  VALUE(BackgroundColor, &Camera::background, &VisualCamera::OverrideBackground);
  VALUE(isOrthographicCamera, &Camera::orthographic, &VisualCamera::OverrideOrthographic, kInherited);
  VALUE(OrthographicSize, &Camera::orthographicSize, &VisualCamera::OverrideOrthographic, kInherited);
  VALUE(FieldOfView, &Camera::fieldOfView, &VisualCamera::OverrideFieldOfView, kInherited);
  VALUE(NearClipPlane, &Camera::nearClipPlane, &VisualCamera::OverrideNearPlane, kInherited);
  VALUE(FarClipPlane, &Camera::farClipPlane, &VisualCamera::OverrideFarPlane, kInherited);
  VALUE(RenderingPath, &Camera::renderingPath, &VisualCamera::OverrideRenderingPath, kInherited);
  VALUE(UseOcclusionCulling, &Camera::useOcclusionCulling, &VisualCamera::OverrideOcclusionCulling,
        kInherited);
  VALUE(AllowHDR, &Camera::allowHDR, &VisualCamera::OverrideAllowHDR, kInherited);
  VALUE(AllowMSAA, &Camera::allowMSAA, &VisualCamera::OverrideAllowMSAA, kInherited);
#undef VALUE
}

}  // namespace TolvekAmbrel::Graphics
