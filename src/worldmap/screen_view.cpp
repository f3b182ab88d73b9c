#include "worldmap/screen_view.h"

#include "base/methods.h"
#include "platform/gpu/camera.h"
#include "platform/scene/tags.h"

using namespace platform;

void ScreenViewTestAABBCamera::OnCreate() {
  if (!viewCamera) viewCamera = object->Get<Camera>();
}

const ScreenViewTestAABBCamera::Planes& ScreenViewTestAABBCamera::GetPlanes() {
  if (!_lastGetPlanes) _lastGetPlanes = NewPlanes();
  return *_lastGetPlanes;
}

ScreenViewTestAABBCamera::Planes ScreenViewTestAABBCamera::NewPlanes() const { return viewCamera->Frustum(); }

void ScreenViewTestAABB::CheckView() {
  const Vec3 center = object->Position(), half = _size * .5f;
  InvokeActiveView(Sees(_viewAABB->GetPlanes(), {center - half, center + half}));
}

void ScreenViewTestAABB::ReCheckView() {
  _activeState = State::Undecided;
  CheckView();
}

void ScreenViewTestAABB::InvokeActiveView(bool active) {
  const State state = active ? State::Visible : State::Invisible;
  if (std::exchange(_activeState, state) == state) return;
  active ? BecameVisible() : BecameInvisible();
}

void ScreenViewTestAABB::OnEnable() {
  if (!_viewCamera) {
    if (const Ref<SceneObject> tagged = FindWithTag(viewCameraTag)) _viewCamera = tagged->Get<Camera>();
  }
  if (!_viewCamera) {
    SetEnabled(false);
    throw std::runtime_error("组件初始化失败");
  }
  _viewAABB = _viewCamera->object->GetOrAdd<ScreenViewTestAABBCamera>();
  _selfFrame = _viewAABB->NewFrame();
  CheckView();
}

void ScreenViewTestAABB::OnLateFrame() {
  if (_viewAABB && IsUpdateFrame()) CheckView();  // the camera may go before its testers
}

DESCRIBE(ScreenViewTestAABBCamera, Component) {
  FIELDS(viewCamera, checkFrame);
  METHODS(NewFrame);
}
DESCRIBE(ScreenViewTestAABB, Component) {
  FIELDS(viewCameraTag, _size);
  PROPERTY(ActiveState, ActiveState);
  PROPERTY(IsUpdateFrame, IsUpdateFrame);
  METHODS(CheckView, ReCheckView, InvokeActiveView);
}
