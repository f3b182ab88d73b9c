/*
 * Adds pauses, a state id and a change listener to the core state machine, and gives a unit its
 * machine on first use. A change of state passes through OnChanged and OnStateChanged to the
 * unit's own OnAIStateChanged.
 */
#include "battle/dormant/fsm.h"

#include "battle/sim/units/chiefs.h"

namespace BattleSystem::FSM {

void StateMachine::Stop() {
  // Taken before the base stops, since stopping may clear currentState.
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
  // This handle keeps the node for the listener even if the listener changes the state again. It
  // is null after a change to an unknown state, and the listener is still called.
  const platform::Shared<StateNode> state = currentState;
  if (state) currentStateId_ = state->Id;
  if (OnStateChanged) OnStateChanged(state.Get());
}

}  // namespace BattleSystem::FSM

namespace BattleSystem {

FSM::StateMachine& BattleRole::StateMachine() {
  if (!mStateMachine) {
    const auto machine = platform::Make<FSM::StateMachine>();
    machine->OnStateChanged = [role = platform::Ref<BattleRole>(this)](FSM::StateNode*) {
      if (role && role->OnAIStateChanged) role->OnAIStateChanged(*role);
    };
    mStateMachine = machine;
  }
  // The cast holds because the branch above fills mStateMachine with this derived type.
  return static_cast<FSM::StateMachine&>(*mStateMachine);
}

void BattleHero::InitStateMachine() {
  // Idle, move, wait to attack, attack, skill, dead. The first entry becomes the default state, so
  // the order matters.
  constexpr std::pair<int, const char*> kStates[] = {{7, "待机"}, {6, "移动"}, {5, "等待攻击"},
                                                     {3, "攻击"}, {2, "技能"}, {1, "死亡"}};
  FSM::StateMachine& machine = StateMachine();
  for (const auto& [id, name] : kStates) machine.AddState(platform::Make<FSM::StateNode>(id, name));
  machine.SetDefaultState(machine.GetState(kStates[0].first));
  machine.Play();
}

IdleAction::IdleAction(BattleRole& battleRole) : battleRole(&battleRole), battle(battleRole.Battle) {}

}  // namespace BattleSystem
