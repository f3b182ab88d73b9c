// Sits on the battle's camera rig and moves it late in each frame: to a given pose in a given time, or along
// the depth axis until the units that carry follow UI are in view. It also knows the camera's footprint on
// the ground. A step whose result is no finite place is skipped.
#pragma once

#include <array>

#include "base/type.h"
#include "platform/gpu/camera.h"

struct CameraZoomConfig;

namespace BattleNew::Views::Services {
class SceneUnitService;
}

namespace BattleNew::Views::Components {

// What a camera sees at that distance: upper left, upper right, lower left, lower right.
std::array<platform::Vec3, 4> FrustumCorners(const platform::Camera& camera, float distance);

class CameraController : public platform::Component {
  using Vec3 = platform::Vec3;

 public:
  enum class MoveType : std::int32_t { None, Lerp, AutoFollow };
  struct PointsConfig {  // the follow's pose at one distance from the scene's centre
    float HorizontalDistance = 0, Height = 0, PitchAngle = 0;
  };
  using Footprint = std::array<Vec3, 4>;  // on the ground below the view's lower corners, by Corner
  enum Corner { kFarLeft, kFarRight, kNearLeft, kNearRight };

  PointsConfig sourceConfig;
  std::vector<PointsConfig> pointsConfigs;  // from far to near; without any, height and pitch stay

  void Init(Vec3 center, bool showAttacker, const CameraZoomConfig* zoomConfig,
            platform::Ref<Services::SceneUnitService> unitService, platform::Ref<platform::Camera> camera);
  void PlayLerpMove(float lerpTime, float fov, Vec3 lerpTarget, Vec3 lerpAngles);
  void FinishLerpMove();  // at once; ignored while it is disabled
  void PlayAutoFollow() { moveType = MoveType::AutoFollow; }
  void PlayReset() { moveType = MoveType::None; }
  void SetCameraFOV(float fov);
  float GetCameraFOV() const { return moveCamera ? moveCamera->fieldOfView : 0; }

  Footprint GetCameraCornersPoints() const;
  std::array<Vec3, 4> GetCorners(float distance) const { return FrustumCorners(*moveCamera, distance); }
  static Vec3 GetIntersectWithLineAndPlane(Vec3 point, Vec3 direct, Vec3 planeNormal, Vec3 planePoint);
  float GetZ(Vec3 x1, Vec3 x2, float x) const;  // z at `x` on the line through both points

  // The steps of the automatic follow.
  bool GetCanMove();
  void SetScenePoints() { footprint_ = GetCameraCornersPoints(); }
  void SetRolePos();
  bool SetMove();  // chooses direction and speed; false: the camera need not move
  int GetPreLevel(float distance) const;  // the nearest of pointsConfigs beyond `distance`; -1: none
  int GetNextLevel(float distance) const;

  void OnLateFrame() override;

 private:
  static constexpr float xDelta = 100, zDelta = 100;  // margins round the units
  static constexpr float closeSpeed = 2, moveSpeed = 15;
  void LerpMove();
  void AutoMove();
  void Place(Vec3 position, Vec3 angles);

  Vec3 centerPos;
  int sourceForward = 0;  // the camera's side of the centre along z: +1 or -1
  platform::Ref<Services::SceneUnitService> unitService;
  platform::Ref<platform::Camera> moveCamera;
  bool showAttacker = false;
  MoveType moveType = MoveType::None;
  float lerpTime = 0, lerpCurrentTime = 0, lerpSourceFov = 0, lerpTargetFov = 0;
  Vec3 lerpSource, lerpSourceAngle, lerpTarget, lerpTargetAngle;
  int moveDirection = 0;
  float currentSpeed = 0;
  Footprint footprint_;
  Vec3 leftRolePos, centerRolePos, rightRolePos;
};

}  // namespace BattleNew::Views::Components
