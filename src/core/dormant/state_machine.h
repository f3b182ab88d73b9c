// A small state machine, stepped by its owner. A state has actions that run while it lasts, and transitions
// that are tried in order: the first whose condition holds is taken.
//   auto idle = Make<StateNode>(1, "idle"), flee = Make<StateNode>(2, "flee");
//   idle->AddTransation(Make<ConditionTransation>(flee, Make<Condition>(isChased)));
// A transition keeps its target alive. The machine's destructor removes the transitions of its states, since
// these may form cycles.
#pragma once

#include <string_view>
#include <vector>

#include "base/array.h"
#include "base/delegate.h"
#include "base/object.h"

namespace TolvekCore::FSM {

using platform::Ref;
using platform::Shared;

class StateMachine;
class StateNode;

class ICondition : public platform::SharedObject {
 public:
  virtual bool Check() = 0;
};
using ConditionArray = platform::Array<Shared<ICondition>>;

class Condition : public ICondition {
 public:
  explicit Condition(platform::Delegate<bool()> condition);
  bool Check() override { return condition && condition(); }

 private:
  platform::Delegate<bool()> condition;
};

// Both check in order, and stop once the result is known.
class ConditionAnd : public ICondition {
 public:
  explicit ConditionAnd(ConditionArray conditions);
  ConditionAnd(Shared<ICondition> left, Shared<ICondition> right);
  bool Check() override;

 private:
  ConditionArray conditions;
};

class ConditionOr : public ICondition {
 public:
  explicit ConditionOr(ConditionArray conditions);
  ConditionOr(Shared<ICondition> left, Shared<ICondition> right);
  bool Check() override;

 private:
  ConditionArray conditions;
};

class Transation : public platform::SharedObject {
 public:
  explicit Transation(const Shared<StateNode>& target);
  ~Transation() override;
  virtual bool CheckCondition() = 0;

  const Shared<StateNode> Target;
};

class ConditionTransation : public Transation {
 public:
  ConditionTransation(const Shared<StateNode>& target, Shared<ICondition> condition);
  bool CheckCondition() override { return condition->Check(); }

 private:
  Shared<ICondition> condition;
};

class StateAction : public platform::SharedObject {
 public:
  virtual void OnEnter() {}
  virtual void OnExecute() = 0;  // once, in the first update of the state
  virtual void OnUpdate() {}
  virtual void OnExit() {}

  Ref<FSM::StateMachine> GetStateMachine() const;
  Ref<FSM::StateNode> StateNode;
};

class DelegateStateAction : public StateAction {
 public:
  explicit DelegateStateAction(platform::Delegate<void()> onExecute) : onExecute(std::move(onExecute)) {}
  void OnExecute() override {
    if (onExecute) onExecute();
  }

 private:
  platform::Delegate<void()> onExecute;
};

class StateNode : public platform::SharedObject {
 public:
  explicit StateNode(int id, platform::Text name = {}) : Id(id), Name(std::move(name)) {}

  const int Id;
  const platform::Text Name;
  Ref<FSM::StateMachine> StateMachine;

  void AddTransation(Shared<Transation> transation);
  void RemoveTransation(const Shared<Transation>& transation);

  // An action belongs to its first state for good, even when removed. No action may be removed while the
  // state's actions run.
  void AddAction(Shared<StateAction> action);
  void RemoveAction(const Shared<StateAction>& action);
  const std::vector<Shared<StateAction>>& Actions() const { return actions; }

  void OnEnter() { Each(&StateAction::OnEnter); }
  void OnExist() { Each(&StateAction::OnExit); }
  void Execute();
  void Update();
  Shared<StateNode> GetTransTargetState() const;  // of the first transition whose condition holds, or null

 protected:
  virtual void OnExecute() {}
  virtual void OnUpdate() {}

 private:
  friend class StateMachine;
  void Each(void (StateAction::*step)());

  std::vector<Shared<Transation>> transations;
  std::vector<Shared<StateAction>> actions;
};

class StateMachine : public platform::SharedObject {
 public:
  ~StateMachine() override;

  // A state belongs to its first machine for good, even when removed.
  void AddState(Shared<StateNode> stateNode);
  void RemoveState(const Shared<StateNode>& stateNode);
  void RemoveState(std::string_view name) { Remove(GetState(name)); }
  void RemoveState(int stateId) { Remove(GetState(stateId)); }
  Shared<StateNode> GetState(std::string_view name) const;  // the first of that name, or null
  Shared<StateNode> GetState(int stateId) const;

  // Play starts here, whatever its argument. Setting a state also lists it; AddState still accepts it.
  Shared<StateNode> GetDefaultState() const { return defaultState; }
  void SetDefaultState(Shared<StateNode> state);

  bool IsPlaying() const { return isPlaying_; }
  void Play(std::string_view stateName = {});
  void Play(int stateId);
  virtual void Stop();
  virtual void Update();  // takes at most one transition

  // At once, playing or not. The active state is left and entered again; an unknown one leaves none active.
  void ChangeState(std::string_view name) { Change(GetState(name)); }
  void ChangeState(int stateId) { Change(GetState(stateId)); }

 protected:
  virtual void OnPlay() {}  // the default state has become the active one
  virtual void OnChanged() {}  // a state, or none, has been entered

  Shared<StateNode> currentState;
  bool isCurrentExecuted = false;  // the active state's OnExecute has run; Stop and Play keep it

 private:
  void Remove(const Shared<StateNode>& state);
  void Change(Shared<StateNode> state);

  std::vector<Shared<StateNode>> nodeList;
  Shared<StateNode> defaultState;
  bool isPlaying_ = false;
};

}  // namespace TolvekCore::FSM

namespace Demo::Utility {

class IFSMStatus : public platform::SharedObject {
 public:
  virtual void Init() = 0;
  virtual void Enter() = 0;
  virtual void Exit() = 0;
  virtual void FixedUpdate(double fTick) = 0;
  virtual std::string GetType() = 0;
};

// Switches between statuses at the start of a step.
class FSMSystem : public platform::SharedObject {
 public:
  virtual void ChangeStatus(platform::Shared<IFSMStatus> nextStatus) { mNextStatus = std::move(nextStatus); }
  virtual void FixedUpdate(double fTick);

 private:
  platform::Shared<IFSMStatus> mCurStatus, mNextStatus;
};

}  // namespace Demo::Utility
