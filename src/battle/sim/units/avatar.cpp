/*
 * Runs a unit's behaviours one at a time. DoBehavior decides whether a new one may replace the
 * current one; UpdateBehavior moves its clock on, fires its timed moments and falls back to the
 * default when it is over. Both switch through EndBehavior and BeginBehavior, which call the
 * behaviour first and raise the event after. Init must supply a default behaviour before one can
 * run out, as the fallback uses it unchecked.
 */
#include "battle/sim/units/avatar.h"

#include "base/methods.h"
#include "battle/effects/effect.h"
#include "battle/sim/minds/ai.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

Avatar::Avatar(BattleRole& role, ZRBattle* battle) : EffectManager(role) {
  if (!battle) return;
  Scene = battle->Scene;
  UUID = Scene->GenerateUUID();
  // Comes last, when Scene and UUID are set; without a battle none of the three steps happens.
  EffectManager.Init();
}

BattleRole& Avatar::Role() { return static_cast<BattleRole&>(*this); }

void Avatar::Init(Behavior* defaultBehavior, BattleRoleData* data) {
  this->defaultBehavior = defaultBehavior;
  Data = data;
  DoBehavior(defaultBehavior);
}

void Avatar::SetEnable(bool value) {
  if (value == Enable()) return;
  // Enabling and disabling alike send the unit to idle and reset its AI, before the flag itself
  // changes.
  if (Scene) DoBehavior(Scene->region.New<IdleBehavior>());
  if (Role().AI) Role().AI->Decision = AI::ABD_DEFAULT;
  SceneObject::SetEnable(value);
}

void Avatar::Update() {
  if (Role().Is<BattleChief>()) EffectManager.Update();
  UpdateBehavior();
}

bool Avatar::DoBehavior(Behavior* newBehavior) {
  if (!newBehavior || !newBehavior->StartConditionCheck(Role())) return false;
  if (CurrentBehavior) {
    if (CurrentBehavior->Is<DeathBehavior>()) return false;
    // True does not mean that the new behaviour began: it is also returned when that one already
    // runs or the current one can't be interrupted. A unit in DeathBehavior refuses everything.
    if (newBehavior == CurrentBehavior || !CurrentBehavior->IsCanbeInterrupt(newBehavior)) return true;
    EndBehavior();
  }
  DoStartBehavior(*newBehavior);
  return true;
}

void Avatar::DoStartBehavior(Behavior& newBehavior) { BeginBehavior(newBehavior, 0); }

void Avatar::DoDefaultBehavior() {
  Behavior::RefreshAICheck(Role());
  const Behavior* now = CurrentBehavior;
  if (now && (now->Is<UncontrollableBehavior>() || now->Is<StiffBehavior>() || now->Is<IdleBehavior>()))
    return;
  DoBehavior(defaultBehavior);
}

void Avatar::UpdateBehavior() {
  if (!CurrentBehavior) return;
  CurrentBehavior->TimePassed += BattleDefine::FRAME_DELTA;
  for (std::size_t i = 0; i < CurrentBehavior->AwakeTimes.size(); ++i) {
    Behavior& behavior = *CurrentBehavior;  // an event may replace CurrentBehavior
    const double time = behavior.AwakeTimes[i];
    // Each moment fires once: at 0.5, with the clock going from 0.48 to 0.52, it fires and moves
    // LastTriggerPassed to 0.5, so the next frame fails the first test. Times must ascend, or an
    // earlier one listed later is missed.
    if (time > behavior.LastTriggerPassed && time <= behavior.TimePassed) {
      behavior.LastTriggerPassed = time;
      behavior.OnBehaviorActivity(Role(), behavior.Old_AwakeTimes[i]);
    }
  }
  const bool goesOn = CurrentBehavior->OnBehaviorUpdate(Role());
  // Taken only now, since the update may have replaced the behaviour too.
  const Behavior& behavior = *CurrentBehavior;
  // A Duration of 0 sets no time limit; such a behaviour ends when its update returns false.
  if (goesOn && (behavior.Duration == 0 || behavior.TimePassed < behavior.Duration)) return;
  EndBehavior();
  // Time run over is carried on: a Duration of 1 left at 1.02 starts the default at 0.02. The
  // difference is worked out before BeginBehavior resets the clock, which matters if both are the
  // same object.
  BeginBehavior(*defaultBehavior, behavior.TimePassed - behavior.Duration);
}

void Avatar::BeginBehavior(Behavior& behavior, double timePassed) {
  CurrentBehavior = &behavior;
  // The clock is reset before OnBehaviorStart, as a behaviour object can be started again with old
  // times in it.
  behavior.TimePassed = timePassed;
  behavior.LastTriggerPassed = 0;
  behavior.OnBehaviorStart(Role());
  Raise(EAvatarEvent::BehaviorStart, this, &behavior);
}

void Avatar::EndBehavior() {
  // CurrentBehavior is not cleared here, so the caller must begin another at once. The local copy
  // makes the event name the one that ended.
  Behavior* behavior = CurrentBehavior;
  behavior->OnBehaviorEnd(Role());
  Raise(EAvatarEvent::BehaviorEnd, this, behavior);
}

void Avatar::AddEffects(std::span<Effect* const> effects) {
  for (Effect* effect : effects) {
    EffectManager.AddEffect(*effect);
    Raise(EAvatarEvent::EffectBeAdd, this, effect);
    // The receiver has raised EffectBeAdd; the caster, if there is one, raises its own event with
    // the receiver as first argument.
    if (effect->Caster) effect->Caster->Raise(EAvatarEvent::EffectAdd, this, effect);
  }
}

DESCRIBE(Avatar, SceneObject) {
  READ_ONLY_LOCALS(CurrentBehavior, Data, Camp, currentAttack_SPEED, currentSkill_SPEED);
  STATICS(DEFAULT_ATK_SPEED, MIN_ATK_SPEED);
  PROPERTY(StatusMask, StatusMask);
  METHOD("StatusCheck",
         [](const Avatar& self, std::uint32_t statusMask) { return self.StatusCheck(statusMask); });
}

}  // namespace BattleSystem
