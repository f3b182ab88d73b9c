/*
 * Runs states joined by conditional transitions and, at the end, a smaller switcher between
 * statuses. An update asks the current state for a target, changes to it if there is one, executes
 * a newly active state once and then updates whichever state is current. Actions and conditions
 * may change the machine while they run, so the code holds local Shared copies during such calls
 * and reads currentState again after them.
 */
#include "core/dormant/state_machine.h"

#include <algorithm>
#include <stdexcept>

namespace TolvekCore::FSM {
namespace {

template <class T>
const T& Given(const T& argument, const char* name) {
  if (!argument) throw platform::NullReference(name);
  return argument;
}

template <class T>
void RemoveFirst(std::vector<Shared<T>>& list, const Shared<T>& item) {
  // An item that isn't listed is ignored; that is why removing a state by an unknown name, which
  // looks up as null, does nothing.
  if (const auto found = std::ranges::find(list, item); found != list.end()) list.erase(found);
}

bool Holds(const Shared<ICondition>& condition) { return condition->Check(); }

}  // namespace

Condition::Condition(platform::Delegate<bool()> condition) : condition(Given(condition, "condition")) {}

ConditionAnd::ConditionAnd(ConditionArray conditions) : conditions(Given(conditions, "conditions")) {}
ConditionAnd::ConditionAnd(Shared<ICondition> left, Shared<ICondition> right)
    : conditions{Given(left, "left"), Given(right, "right")} {}
// With no conditions this is true, while ConditionOr is false.
bool ConditionAnd::Check() { return std::ranges::all_of(conditions, Holds); }

ConditionOr::ConditionOr(ConditionArray conditions) : conditions(Given(conditions, "conditions")) {}
ConditionOr::ConditionOr(Shared<ICondition> left, Shared<ICondition> right)
    : conditions{Given(left, "left"), Given(right, "right")} {}
bool ConditionOr::Check() { return std::ranges::any_of(conditions, Holds); }

Transation::Transation(const Shared<StateNode>& target) : Target(Given(target, "target")) {}
Transation::~Transation() = default;

ConditionTransation::ConditionTransation(const Shared<StateNode>& target, Shared<ICondition> condition)
    : Transation(target), condition(Given(condition, "condition")) {}

Ref<StateMachine> StateAction::GetStateMachine() const {
  return StateNode ? StateNode->StateMachine : nullptr;
}

void StateNode::AddTransation(Shared<Transation> transation) {
  transations.push_back(Given(transation, "transation"));
}

void StateNode::RemoveTransation(const Shared<Transation>& transation) {
  RemoveFirst(transations, Given(transation, "transation"));
}

void StateNode::AddAction(Shared<StateAction> action) {
  if (Given(action, "action")->StateNode) throw std::logic_error("该Action已经再其它状态上面了");
  action->StateNode = this;
  actions.push_back(std::move(action));
}

void StateNode::RemoveAction(const Shared<StateAction>& action) {
  RemoveFirst(actions, Given(action, "action"));
}

void StateNode::Execute() {
  // Actions run before the hook of the derived state, here and in Update.
  Each(&StateAction::OnExecute);
  OnExecute();
}

void StateNode::Update() {
  Each(&StateAction::OnUpdate);
  OnUpdate();
}

Shared<StateNode> StateNode::GetTransTargetState() const {
  for (std::size_t i = 0; i < transations.size(); ++i) {  // a condition may add or remove some
    // The copy keeps the transition alive even if its own condition removes it from the list.
    const Shared<Transation> transation = transations[i];
    if (transation->CheckCondition()) return transation->Target;
  }
  return nullptr;
}

void StateNode::Each(void (StateAction::*step)()) {
  const std::size_t count = actions.size();  // one added meanwhile waits for the next step
  for (std::size_t i = 0; i < count; ++i) {
    // Should the list have shrunk, at() throws instead of reading past the end. The copy keeps the
    // action alive during its step.
    const Shared<StateAction> action = actions.at(i);
    ((*action).*step)();
  }
}

// Walks all states reachable from this machine and empties their transitions to break ownership
// cycles. With idle to flee and flee to idle, idle adds flee, flee adds idle again, and that
// second visit finds no transitions left, so the walk ends. States belonging to another machine
// are passed over.
StateMachine::~StateMachine() {
  // The active and the default state may have been removed from the list, but their transitions
  // must go too.
  nodeList.insert(nodeList.end(), {currentState, defaultState});
  for (std::size_t i = 0; i < nodeList.size(); ++i) {
    // A copy, since push_back below may move the list's elements.
    const Shared<StateNode> state = nodeList[i];
    if (!state || (state->StateMachine && state->StateMachine.Get() != this)) continue;
    for (const Shared<Transation>& way : std::exchange(state->transations, {}))
      nodeList.push_back(way->Target);
  }
}

void StateMachine::AddState(Shared<StateNode> stateNode) {
  if (Given(stateNode, "stateNode")->StateMachine) throw std::logic_error("该状态已经再其它状态机上面了");
  stateNode->StateMachine = this;
  nodeList.push_back(std::move(stateNode));
}

void StateMachine::RemoveState(const Shared<StateNode>& stateNode) { Remove(Given(stateNode, "stateNode")); }

void StateMachine::Remove(const Shared<StateNode>& state) { RemoveFirst(nodeList, state); }

Shared<StateNode> StateMachine::GetState(std::string_view name) const {
  const auto found = std::ranges::find_if(nodeList, [&](auto& state) { return state->Name == name; });
  return found == nodeList.end() ? nullptr : *found;
}

Shared<StateNode> StateMachine::GetState(int stateId) const {
  const auto found = std::ranges::find_if(nodeList, [&](auto& state) { return state->Id == stateId; });
  return found == nodeList.end() ? nullptr : *found;
}

void StateMachine::SetDefaultState(Shared<StateNode> state) {
  defaultState = std::move(state);
  // Only lists the state and leaves its StateMachine unset, which is why AddState can still take
  // it.
  if (defaultState && std::ranges::find(nodeList, defaultState) == nodeList.end())
    nodeList.push_back(defaultState);
}

void StateMachine::Play(std::string_view) {
  if (isPlaying_) return;
  // Set directly, not through Change, so OnEnter and OnChanged don't run. It also replaces a state
  // chosen by ChangeState before playing.
  currentState = defaultState;
  isPlaying_ = true;
  OnPlay();
}

void StateMachine::Play(int) { Play(std::string_view()); }

void StateMachine::Stop() {
  const Shared<StateMachine> self(this);  // an action may drop the machine
  if (const Shared<StateNode> left = currentState) {
    left->OnExist();
    // Comes after the exit actions, so a state that one of them switched to is dropped as well.
    currentState = nullptr;
  }
  isPlaying_ = false;
}

void StateMachine::Update() {
  if (!isPlaying_ || !currentState) return;
  const Shared<StateMachine> self(this);
  // The temporary Shared keeps the current state alive while its conditions run.
  const Shared<StateNode> target = Shared(currentState)->GetTransTargetState();
  // A transition back to the active state is no change here, whereas ChangeState leaves and enters
  // it again.
  if (target && target != currentState) Change(target);

  // Each step may change or stop the machine.
  if (const Shared<StateNode> state = currentState; state && !isCurrentExecuted) {
    // Set before Execute: if an action there changes the state, Change resets the flag for the new
    // one, and setting it afterwards would skip that state's Execute.
    isCurrentExecuted = true;
    state->Execute();
  }
  if (const Shared<StateNode> state = currentState) state->Update();
}

// Leaves the old state while it is still current, and enters the new one when it already is. A
// change requested by an exit action is therefore overwritten, while one made by an enter action
// stays.
void StateMachine::Change(Shared<StateNode> state) {
  const Shared<StateMachine> self(this);
  if (const Shared<StateNode> left = currentState) left->OnExist();
  isCurrentExecuted = false;
  currentState = state;
  if (state) state->OnEnter();
  OnChanged();
}

}  // namespace TolvekCore::FSM

// With A active and B requested, one step calls A's Exit, B's Enter and B's FixedUpdate. A request
// made during FixedUpdate waits for the next step, and the latest one wins.
void Demo::Utility::FSMSystem::FixedUpdate(double fTick) {
  if (mNextStatus) {
    if (mCurStatus) mCurStatus->Exit();
    mCurStatus = mNextStatus;  // Exit may have requested another status, or null
    if (mCurStatus) mCurStatus->Enter();
    mNextStatus = nullptr;  // drops a change that Enter requested
  }
  if (mCurStatus) mCurStatus->FixedUpdate(fTick);
}
