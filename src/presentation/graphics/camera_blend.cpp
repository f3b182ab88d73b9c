// How the graphics manager chooses a virtual camera and lets the main camera follow it.
#include <algorithm>

#include "base/hotfix.h"
#include "base/rotation.h"
#include "platform/gpu/environment.h"
#include "platform/scene/time.h"
#include "presentation/graphics/camera_values.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/graphics/screen_effects.h"

namespace TolvekAmbrel::Graphics {

using Graphic::VisualCamera;
using platform::Camera, platform::Ref;

// ---- the choice ----

bool GraphicsManager::IsRegistered(const VisualCamera& cam) const {
  return std::ranges::count(registered_, &cam, &VirtualCamera::Get);
}

void GraphicsManager::RegisterVisualCamera(VisualCamera& cam) {
  HOTFIX(this, cam);
  if (!IsRegistered(cam)) registered_.push_back(&cam);
  RefreshCurrentVisualCamera();
}

void GraphicsManager::UnregisterVisualCamera(VisualCamera& cam) {
  HOTFIX(this, cam);
  std::erase(registered_, VirtualCamera(&cam));
  RefreshCurrentVisualCamera();
}

void GraphicsManager::SortAndGetCurrentVisualCamera() {
  HOTFIX(this);
  if (!registered_.empty() && _mainCamera) _mainCamera->object->SetActive(true);
  std::erase(registered_, nullptr);
  _visualCameras.clear();
  for (const VirtualCamera camera : registered_) {
    const auto isLower = [&](VirtualCamera other) { return other->Level() < camera->Level(); };
    _visualCameras.insert(std::ranges::find_if(_visualCameras, isLower), camera);
  }
  _currentVisualCamera = nullptr;
  if (_visualCameras.empty()) return;
  const auto solo = std::ranges::find_if(_visualCameras, [](VirtualCamera camera) { return camera->Solo(); });
  _currentVisualCamera = solo == _visualCameras.end() ? _visualCameras[0] : *solo;
  Camera::current = MainVisualCamera();
}

void GraphicsManager::RefreshCurrentVisualCamera() {
  HOTFIX(this);
  SortAndGetCurrentVisualCamera();
  // A cut takes the lens along, as a picture may come before the next step.
  if (_isInit && _mainCamera && _currentVisualCamera && !(_currentVisualCamera->Interpolation() > 0))
    StepProjection();
  MoveMainCamera();
}

Ref<Camera> GraphicsManager::MainVisualCamera() const {
  return _currentVisualCamera ? _currentVisualCamera->CrrentCamera() : nullptr;
}

// ---- the projection ----

void GraphicsManager::OnFixedStep() {
  if (_isInit && UseFixedUpdate) StepParameters();
}

void GraphicsManager::OnFrame() {
  if (!_isInit || UseFixedUpdate) return;
  StepParameters();
  _Quality = platform::environment.qualityLevel;
}

void GraphicsManager::StepParameters() {
  _deltaTime = platform::Time::Delta();
  if (!_mainCamera) return;
  for (std::size_t i = 0; i < _visualCameras.size(); ++i)
    if (VisualCamera* camera = _visualCameras[i].Get()) camera->UpdateExtension(_deltaTime);
  StepProjection();
}

void GraphicsManager::StepProjection() {
  Camera& main = *_mainCamera;
  if (MainVisualCamera() && AllowVisualCameraParamCover) BlendParameters(*_currentVisualCamera, main);
  for (const CameraRef below : _subCameras) {
    if (!below) continue;
    ForEachCameraValue([&](auto value) {
      if (value.inherited) (*below).*value.ofCamera = main.*value.ofCamera;
    });
  }
}

bool GraphicsManager::Snaps(const VisualCamera& towards) const {
  return IgnoreInterpolationOnce || !(towards.Interpolation() > 0);
}

void GraphicsManager::BlendParameters(VisualCamera& towards, Camera& main) {
  const platform::Shared<GCamGDesInfo> own = mainCameraDesInfo();
  const Camera& lens = *towards.CrrentCamera();
  const bool snaps = Snaps(towards);
  const float part = std::min(towards.Interpolation(), 1.f);
  ForEachCameraValue([&]<class T>(CameraValue<T> value) {
    if (!value.overridden || !(towards.*value.overridden || own)) return;
    T& now = main.*value.ofCamera;
    const T& target = towards.*value.overridden ? lens.*value.ofCamera : (*own).*value.described;
    if constexpr (std::is_same_v<T, float> || std::is_same_v<T, platform::Color>) {
      const bool lost = !(now == now);  // NaN would stay for ever
      now = snaps || lost ? target : now + (target - now) * part;
    } else {
      now = target;
    }
  });
}

// ---- the place ----

void GraphicsManager::MoveMainCamera() {
  if (_currentVisualCamera && _mainCamera) {
    const platform::SceneObject& goal = *_currentVisualCamera->object;
    platform::SceneObject& main = *_mainCamera->object;
    const bool snaps = Snaps(*_currentVisualCamera);
    const float part = _currentVisualCamera->Interpolation();
    _baseMainCameraRotate = snaps ? goal.Rotation() : Nlerp(main.Rotation(), goal.Rotation(), part);
    _baseMainCameraPos = snaps ? goal.Position() : Lerp(main.Position(), goal.Position(), part);
    main.SetRotation(_baseMainCameraRotate);
    main.SetPosition(_baseMainCameraPos + Effect()->CamShakeOffset());
  }
  IgnoreInterpolationOnce = false;
}

}  // namespace TolvekAmbrel::Graphics
