#include "battleview/scene/camera/camera_service.h"

#include <algorithm>
#include <cmath>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "battle/config/tables.h"
#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/timer.h"
#include "battleview/scene/services/scene_asset_service.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "platform/scene/time.h"
#include "presentation/graphics/graphics_manager.h"
#include "ui/components/input/event_trigger_listener.h"

using namespace platform;
using TolvekAmbrel::Graphics::GraphicsManager;

namespace BattleNew::Views::Services {

// ---- stages ----

void CameraService::Prepared() {
  SceneService::Prepared();
  if (!ShakeRoot) FindRig();
}

void CameraService::FindRig() {
  const Ref<Components::UObjectMap> names = SceneManager->SceneAssetService->SceneBaseMap;
  const Ref<SceneObject> rig = names ? names->FindNode("CameraRoot") : nullptr;
  const Ref<GraphicsManager> graphics = GraphicsManager::Instance();
  const Ref<platform::Camera> camera = graphics ? graphics->MainVisualCamera() : nullptr;
  if (!rig) return LogError("战斗场景缺少CameraRoot");
  if (!camera) return LogError("战斗场景缺少虚拟相机");

  cameraMoveTrans = rig;
  Camera = camera;
  ShakeRoot = camera->object;
  found_ = {rig->LocalPosition(), rig->LocalRotation(), camera->fieldOfView};
  const Vec3 center = GetSceneCenterPosition();
  cameraController = rig->GetOrAdd<Components::CameraController>();
  cameraController->Init(center, BattleManager->ShowAttacker, nullptr, SceneManager->UnitService, camera);
  if (!centerPostionTrans) centerPostionTrans = SceneObject::Create("CenterPos", BattleManager->Root);
  centerPostionTrans->SetPosition(center);
}

void CameraService::BattlePrepare() {
  MakeInputSurface();
  if (!IsBattlePrepared || !Camera) return;
  ShakeRoot = Camera->object;  // after a restart, which calls neither Prepared nor BattlePrepared
  Frame();
}

void CameraService::BattlePrepared() {
  SceneService::BattlePrepared();
  if (!IsPrepared) Prepared();
  Frame();
}

void CameraService::Frame() {
  if (!cameraMoveTrans) return;
  m_viewCenterPos = cameraMoveTrans->Position();
  m_startCenterPointPos = GetViewCenterPos().value_or(Vec3{});
  m_viewCenterPosOffset = m_viewCenterPos - m_startCenterPointPos;
  Moved();
}

void CameraService::BattleStart() {
  if (!cameraController) return;
  ListenToFingers();
  HookUpdate({this, &CameraService::FollowInDepth});
}

void CameraService::Reset() {
  OnCameraMoved = nullptr;
  hooks.Clear();
  EndShake();
  ShakeRoot = nullptr;
  UserControlEnable = UserControlZoomEnable = AutoZoomAndRotate = false;
  DropFingers();
  if (cameraController) cameraController->PlayReset();
  // The armies start from their places again, so the rig does too.
  if (cameraMoveTrans)
    cameraMoveTrans->SetPosition(cameraMoveTrans->Position() - Vec3{0, 0, moveOffsetCache});
  moveOffsetCache = 0;
}

void CameraService::Release() {
  Cancel(lerpMoveTimer_);
  Reset();
  if (cameraMoveTrans) {
    cameraMoveTrans->SetLocalPosition(found_.position);
    cameraMoveTrans->SetLocalRotation(found_.rotation);
  }
  if (Camera) Camera->fieldOfView = found_.fov;
  pitchUserMoveffsetMax = yawUserMoveOffsetMax = 0;  // the limits of the pan, which zooming sets
  cameraMoveTrans = centerPostionTrans = nullptr;
  cameraController = nullptr;
  Camera = nullptr;
  SceneService::Release();
}

// Also forgets the id: the next battle's timer gives out the same ids again.
void CameraService::Cancel(int& timer) {
  if (const int id = std::exchange(timer, 0)) BattleManager->Timer->Cancel(id);
}

// ---- the follow ----

Vec3 CameraService::GetSceneCenterPosition() const {
  const BattleSystem::BattleConfig* config = BattleManager->BattleConfig;
  if (!config || !config->BattlePoints) return {};
  Vec3 sum;
  int count = 0;
  for (const auto* waves : {&config->BattlePoints->AtkPoints, &config->BattlePoints->DefPoints}) {
    if (waves->size() == 0) continue;
    for (const Array<float>& point : (*waves)[0]) {
      if (point.size() < 2) continue;
      sum = sum + Vec3{point[0], 0, point[1]};
      ++count;
    }
  }
  return count ? sum * (1 / float(count)) : Vec3{};
}

std::optional<Vec3> CameraService::GetViewCenterPos() const {
  using namespace BattleSystem;
  if (!BattleManager->Battle) return {};
  static std::vector<BattleRole*> attackers;
  attackers.clear();
  const auto counts = [](BattleRole& role) {
    return role.Camp == 0 && !role.CheckDeath() && role.Data->UnitType() != EFightUnitType::Ordnance;
  };
  BattleManager->Battle->Scene->Query(attackers, counts, Bits(ESceneObjectMask::SkillAffected), true);
  if (attackers.empty()) return {};
  const auto middle = [](auto coordinate) {
    const auto [least, most] = std::ranges::minmax(attackers, {}, coordinate);
    return float((coordinate(least) + coordinate(most)) / 2);
  };
  return Vec3{middle([](const BattleRole* role) { return role->Position.x; }), 0,
              middle([](const BattleRole* role) { return role->Position.y; })};
}

// Also reports shakes, blends between cameras, and a change of the window.
void CameraService::CheckCameraMove() {
  const UiProjection now = UiProjection::Onto(BattleManager->UIRoot, BattleManager->UICamera);
  if (!std::exchange(view_, now).ShowsAs(now)) Moved();
}

void CameraService::FollowInDepth() {
  if (!cameraMoveTrans || IsBusy() || BattleManager->IsPaused) return;
  const bool isHeld = eventTrigger && eventTrigger->GetDragingCount() > 0;  // a page may have hidden its end
  const bool isAside = restsForPan_ || Panned() != Vec3{};
  if (isAside && !isHeld && !userMoveOffsetTimer && !cameraMoveTweener) EaseBack();
  const std::optional<Vec3> center = GetViewCenterPos();
  if (!center) return;
  const float step = (m_viewCenterPosOffset.z + center->z - m_viewCenterPos.z) * std::min(Time::Delta(), .5f);
  if (!std::isfinite(step)) return;
  moveOffsetCache += step;
  m_viewCenterPos.z += step;
  cameraMoveTrans->SetPosition(m_viewCenterPos + Panned());
}

void CameraService::Moved() const {
  if (OnCameraMoved) OnCameraMoved();
}

// ---- what scripts ask for ----

void CameraService::Shake(float duration, Vec3 amplitude, int interval) {
  HOTFIX(this, duration, amplitude, interval);
  const bool isShaking = shake_ && !shake_->IsDone();
  if (isShaking || !BattleManager->IsCameraShake || !ShakeRoot) return;
  if (!std::isfinite(duration + Length(amplitude))) return;
  const auto get = [root = ShakeRoot] { return root ? root->LocalPosition() : Vec3{}; };
  const auto set = [root = ShakeRoot](Vec3 place) {
    if (root) root->SetLocalPosition(place);
  };
  shake_ = TweenShake(get, set, duration, amplitude)->OnComplete([set] { set({}); });
}

void CameraService::EndShake() {
  if (const Shared<Tween> shake = std::exchange(shake_, nullptr)) shake->Kill(true);
}

void CameraService::ChangeCameraPos(float posX, float posY, float posZ, float rX, float rY, float rZ) {
  HOTFIX(this, posX, posY, posZ, rX, rY, rZ);
  if (!cameraMoveTrans || !std::isfinite(posX + posY + posZ + rX + rY + rZ)) return;
  cameraMoveTrans->SetPosition({posX, posY, posZ});
  cameraMoveTrans->SetRotation(FromEuler({rX, rY, rZ}));
  Moved();
}

void CameraService::SetCameraFOV(float fov) {
  HOTFIX(this, fov);
  if (!cameraController) return;
  cameraController->SetCameraFOV(fov);
  Moved();
}

void CameraService::CameraLerpMove(float tPosX, float tPosY, float tPosZ, float tAngX, float tAngY,
                                   float tAngZ, float targetFOV, float targetMinFOV, float lerpTime) {
  HOTFIX(this, tPosX, tPosY, tPosZ, tAngX, tAngY, tAngZ, targetFOV, targetMinFOV, lerpTime);
  const Vec3 target{tPosX, tPosY, tPosZ};
  if (!cameraController || !std::isfinite(Length(target) + lerpTime)) return;
  LeavePan();
  maxBattleFOV = targetFOV;
  minBattleFOV = targetMinFOV;
  if (targetMinFOV < targetFOV) UserControlZoomEnable = true;
  cameraController->PlayLerpMove(lerpTime, targetFOV, target + Vec3{0, 0, moveOffsetCache},
                                 {tAngX, tAngY, tAngZ});
  Cancel(lerpMoveTimer_);  // its end would let the follow interrupt this move
  lerpMoveTimer_ =
      BattleManager->Timer->Delay(std::max(lerpTime, 0.f) + .1f, [self = Ref<CameraService>(this), target] {
        if (self) self->EndLerpMove(target);
      });
}

void CameraService::EndLerpMove(Vec3 target) {
  lerpMoveTimer_ = 0;
  if (!cameraController) return;
  cameraController->FinishLerpMove();  // its last step may still be to come, if frames are long
  m_viewCenterPos = cameraMoveTrans->Position();
  m_viewCenterPosOffset = target - m_startCenterPointPos;
  MaxFovCornersRefresh();
  Moved();
}

void CameraService::PlayAutoMoveAnim() {
  HOTFIX(this);
  if (cameraController) cameraController->PlayAutoFollow();
}

void CameraService::EnableCameraController() {
  HOTFIX(this);
  if (cameraController) cameraController->SetEnabled(true);
}

void CameraService::DisableCameraController() {
  HOTFIX(this);
  if (cameraController) cameraController->SetEnabled(false);
}

void CameraService::SetDragOffset(float x, float y) {
  HOTFIX(this, x, y);
  UserControlEnable = true;
}

void CameraService::PlayEnterAnim() { HOTFIX(this); }

DESCRIBE(CameraService, SceneService) {
  LOCALS(Camera, ShakeRoot, UserControlEnable, UserControlZoomEnable, AutoZoomAndRotate, OnCameraMoved);
  READ_ONLY(Camera, ShakeRoot);
  HIDDEN(cameraMoveTrans, cameraController, centerPostionTrans, eventTrigger, found_, view_, m_viewCenterPos,
         m_viewCenterPosOffset, m_startCenterPointPos, moveOffsetCache, lerpMoveTimer_, shake_, maxBattleFOV,
         minBattleFOV, m_maxFovCorners, pitchUserMoveOffset, yawUserMoveOffset, pitchUserMoveffsetMax,
         yawUserMoveOffsetMax, userMoveOffsetTimer, cameraMoveTweener, restsForPan_);
  CONSTRUCTORS(());
  METHODS(Shake, ChangeCameraPos, SetCameraFOV, CameraLerpMove, GetBattleCameraState, SetDragOffset,
          PlayEnterAnim, PlayAutoMoveAnim, EnableCameraController, DisableCameraController);
  METHOD("Shake",
         [](CameraService& self, float duration, Vec3 amplitude) { self.Shake(duration, amplitude); });
}

}  // namespace BattleNew::Views::Services
