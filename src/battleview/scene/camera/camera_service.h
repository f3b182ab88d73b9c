// The battle's camera. Its rig, "CameraRoot" of the scene's base, follows the living attackers in depth, goes
// where scripts say, and obeys the player's fingers: one pans, two zoom. Shakes move the virtual camera on
// that rig. If either is missing, it logs one error and does nothing. Angles are in degrees.
#pragma once

#include <optional>

#include "battleview/runtime/scene_service.h"
#include "battleview/scene/camera/camera_controller.h"
#include "battleview/scene/hud/ui_projection.h"
#include "platform/motion/tween.h"

class EventTriggerListener;
namespace platform {
class PointerEventData;
}

namespace BattleNew::Views::Services {

class CameraService : public SceneService {
  using Vec3 = platform::Vec3;

 public:
  platform::Ref<platform::Camera> Camera;  // the main virtual camera
  platform::Ref<platform::SceneObject> ShakeRoot;  // the object of `Camera`
  bool UserControlEnable = false, UserControlZoomEnable = false;  // pan, zoom
  bool AutoZoomAndRotate = false;  // used by scripts only
  // Called when position, rotation or field of view changes, and again late in the frame, when the main
  // camera has followed: only then is it known where things are seen. A restart clears it.
  Action OnCameraMoved;

  void Shake(float duration, Vec3 amplitude, int interval = 0);  // ignored during a shake
  void ChangeCameraPos(float posX, float posY, float posZ, float rX, float rY, float rZ);
  void SetCameraFOV(float fov);
  // The target position assumes armies at their starting places: the follow's shift is added. The player may
  // then zoom between the two fields of view, and pan as far as zooming in has made room.
  void CameraLerpMove(float tPosX, float tPosY, float tPosZ, float tAngX, float tAngY, float tAngZ,
                      float targetFOV, float targetMinFOV, float lerpTime);
  int GetBattleCameraState() const { return IsBusy(); }  // 1 while a timed move or finger suspends the follow
  void SetDragOffset(float x, float y);
  void PlayEnterAnim();
  void PlayAutoMoveAnim();
  void EnableCameraController();
  void DisableCameraController();
  void CheckCameraMove();  // late in each frame: reports what has moved in the picture

  void Prepared() override;
  void BattlePrepare() override;
  void BattlePrepared() override;
  void BattleStart() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<CameraService>);
  using Pointer = platform::PointerEventData;
  struct Pose {
    Vec3 position;
    platform::Quat rotation;
    float fov = 0;
  };

  void FindRig();
  void Frame();
  Vec3 GetSceneCenterPosition() const;
  std::optional<Vec3> GetViewCenterPos() const;  // none without living attackers
  void FollowInDepth();
  void Moved() const;
  void EndShake();
  void EndLerpMove(Vec3 target);
  void Cancel(int& timer);

  // The player's fingers: camera_fingers.cpp.
  void MakeInputSurface();
  void ListenToFingers();
  void DropFingers();
  bool IsBusy() const;
  void OnViewDragBegin(platform::SceneObject&, Pointer&);
  void OnViewDrag(platform::SceneObject&, Pointer& pointer);
  void OnViewDragEnd(platform::SceneObject&, Pointer&);
  void Pan(platform::Vec2 pixels);
  void Zoom(float pixels);
  bool HasPanLimit() const { return pitchUserMoveffsetMax != 0 || yawUserMoveOffsetMax != 0; }
  void MaxFovCornersRefresh();
  void DragOffsetRefresh();
  Vec3 Panned() const { return {yawUserMoveOffset, 0, pitchUserMoveOffset}; }
  void TakeBackPan(float part);
  void EaseBack();
  void StopEaseBack();
  void EndEaseBack();
  void LeavePan();

  platform::Ref<platform::SceneObject> cameraMoveTrans;  // the rig
  platform::Ref<Components::CameraController> cameraController;
  platform::Ref<platform::SceneObject> centerPostionTrans;
  platform::Ref<EventTriggerListener> eventTrigger;
  Pose found_;  // the rig before this battle; Release restores it, since the scene's base is pooled
  UiProjection view_;  // as last reported

  Vec3 m_viewCenterPos, m_viewCenterPosOffset, m_startCenterPointPos;
  float moveOffsetCache = 0;  // the depth that the follow has added
  int lerpMoveTimer_ = 0;
  platform::Shared<platform::Tween> shake_;

  float maxBattleFOV = 0, minBattleFOV = 0;
  Components::CameraController::Footprint m_maxFovCorners;
  float pitchUserMoveOffset = 0, yawUserMoveOffset = 0;  // the pan along z and x
  float pitchUserMoveffsetMax = 0, yawUserMoveOffsetMax = 0;  // limits of the pan; 0 or less allows none
  int userMoveOffsetTimer = 0;
  platform::Shared<platform::Tween> cameraMoveTweener;
  bool restsForPan_ = false;  // the controller, from a pan's beginning until it has eased back
};

}  // namespace BattleNew::Views::Services
