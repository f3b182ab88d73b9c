/*
 * Adds a pause and the id of the last state to the core state machine.
 */
#include "battle/sim/minds/fsm.h"

namespace BattleSystem::FSM {

void StateMachine::Stop() {
  // Asked before the base class stops, which may drop the state.
  const bool hadState = bool(currentState);
  TolvekCore::FSM::StateMachine::Stop();
  if (hadState) currentStateId_ = 0;
  isPaused_ = false;
}

void StateMachine::Update() {
  if (!isPaused_) TolvekCore::FSM::StateMachine::Update();
}

void StateMachine::OnPlay() {
  isCurrentExecuted = false;
  if (currentState) currentStateId_ = currentState->Id;
}

void StateMachine::OnChanged() {
  // This copy keeps the state alive if the callback changes states.
  const platform::Shared<StateNode> state = currentState;
  if (state) currentStateId_ = state->Id;
  if (OnStateChanged) OnStateChanged(state.Get());
}

}  // namespace BattleSystem::FSM
