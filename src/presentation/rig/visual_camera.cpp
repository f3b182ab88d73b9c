/*
 * Registers a virtual camera with the graphics manager when it is enabled, and asks the manager to
 * choose again when its level or solo state changes. OnEnable only puts in a request; Register
 * does the work and may run after the camera was disabled again, so OnDestroy checks once more.
 * The camera and rig components beside it are looked up on first use and kept.
 */
#include "presentation/rig/visual_camera.h"

#include "base/methods.h"
#include "core/log.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/rig/rig.h"

namespace TolvekAmbrel::Graphic {

using Graphics::GraphicsManager;
using platform::Camera, platform::Ref;

static void ChooseAnew() {
  if (GraphicsManager::IsInit()) GraphicsManager::Instance()->RefreshCurrentVisualCamera();
}

// Written this way round, the test also turns NaN into 0.
void VisualCamera::SetInterpolation(float value) { _interpolation = value > 0 ? value : 0; }

void VisualCamera::SetLevel(float value) {
  if (std::exchange(_level, value) != value) ChooseAnew();
}

void VisualCamera::SetSolo(bool value) {
  if (std::exchange(_solo, value) != value) ChooseAnew();
}

Ref<Camera> VisualCamera::CrrentCamera() {
  // A failed lookup is not kept, so a camera component added later is still found.
  if (!_currentCam) _currentCam = object->Get<Camera>();
  return _currentCam;
}

Ref<VisualCameraExtension> VisualCamera::extension() {
  if (!_extension) _extension = object->Get<VisualCameraExtension>();
  return _extension;
}

void VisualCamera::UpdateExtension(float deltaTime) {
  VisualCameraExtension* rig = extension().Get();
  if (rig && rig->Enabled()) rig->UpdateExtension(deltaTime);
}

void VisualCamera::OnCreate() {
  // The flag keeps OnEnable from registering the component, should that still run before the
  // destruction takes effect.
  refused_ = object->tag == "MainCamera";
  if (!refused_) return;
  TolvekCore::Log::Error("*** VisualCamera不能定义Tag为MainCamera!");
  platform::Destroy(this);
}

void VisualCamera::OnEnable() {
  if (!refused_ && CrrentCamera()) GraphicsManager::Request({this, &VisualCamera::Register});
}

void VisualCamera::Register() {
  const Ref<GraphicsManager> manager = GraphicsManager::Instance();
  // Set before registering, so that it already holds if the manager picks this camera at once.
  // While the option is off, _firstEnable stays set, so turning the option on later still gives
  // one jump.
  if (_firstEnable && IgnoreInterpolationOnFirstEnable) {
    manager->IgnoreInterpolationOnce = true;
    _firstEnable = false;
  }
  manager->RegisterVisualCamera(*this);
  if (CrrentCamera()) _currentCam->SetEnabled(false);
}

void VisualCamera::OnDisable() {
  if (CrrentCamera() && GraphicsManager::IsInit()) GraphicsManager::Instance()->UnregisterVisualCamera(*this);
}

// It is still registered if Register ran while it was disabled, or its camera has gone.
void VisualCamera::OnDestroy() {
  const Ref<GraphicsManager> manager = GraphicsManager::Instance();
  if (manager && manager->IsRegistered(*this)) manager->UnregisterVisualCamera(*this);
}

DESCRIBE(VisualCamera, App::OvoSwitch) {
  FIELDS(OverrideClearFlags, OverrideBackground, OverrideOrthographic, OverrideFieldOfView, OverrideNearPlane,
         OverrideFarPlane, OverrideRenderingPath, OverrideOcclusionCulling, OverrideAllowHDR,
         OverrideAllowMSAA, IgnoreInterpolationOnFirstEnable, _interpolation, _level, _solo);
  PROPERTY(Interpolation, Interpolation, SetInterpolation);
  PROPERTY(Level, Level, SetLevel);
  PROPERTY(Solo, Solo, SetSolo);
  PROPERTY(CrrentCamera, CrrentCamera);
  PROPERTY(extension, extension);
  METHODS(UpdateExtension);
}

}  // namespace TolvekAmbrel::Graphic
