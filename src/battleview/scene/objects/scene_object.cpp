/*
 * Moves and turns a scene node and plays clips on the players found below it, then informs
 * FollowUI and the delegates. Players are looked up on demand and kept until InternalRelease.
 * InternalInitialize and InternalRelease wrap the virtual Initialize and Release: subclasses put
 * their work in the virtual ones, while callers use the wrappers, which attach and detach the
 * battle event once per use.
 */
#include "battleview/scene/objects/scene_object.h"

#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/scene/hud/follow_ui.h"
#include "platform/scene/facing.h"
#include "presentation/animation/gpu_animation.h"

using platform::LogError;

namespace BattleNew::Views::SceneObjects {

// LookRotation for a level direction, at a third of its cost: crowds turn every frame.
static platform::Quat Heading(float x, float z) {
  // This is the half-angle form of a turn about y: for x 3 and z 4, length is 5, major 9 and scale
  // 1 / sqrt(90), which gives y 0.316 and w 0.949, a turn of 36.9 degrees. A zero direction would
  // divide by zero, so SetForward keeps it out.
  const float length = std::sqrt(x * x + z * z), major = length + std::abs(z);  // abs avoids cancellation
  const float scale = 1 / std::sqrt(2 * length * major);
  // When z is negative the two parts swap, so that major still yields the larger one: x 0 and z -1
  // give y 1 and w 0, a half turn.
  return z < 0 ? platform::Quat{0, major * scale, 0, x * scale}
               : platform::Quat{0, x * scale, 0, major * scale};
}

void SceneObject::SetPosition(Vec3 position) {
  Root()->SetPosition(position);
  if (FollowUI) FollowUI->MarkPositionDirty();
  if (OnPositionChanged) OnPositionChanged();
}

platform::Vec3 SceneObject::Forward() const { return platform::Forward(*Root()); }

void SceneObject::SetForward(Vec3 direction) {
  // Lengths up to 1e-5, and a y other than 0, take the general path. OnRotationChanged is raised
  // after both, even if the heading stays.
  const bool isLevel = direction.y == 0 && Dot(direction, direction) > 1e-10f;
  isLevel ? Root()->SetRotation(Heading(direction.x, direction.z)) : platform::SetForward(*Root(), direction);
  if (OnRotationChanged) OnRotationChanged();
}

void SceneObject::SetActive(bool active) { object->SetActive(active); }

// ---- animation ----

bool SceneObject::FindPlayers(const platform::SceneObject& blamed) {
  // A player already found is kept; a missing one is searched for again on each call.
  if (!animation) animation = FirstBelow<platform::Animation>(*object);
  if (!GPU_animation) GPU_animation = FirstBelow<GPUAnim::GPUAnimation>(*object);
  if (!HasPlayer()) LogError(blamed.name + "未找到动画播放控件Animation ");
  return HasPlayer();
}

bool SceneObject::PlayState(platform::Animation& player, std::string_view name, WrapMode wrapMode,
                            float speed, float startTime) {
  const auto state = name.empty() ? nullptr : player.State(name);
  if (!state) return false;
  state->speed = speed;
  state->wrap = wrapMode;
  state->time = startTime;
  return player.Play(name);
}

void SceneObject::PlayAnimation(std::string_view animName, WrapMode wrapMode, float speed, float startTime) {
  if (FindPlayers(*object)) Drive(animName, wrapMode, speed, startTime);
}

void SceneObject::Drive(std::string_view animName, WrapMode wrapMode, float speed, float startTime) {
  if (animation && GPU_animation) LogError(object->name + " 有重复动画组件!");
  if (animation) {
    if (PlayState(*animation, animName, wrapMode, speed, startTime)) {
      CurrentAnim = animName;
    } else {
      // Idle starts here with the speed and wrap mode its state already has, not with those asked
      // for.
      animation->Play(CurrentAnim = "Idle");
      LogError("找不到角色动画:" + std::string(animName));
    }
  }
  if (GPU_animation) GPU_animation->Play(animName, int(wrapMode), speed, startTime);
  // Listeners get the requested name, even when `animation` fell back to Idle.
  if (OnPlayAnim) OnPlayAnim(animName, speed);
}

void SceneObject::PauseAnim() {
  if (animation) animation->Stop();
  if (GPU_animation) GPU_animation->Stop();
}

void SceneObject::ResumeAnim() { PlayAnimation("Idle", WrapMode::Loop, 1, 0); }

// ---- one use ----

void SceneObject::InternalInitialize() {
  if (isInitlized) return;
  BattleManager->PreBattleEnd += {this, &SceneObject::OnPreBattleEnd};
  isInitlized = true;
  Initialize();
}

void SceneObject::InternalRelease() {
  // Clearing the flag first makes a nested call return at once.
  if (!std::exchange(isInitlized, false)) return;
  // The next use may have another model, so the cached players must go. UnitObject::Release runs
  // after this and has to look up its GPU player again.
  animation = nullptr;
  GPU_animation = nullptr;
  if (BattleManager) BattleManager->PreBattleEnd -= {this, &SceneObject::OnPreBattleEnd};
  HitPoint = ShootingPoint = nullptr;
  Release();
}

DESCRIBE(ECamp) { STATICS(Attacker, Defender); }

DESCRIBE(SceneObject, platform::Component) {
  using platform::WrapMode;
  FIELDS(Camp, EffectRoot, HitPoint, ShootingPoint, HasFollowUI);
  LOCALS(animation, GPU_animation, UUID, FollowUI, UnitService, BattleManager, AggroTargetUUID, CurrentAnim,
         OnPositionChanged, OnRotationChanged, OnDeath, OnPlayAnim);
  PROPERTY(isInitlized, IsInitialized);
  PROPERTY(Root, Root);
  PROPERTY(Position, Position, SetPosition);
  PROPERTY(Forward, Forward, SetForward);
  PROPERTY(Scacle, Scacle, SetScacle);
  METHODS(PauseAnim, ResumeAnim, SetActive, InternalInitialize, InternalRelease, Initialize, Release,
          OnPreBattleEnd);
  METHOD("PlayAnimation", [](SceneObject& self, std::string_view animName) { self.PlayAnimation(animName); });
  METHOD("PlayAnimation", [](SceneObject& self, std::string_view animName, WrapMode wrapMode, float speed,
                             float startTime) { self.PlayAnimation(animName, wrapMode, speed, startTime); });
}
DESCRIBE(BulletObject, SceneObject) {}

}  // namespace BattleNew::Views::SceneObjects
