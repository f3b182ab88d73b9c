/*
 * Turns clips into calls on the scene's buff, floating tip and camera services. The buff and shake
 * clips make one call in Execute and keep nothing. PlayFloating stays open until the service
 * reports that the tip is over, and PlayCameraStartAnim until its own frame steps find the camera
 * at rest.
 */
#include "battleview/runtime/clips/service_clips.h"

#include "battle/altconfig/enums.h"
#include "battleview/runtime/clips/clip_kind.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/hud/floating_service.h"
#include "battleview/scene/services/effect_services.h"

namespace BattleNew::Views::Actions {

void PlayEffectStart::Execute() {
  if (const auto buffs = SceneManager->BuffService)
    buffs->StartBuff(Target, ChiefFollowUI, LogicUniqueID, EffectId, ContinueEffect, Icon, OverlayLayer);
}

// Passes what a start passes, except for ContinueEffect.
void RefreshLayerAction::Execute() {
  if (const auto buffs = SceneManager->BuffService)
    buffs->RefreshBuff(Target, ChiefFollowUI, LogicUniqueID, EffectId, Icon, OverlayLayer);
}

void PlayEffectEnd::Execute() {
  if (const auto buffs = SceneManager->BuffService)
    buffs->EndBuff(Target, LogicUniqueID, EffectID, OverlayLayer);
}

void PlayFloating::Execute() {
  const auto tips = SceneManager->FloatingService;
  if (!tips) return Complete();
  // The callback is bound to a Tip made for this use, not to the clip itself. Reset destroys the
  // Tip, so a late callback can't complete the clip in its next use.
  const Action over(&tip_.emplace(*this), &Tip::Over);
  switch (FloatingType) {
    case EFloatingType::HpTip:
      // Returning here leaves the clip open; it completes when the service calls over.
      return tips->PlayHpTip(ChiefFollowUI, Camp, HpTip, HpValue, over);
    case EFloatingType::BuffTip:
      return tips->PlayBuffTip(ChiefFollowUI, TextName, IconName, over);
    case EFloatingType::SkillTip:
      return tips->PlaySkillTip(ChiefFollowUI, SkillTipPath, over);
    case EFloatingType::EventTip:
      tips->PlayEventTip(ChiefFollowUI, IconName, over);  // which never calls back
      break;
  }
  // Reached by EventTip and by values outside the enum, for which no callback is to be awaited.
  Complete();
}

void CameraShakeAction::Execute() { SceneManager->CameraService->Shake(Duration, Amplitude, Interval); }

void PlayCameraStartAnim::Execute() {
  const auto service = SceneManager->CameraService;
  // Without a camera this is null, and the first OnUpdate completes the clip.
  cameraTrans = service->Camera ? service->Camera->object : nullptr;
  service->PlayEnterAnim();
  StepEachFrame();
}

void PlayCameraStartAnim::OnUpdate() {
  constexpr float kSettled = 0.3f;
  // Measures the distance since the last step, not the speed: a step of 0.5 keeps the clip open,
  // one of 0.2 ends it.
  if (!cameraTrans || Length(cameraTrans->Position() - positionCache) <= kSettled) return Complete();
  positionCache = cameraTrans->Position();
}

DESCRIBE_ENUM(EFloatingType, HpTip, BuffTip, EventTip, SkillTip)

CLIP_KIND(SpawnPlayEffectStartAction, PlayEffectStart, SceneObjectAction,
          (LogicUniqueID, EffectId, ContinueEffect, Icon, OverlayLayer, ChiefFollowUI), ())
CLIP_KIND(SpawnRefreshLayerAction, RefreshLayerAction, SceneObjectAction,
          (LogicUniqueID, EffectId, Icon, OverlayLayer, ChiefFollowUI), ())
CLIP_KIND(SpawnPlayEffectEndAction, PlayEffectEnd, SceneObjectAction, (LogicUniqueID, EffectID, OverlayLayer),
          ())
CLIP_KIND(SpawnPlayFloatingAction, PlayFloating, ActionClip,
          (FloatingType, Camp, ChiefFollowUI, HpTip, HpValue, TextName, IconName, SkillTipPath), (tip_))
CLIP_KIND(SpawnCameraShakeAction, CameraShakeAction, ActionClip, (Duration, Amplitude, Interval), ())
CLIP_KIND(SpawnPlayCameraStartAnim, PlayCameraStartAnim, ActionClip, (), (cameraTrans, positionCache))

}  // namespace BattleNew::Views::Actions
