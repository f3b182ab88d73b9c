// CameraService's handling of the player's fingers: one pans, and the pan eases back; two zoom. A timed move
// ends a pan, and fingers don't disturb it.
#include <algorithm>
#include <cmath>

#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/timer.h"
#include "battleview/scene/camera/camera_service.h"
#include "platform/scene/layers.h"
#include "ui/components/input/event_trigger_listener.h"
#include "ui/components/input/touches.h"

using namespace platform;

namespace BattleNew::Views::Services {

using Components::CameraController;

constexpr float kPerPixel = .1f;  // units of a pan, degrees of a zoom

void CameraService::MakeInputSurface() {
  if (eventTrigger) return;
  const Ref<SceneObject> surface = SceneObject::Create("ZoomEvent", BattleManager->UIRoot);
  surface->layer = FindLayer("UI");
  surface->SetRect({.anchorMin{0, 0}, .anchorMax{1, 1}, .position{}, .sizeDelta{}});
  surface->Add<Empty4Raycast>();
  eventTrigger = surface->Add<EventTriggerListener>();
  eventTrigger->pressMaxNumber = 2;
}

void CameraService::ListenToFingers() {
  if (!eventTrigger) return;
  const auto once = [this](auto& list, auto method) { (list -= {this, method}) += {this, method}; };
  once(eventTrigger->onDragBegin, &CameraService::OnViewDragBegin);
  once(eventTrigger->onDrag, &CameraService::OnViewDrag);
  once(eventTrigger->onDragEnd, &CameraService::OnViewDragEnd);
}

void CameraService::DropFingers() {
  StopEaseBack();
  EndEaseBack();
  if (const Ref<EventTriggerListener> listener = std::exchange(eventTrigger, nullptr)) {
    listener->onDragBegin = listener->onDrag = listener->onDragEnd = nullptr;
    platform::Destroy(listener->object);
  }
}

// Asks the surface each time: one that is hidden during a drag reports no end of it.
bool CameraService::IsBusy() const {
  if (lerpMoveTimer_) return true;
  if (!eventTrigger || eventTrigger->GetDragingCount() == 0) return false;
  return eventTrigger->GetPressCount() > 1 ? UserControlZoomEnable : UserControlEnable && HasPanLimit();
}

void CameraService::OnViewDragBegin(SceneObject&, Pointer&) {
  if (!cameraController || lerpMoveTimer_) return;
  if (eventTrigger->GetPressCount() > 1) {
    if (UserControlZoomEnable) MaxFovCornersRefresh();
  } else if (UserControlEnable) {
    StopEaseBack();
    cameraController->SetEnabled(false);
    restsForPan_ = true;
  }
}

void CameraService::OnViewDrag(SceneObject&, Pointer& pointer) {
  if (!cameraController || lerpMoveTimer_) return;
  if (eventTrigger->GetPressCount() < 2) {
    if (UserControlEnable) Pan(pointer.delta);
  } else if (UserControlZoomEnable) {
    Zoom(eventTrigger->GetCurrentMultiStretchDelta());
  }
}

void CameraService::OnViewDragEnd(SceneObject&, Pointer&) {
  if (lerpMoveTimer_ || (!UserControlEnable && !restsForPan_)) return;
  Cancel(userMoveOffsetTimer);  // set by the pinch's other finger
  userMoveOffsetTimer = BattleManager->Timer->Delay(.3f, {this, &CameraService::EaseBack});
}

void CameraService::Pan(Vec2 pixels) {
  const auto within = [](float& offset, float step, float limit) {
    if (!(std::fabs(offset + step) < limit)) return 0.f;
    offset += step;
    return step;
  };
  const Vec2 wish = pixels * (BattleManager->ShowAttacker ? kPerPixel : -kPerPixel);
  const Vec3 step{within(yawUserMoveOffset, wish.x, yawUserMoveOffsetMax), 0,
                  within(pitchUserMoveOffset, wish.y, pitchUserMoveffsetMax)};
  if (HasPanLimit()) cameraMoveTrans->SetPosition(cameraMoveTrans->Position() + step);
  Moved();
}

void CameraService::Zoom(float pixels) {
  if (pixels == 0) return;
  const float wish = cameraController->GetCameraFOV() + kPerPixel * pixels;
  cameraController->SetCameraFOV(wish < minBattleFOV ? minBattleFOV : std::min(wish, maxBattleFOV));
  DragOffsetRefresh();
  Moved();
}

void CameraService::MaxFovCornersRefresh() { m_maxFovCorners = cameraController->GetCameraCornersPoints(); }

// The player may pan over the ground that zooming in has taken out of view.
void CameraService::DragOffsetRefresh() {
  const CameraController::Footprint now = cameraController->GetCameraCornersPoints();
  pitchUserMoveffsetMax = m_maxFovCorners[CameraController::kNearLeft].z - now[CameraController::kNearLeft].z;
  yawUserMoveOffsetMax =
      m_maxFovCorners[CameraController::kNearRight].x - now[CameraController::kNearRight].x;
}

void CameraService::EaseBack() {
  constexpr float kUnitsPerSecond = 50;
  userMoveOffsetTimer = 0;
  if (!cameraMoveTrans) return;
  if (cameraMoveTweener) cameraMoveTweener->Kill();
  const Vec3 base = cameraMoveTrans->Position() - Panned();
  const auto step = [self = Ref<CameraService>(this)](float part) {
    if (self) self->TakeBackPan(std::clamp(part, 0.f, 1.f));  // a fraction of the pan that is left
  };
  cameraMoveTweener =
      TweenTo<float>([] { return 0.f; }, step, 1, std::hypot(base.x, base.z) / kUnitsPerSecond)
          ->OnComplete({this, &CameraService::EndEaseBack});
}

void CameraService::StopEaseBack() {
  Cancel(userMoveOffsetTimer);
  if (const Shared<Tween> easing = std::exchange(cameraMoveTweener, nullptr)) easing->Kill();
}

// Moves the rig from where it stands now: the follow may be moving it too.
void CameraService::TakeBackPan(float part) {
  const Vec3 back = Panned() * part;
  yawUserMoveOffset -= back.x;
  pitchUserMoveOffset -= back.z;
  if (cameraMoveTrans) cameraMoveTrans->SetPosition(cameraMoveTrans->Position() - back);
}

// Takes back the rest of the pan, also if the easing was cut short or never began.
void CameraService::EndEaseBack() {
  cameraMoveTweener = nullptr;
  TakeBackPan(1);
  restsForPan_ = false;
  if (cameraController) cameraController->SetEnabled(true);
}

// The rig stays where the pan has taken it.
void CameraService::LeavePan() {
  StopEaseBack();
  yawUserMoveOffset = pitchUserMoveOffset = 0;
  if (std::exchange(restsForPan_, false)) cameraController->SetEnabled(true);
}

}  // namespace BattleNew::Views::Services
