/*
 * Fills a box with a model that may arrive later, and hands both back to the pool with
 * petrification undone. SetModelTrans must come before InitAnim, which reads the named points from
 * the model, and before PlayAnimation, which does nothing without one. The last accepted clip name
 * and wrap mode are remembered, so that Initialize can start the clip again.
 */
#include "battleview/scene/objects/unit_object.h"

#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/services/pool_service.h"
#include "platform/gpu/skinned_renderer.h"
#include "presentation/animation/gpu_animation.h"

namespace BattleNew::Views::SceneObjects {

void UnitObject::SetModelTrans(Node model) {
  modelTrans = model;
  // A null model leaves the two renderers as they were.
  if (!model) return;
  SKModelRenderer = FirstBelow<platform::SkinnedMeshRenderer>(*model);
  ModelRenderer = FirstBelow<platform::MeshRenderer>(*model);
}

void UnitObject::InitAnim() {
  animation = nullptr;
  GPU_animation = nullptr;
  // The search starts at the box; the model only lends its name to the error.
  FindPlayers(modelTrans ? *modelTrans : *object);
  if (!modelTrans) return;
  HitPoint = modelTrans->Child("HitPoint");
  ShootingPoint = modelTrans->Child("ShootingPoint");
}

void UnitObject::SetPetrified(bool on) {
  // Off after off returns here; on after on goes through and sets the switch again.
  if (!std::exchange(isPetrified_, on) && !on) return;  // nothing to undo: its materials stay shared
  if (SKModelRenderer) {
    for (const auto& material : SKModelRenderer->OwnMaterials())
      if (material) material->Set("_RockifySwitch", int(on));
  }
  if (ModelRenderer && GPU_animation) GPU_animation->SetPetrifyEffect(on);
}

// A unit with an animation player looks for no other: it could find that of an effect attached for a moment.
void UnitObject::PlayAnimation(std::string_view animName, WrapMode wrapMode, float speed, float startTime) {
  if (animIsPause || !IsEntity || !modelTrans) return;
  if (HasPlayer() || FindPlayers(*object)) Drive(animName, wrapMode, speed, startTime);
  curAnimName = animName;
  curAnimWrapMode = wrapMode;
}

void UnitObject::PauseAnim() {
  animIsPause = true;
  SceneObject::PauseAnim();
}

void UnitObject::ResumeAnim() {
  if (std::exchange(animIsPause, false)) SceneObject::ResumeAnim();
}

void UnitObject::Initialize() {
  Dead = false;
  CacheIdlePos = Position();
  // PlayAnimation takes a view and assigns curAnimName, so it is passed a copy rather than a view
  // of that same field.
  if (IsEntity && HasPlayer()) PlayAnimation(std::string(curAnimName), curAnimWrapMode, 1, 0);
}

void UnitObject::Release() {
  // InternalRelease has already cleared GPU_animation, and SetPetrified needs it to lift the
  // effect before the model goes back to the pool. The renderers must stay set until then, too.
  if (isPetrified_ && modelTrans) GPU_animation = FirstBelow<GPUAnim::GPUAnimation>(*modelTrans);
  SetPetrified(false);
  Sid = 0;
  Dead = animIsPause = false;
  curAnimName = "Idle";
  curAnimWrapMode = WrapMode::Loop;
  Owner = nullptr;
  GPU_animation = nullptr;
  SKModelRenderer = nullptr;
  ModelRenderer = nullptr;

  const Node model = std::exchange(modelTrans, nullptr), box = object;
  if (!BattleManager) return;  // the pool is gone, too
  const auto pool = BattleManager->SceneManager->PoolService;
  if (model) pool->BattlePoolDespawn(model);
  pool->BattlePoolDespawn(box);
}

DESCRIBE(UnitObject, SceneObject) {
  LOCALS(Sid, Dead, IsEntity, CacheIdlePos, CacheLocalIdlePos, AtkIdleAnim, SKModelRenderer, ModelRenderer);
  PROPERTY(ModelTrans, ModelTrans, SetModelTrans);
  METHODS(InitAnim, SetCurAnimName, CachaPos, ResetPos, SetPetrified, AimPoint);
}

}  // namespace BattleNew::Views::SceneObjects
