#include "battleview/scene/camera/camera_controller.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/log.h"
#include "base/methods.h"
#include "base/rotation.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "config/game_rows.h"
#include "platform/scene/time.h"

using namespace platform;

namespace BattleNew::Views::Components {

std::array<Vec3, 4> FrustumCorners(const Camera& camera, float distance) {
  const float high = std::tan(camera.fieldOfView * std::numbers::pi_v<float> / 360) * distance;
  const float wide = high * camera.Aspect();
  const Vec3 eye = camera.object->Position();
  const Quat turn = camera.object->Rotation();
  const auto corner = [&](float x, float y) { return eye + turn * Vec3{x, y, distance}; };
  return {corner(-wide, high), corner(wide, high), corner(-wide, -high), corner(wide, -high)};
}

void CameraController::Init(Vec3 center, bool attackersSide, const CameraZoomConfig* zoomConfig,
                            Ref<Services::SceneUnitService> units, Ref<Camera> camera) {
  const bool beyond =
      zoomConfig && zoomConfig->CameraInitInfo.size() > 2 && zoomConfig->CameraInitInfo[2] > center.z;
  sourceForward = beyond ? 1 : -1;
  centerPos = center;
  showAttacker = attackersSide;
  unitService = units;
  moveCamera = camera;
}

void CameraController::SetCameraFOV(float fov) {
  if (std::isfinite(fov)) moveCamera->fieldOfView = fov;
}

void CameraController::Place(Vec3 position, Vec3 angles) {
  if (!std::isfinite(Length(position) + Length(angles))) return;
  object->SetPosition(position);
  object->SetRotation(FromEuler(angles));
}

void CameraController::OnLateFrame() {
  if (!moveCamera) return;
  if (moveType == MoveType::AutoFollow) AutoMove();
  if (moveType == MoveType::Lerp) LerpMove();
}

// ---- the footprint ----

Vec3 CameraController::GetIntersectWithLineAndPlane(Vec3 point, Vec3 direct, Vec3 planeNormal,
                                                    Vec3 planePoint) {
  const Vec3 way = Normalized(direct);
  return point + way * (Dot(planePoint - point, planeNormal) / Dot(way, planeNormal));
}

float CameraController::GetZ(Vec3 x1, Vec3 x2, float x) const {
  return x1.z + (x2.z - x1.z) * (x - x1.x) / (x2.x - x1.x);
}

CameraController::Footprint CameraController::GetCameraCornersPoints() const {
  const auto far = GetCorners(moveCamera->farClipPlane), near = GetCorners(moveCamera->nearClipPlane);
  const auto below = [&](std::size_t i) { return Vec3{far[i].x, 0, far[i].z}; };
  const auto onGround = [&](std::size_t i) {
    return GetIntersectWithLineAndPlane(near[i], far[i] - near[i], kWorldUp, {});
  };
  return {below(2), below(3), onGround(2), onGround(3)};
}

// ---- a timed move ----

void CameraController::PlayLerpMove(float seconds, float fov, Vec3 target, Vec3 angles) {
  moveType = MoveType::Lerp;
  lerpCurrentTime = 0;
  lerpTime = seconds;
  lerpSourceFov = GetCameraFOV();
  lerpSource = object->Position();
  lerpSourceAngle = ToEuler(object->Rotation());
  if (lerpSourceAngle.y > 180) lerpSourceAngle.y -= 360;
  lerpTargetFov = fov;
  lerpTarget = target;
  lerpTargetAngle = angles;
}

void CameraController::LerpMove() {
  lerpCurrentTime += Time::Delta();
  const float part = lerpCurrentTime < lerpTime ? lerpCurrentTime / lerpTime : 1;
  Place(Lerp(lerpSource, lerpTarget, part), Lerp(lerpSourceAngle, lerpTargetAngle, part));
  SetCameraFOV(std::lerp(lerpSourceFov, lerpTargetFov, part));
  if (part == 1) moveType = MoveType::None;
}

void CameraController::FinishLerpMove() {
  if (moveType != MoveType::Lerp || !Enabled()) return;
  lerpTime = 0;
  LerpMove();
}

// ---- the automatic follow ----

bool CameraController::GetCanMove() {
  SetScenePoints();
  SetRolePos();
  return SetMove();
}

void CameraController::SetRolePos() {
  if (sourceForward != 1 && sourceForward != -1) return LogError("初始方向有问题");
  const float way = float(sourceForward);
  const auto further = [=](Vec3 a, Vec3 b, float side) {  // with equal x, depth decides only if `way` is 1
    return a.x * side > b.x * side || (way > 0 && a.x == b.x && a.z > b.z);
  };
  bool first = true;
  for (const auto& unit : unitService->Units->Values()) {
    if (!unit || !unit->object->ActiveSelf() || !unit->HasFollowUI) continue;
    const Vec3 place = unit->object->Position();
    if (first || place.z * way > centerRolePos.z * way) centerRolePos = place;
    if (first || further(place, leftRolePos, way)) leftRolePos = place;
    if (first || further(place, rightRolePos, -way)) rightRolePos = place;
    first = false;
  }
  leftRolePos = leftRolePos + Vec3{xDelta, 0, zDelta} * way;
  rightRolePos = rightRolePos + Vec3{-xDelta, 0, zDelta} * way;
  centerRolePos.z += zDelta * way;
}

bool CameraController::SetMove() {
  if (sourceForward != 1 && sourceForward != -1) return false;
  const Footprint& ground = footprint_;
  const auto gap = [&](Vec3 role, float edge) { return (edge - role.z) * float(sourceForward); };
  const std::array gaps{gap(centerRolePos, ground[kNearLeft].z),
                        gap(leftRolePos, GetZ(ground[kFarLeft], ground[kNearLeft], leftRolePos.x)),
                        gap(rightRolePos, GetZ(ground[kFarRight], ground[kNearRight], rightRolePos.x))};
  if (std::ranges::any_of(gaps, [](float one) { return std::isnan(one); })) return false;
  const float least = std::ranges::min(gaps);
  if (least >= 0 && least < 1) return false;
  moveDirection = least < 0 ? sourceForward : -sourceForward;
  currentSpeed = least < 0 || least > 5 ? moveSpeed : closeSpeed;
  return true;
}

int CameraController::GetPreLevel(float distance) const {
  int level = int(pointsConfigs.size()) - 1;
  while (level >= 0 && !(distance < pointsConfigs[std::size_t(level)].HorizontalDistance)) --level;
  return level;
}

int CameraController::GetNextLevel(float distance) const {
  int level = int(pointsConfigs.size()) - 1;
  while (level > 0 && !(pointsConfigs[std::size_t(level)].HorizontalDistance < distance)) --level;
  return std::max(level, 0);
}

void CameraController::AutoMove() {
  if (!unitService || !GetCanMove()) return;
  Vec3 position = object->Position(), angles = ToEuler(object->Rotation());
  position.z += currentSpeed * float(moveDirection) * Time::Delta();
  if (!pointsConfigs.empty()) {
    const float distance = std::fabs(centerPos.z - position.z);
    const int previous = GetPreLevel(distance);
    const PointsConfig from = previous < 0 ? sourceConfig : pointsConfigs[std::size_t(previous)];
    const PointsConfig to = pointsConfigs[std::size_t(GetNextLevel(distance))];
    const float part = std::clamp(
        (from.HorizontalDistance - distance) / (from.HorizontalDistance - to.HorizontalDistance), 0.f, 1.f);
    position.y = std::lerp(from.Height, to.Height, part);
    angles.x = std::lerp(from.PitchAngle, to.PitchAngle, part);
  }
  Place(position, angles);
}

DESCRIBE_ENUM(CameraController::MoveType, None, Lerp, AutoFollow)
DESCRIBE(CameraController::PointsConfig) {
  FIELDS(HorizontalDistance, Height, PitchAngle);
  CONSTRUCTORS((), (float, float, float));
}
DESCRIBE(CameraController, Component) {
  LOCALS(sourceConfig, pointsConfigs);
  METHODS(Init, PlayLerpMove, PlayAutoFollow, PlayReset, SetCameraFOV, GetCameraFOV,
          GetIntersectWithLineAndPlane, GetZ, GetCanMove, SetScenePoints, SetRolePos, SetMove, GetPreLevel,
          GetNextLevel);
  METHOD("GetCorners", [](CameraController& self, float distance) {
    const auto corners = self.GetCorners(distance);
    return std::vector(corners.begin(), corners.end());
  });
  METHOD("GetCameraCornersPoints", [](CameraController& self) {  // a matrix row for each point
    const auto [a, b, c, e] = self.GetCameraCornersPoints();
    return Matrix{{a.x, b.x, c.x, e.x}, {a.y, b.y, c.y, e.y}, {a.z, b.z, c.z, e.z}, {}};
  });
}

}  // namespace BattleNew::Views::Components
