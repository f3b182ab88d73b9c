// The battle's state machine: that of core/dormant/state_machine.h, with pauses and a listener for changes.
// Units can own one.
#pragma once

#include "core/dormant/state_machine.h"

namespace BattleSystem::FSM {

using TolvekCore::FSM::ICondition, TolvekCore::FSM::Condition, TolvekCore::FSM::ConditionAnd,
    TolvekCore::FSM::ConditionOr, TolvekCore::FSM::Transation, TolvekCore::FSM::ConditionTransation,
    TolvekCore::FSM::StateAction, TolvekCore::FSM::DelegateStateAction, TolvekCore::FSM::StateNode;

class DefaultCondition : public ICondition {
 public:
  explicit DefaultCondition(bool value) : value(value) {}
  bool Check() override { return value; }

 private:
  bool value;
};

class StateMachine : public TolvekCore::FSM::StateMachine {
 public:
  void Stop() override;  // also ends a pause
  void Update() override;

  // A paused machine isn't stepped, but still follows ChangeState.
  void Pause() { isPaused_ = true; }
  void Resume() { isPaused_ = false; }
  bool IsPaused() const { return isPaused_; }

  StateNode* CurrentStateNode() const { return currentState.Get(); }
  // 0 after Stop. A change to an unknown state leaves the last id.
  int CurrentStateId() const { return currentStateId_; }

  platform::Delegate<void(StateNode* state)> OnStateChanged;  // not called by Play and Stop

 private:
  void OnPlay() override;
  void OnChanged() override;

  int currentStateId_ = 0;
  bool isPaused_ = false;
};

}  // namespace BattleSystem::FSM

namespace BattleSystem {

class BattleRole;
class ZRBattle;

class IdleAction : public FSM::StateAction {
 public:
  explicit IdleAction(BattleRole& battleRole);
  void OnExecute() override {}

  BattleRole* const battleRole;
  ZRBattle* const battle;
};

}  // namespace BattleSystem
