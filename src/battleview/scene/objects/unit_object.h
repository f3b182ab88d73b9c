// One model of an army, its chief or a soldier: a pooled box with a pooled model under it. The unit service
// makes it; its release gives both back, and the next army finds it as new.
#pragma once

#include "battleview/scene/objects/scene_object.h"

namespace platform {
class MeshRenderer;
class SkinnedMeshRenderer;
}  // namespace platform

namespace BattleNew::Views::SceneObjects {

class UnitObject : public SceneObject {
 public:
  int Sid = 0;  // id of its role's row
  bool Dead = false;  // set by scripts; a model that arrives later goes back to the pool
  bool IsEntity = true;  // it has a model to animate
  Vec3 CacheIdlePos;  // its position at Initialize, for ResetPos
  Vec3 CacheLocalIdlePos;  // its offset from the army's point
  std::string AtkIdleAnim;  // between two attacks
  platform::Ref<platform::SkinnedMeshRenderer> SKModelRenderer;  // the model's first; so is ModelRenderer
  platform::Ref<platform::MeshRenderer> ModelRenderer;
  platform::Ref<platform::Object> Owner;  // the PointArmy that uses it now

  Node ModelTrans() const { return modelTrans; }
  void SetModelTrans(Node model);
  void InitAnim();  // finds the model's players and named points
  void SetCurAnimName(std::string animName) { curAnimName = std::move(animName); }
  void CachaPos(Vec3 pos) { CacheLocalIdlePos = pos; }
  void ResetPos() { SetPosition(CacheIdlePos); }
  Vec3 AimPoint() const { return HitPoint ? HitPoint->Position() : Position(); }
  void SetPetrified(bool on);

  // Ignored while it is paused, and without a model.
  void PlayAnimation(std::string_view animName, WrapMode wrapMode, float speed, float startTime) override;
  using SceneObject::PlayAnimation;
  void PauseAnim() override;
  void ResumeAnim() override;  // only when it is paused
  void Initialize() override;
  void Release() override;

 private:
  bool animIsPause = false, isPetrified_ = false;
  Node modelTrans;
  std::string curAnimName = "Idle";
  WrapMode curAnimWrapMode = WrapMode::Loop;
};

}  // namespace BattleNew::Views::SceneObjects
