/*
 * Runs small state machines whose actions write to a string, so that the order of callbacks can be
 * compared as text. Play starts from the default state, Update performs transitions and updates,
 * and Stop exits the current state. Further tests cover callbacks that alter the machine while it
 * runs, ownership of states and actions, short-circuiting conditions, and a separate switcher that
 * puts a change off until its next step.
 */
#include "core/dormant/state_machine.h"

#include <gtest/gtest.h>

namespace TolvekCore::FSM {
namespace {

using platform::Make;

// Adds its name and a mark for each callback: + enter, ! execute, . update, - exit.
struct Noted : StateAction {
  Noted(std::string& notes, char name) : notes(notes), name(name) {}
  void Note(char what) { ((notes += name) += what) += ' '; }
  void OnEnter() override { Note('+'); }
  void OnExecute() override { Note('!'); }
  void OnUpdate() override { Note('.'); }
  void OnExit() override { Note('-'); }
  std::string& notes;
  char name;
};

// `notes` and `machine` must stay declared above the states, since State() uses both while the
// later members are being initialised.
struct Machine {
  std::string notes;
  Shared<StateMachine> machine = Make<StateMachine>();
  Shared<StateNode> a = State(1, 'a'), b = State(2, 'b'), c = State(3, 'c');

  Shared<StateNode> State(int id, char name) {
    auto state = Make<StateNode>(id, std::string(1, name));
    state->AddAction(Make<Noted>(notes, name));
    machine->AddState(state);
    return state;
  }
  // Hands over what was noted and empties it, so each check sees just the calls since the last
  // one.
  std::string Notes() { return std::exchange(notes, ""); }
};

TEST(StateMachine, TakesTheFirstOpenWay) {
  Machine m;
  bool open = false;
  const auto isOpen = Make<Condition>([&] { return open; });
  m.a->AddTransation(Make<ConditionTransation>(m.a, isOpen));
  m.b->AddTransation(Make<ConditionTransation>(m.c, isOpen));
  m.b->AddTransation(Make<ConditionTransation>(m.a, isOpen));

  m.machine->Play();
  m.machine->Update();
  EXPECT_EQ(m.Notes(), "") << "no state to start in";
  m.machine->Stop();
  m.machine->SetDefaultState(m.a);
  m.machine->Play("b");
  m.machine->Update();
  m.machine->Update();
  // The starting state is executed but gets no enter call, hence no "a+".
  EXPECT_EQ(m.Notes(), "a! a. a. ") << "the default state, whatever is asked for";
  open = true;
  m.machine->Update();
  EXPECT_EQ(m.Notes(), "a. ") << "a way back to itself is none";
  m.machine->ChangeState(2);
  m.machine->Update();
  // One Update passes through two states. b is entered and left without being executed because its
  // way out is already open, and c wins over a because it was added first.
  EXPECT_EQ(m.Notes(), "a- b+ b- c+ c! c. ");
  m.machine->ChangeState("nowhere");
  m.machine->Update();
  // An unknown name still leaves the current state, after which there is nothing to update.
  EXPECT_EQ(m.Notes(), "c- ");
}

TEST(StateMachine, StartsAgainWithoutExecuting) {
  Machine m;
  m.machine->SetDefaultState(m.a);
  for (int i = 0; i < 2; ++i) {
    m.machine->Play();
    m.machine->Update();
    m.machine->Stop();
  }
  // The second Play neither enters nor executes the state again; it goes straight to updating.
  EXPECT_EQ(m.Notes(), "a! a. a- a. a- ");
}

TEST(StateMachine, AnActionMayStopIt) {
  Machine m;
  m.machine->SetDefaultState(m.a);
  m.a->AddAction(Make<DelegateStateAction>([&] { m.machine->Stop(); }));
  m.machine->Play();
  m.machine->Update();
  // Stop comes from inside a callback; the state is still exited, but not updated any more.
  EXPECT_EQ(m.Notes(), "a! a- ");
}

TEST(StateMachine, CallbacksMayChangeOrDropIt) {
  Machine m;
  Ref<StateNode> outside;
  {
    const auto state = Make<StateNode>(9);  // after this block only `way` holds it
    outside = state;
    state->AddAction(Make<DelegateStateAction>([&] { m.machine = nullptr; }));
    // The state owns a transition that leads back to itself. Counting references alone would never
    // free this circle.
    state->AddTransation(Make<ConditionTransation>(state, Make<Condition>([] { return false; })));
    const auto way = Make<ConditionTransation>(state, Make<Condition>([] { return true; }));
    m.a->AddTransation(Make<ConditionTransation>(m.b, Make<Condition>([&m, way] {
                                                   // The list grows while the machine is walking
                                                   // through it, so a reference or iterator held across
                                                   // Check() would dangle. The added way is open and
                                                   // leads to the outside state, whose action then
                                                   // drops the machine in the middle of its own Update.
                                                   for (int i = 0; i < 9; ++i) m.a->AddTransation(way);
                                                   return false;
                                                 })));
  }
  m.machine->SetDefaultState(m.a);
  m.machine->Play();
  m.machine->Update();
  EXPECT_FALSE(m.machine) << "the state outside was reached";
  EXPECT_FALSE(outside) << "its circle ended with the machine";
}

TEST(StateMachine, Misuse) {
  Machine m;
  const auto action = m.a->Actions()[0];
  EXPECT_THROW(m.machine->AddState(m.a), std::logic_error);
  // An action belongs to one state, and adding the same state to the machine twice is refused as
  // well.
  EXPECT_THROW(m.b->AddAction(action), std::logic_error);
  m.a->RemoveAction(action);
  EXPECT_THROW(m.a->AddAction(action), std::logic_error) << "it stays with its first state";
  EXPECT_THROW(m.machine->AddState(nullptr), platform::NullReference);
  EXPECT_THROW(ConditionTransation(nullptr, nullptr), platform::NullReference);
  m.machine->RemoveState("b");
  EXPECT_FALSE(m.machine->GetState(2));
}

TEST(Conditions, AskNoMoreThanNeeded) {
  int asked = 0;
  const auto yes = Make<Condition>([&] { return ++asked, true; }),
             no = Make<Condition>([&] { return ++asked, false; });
  // And stops at the first false and Or at the first true, so two checks ask two conditions in
  // all.
  EXPECT_FALSE(Make<ConditionAnd>(no, yes)->Check());
  EXPECT_TRUE(Make<ConditionOr>(yes, no)->Check());
  EXPECT_EQ(asked, 2);
  EXPECT_TRUE(Make<ConditionAnd>(yes, yes)->Check());
  EXPECT_FALSE(Make<ConditionOr>(no, no)->Check());
  // An empty array is not an absent one: And over nothing is true, Or over nothing is false, and
  // the absent array below throws.
  const ConditionArray none(std::initializer_list<Shared<ICondition>>{});
  EXPECT_TRUE(Make<ConditionAnd>(none)->Check());
  EXPECT_FALSE(Make<ConditionOr>(none)->Check());
  EXPECT_THROW(ConditionOr{ConditionArray()}, platform::NullReference);
}

struct Status : Demo::Utility::IFSMStatus {
  std::string& notes;
  char name;
  Status(std::string& n, char c) : notes(n), name(c) {}
  void Init() override {}
  void Enter() override { (notes += name) += '+'; }
  void Exit() override { (notes += name) += '-'; }
  void FixedUpdate(double) override { (notes += name) += '.'; }
  // Both statuses give the same type name, so a switch can't depend on the names being different.
  std::string GetType() override { return "status"; }
};

TEST(StatusSwitcher, SwitchesAtTheNextStep) {
  std::string notes;
  const auto system = Make<Demo::Utility::FSMSystem>();
  // A step without any status must do nothing.
  system->FixedUpdate(0.1);
  system->ChangeStatus(Make<Status>(notes, 'a'));
  system->FixedUpdate(0.1);
  system->ChangeStatus(Make<Status>(notes, 'b'));
  EXPECT_EQ(notes, "a+a.");
  system->FixedUpdate(0.1);
  // The pending change is made first: a exits, b enters, and b is updated within the same step.
  EXPECT_EQ(notes, "a+a.a-b+b.");
}

}  // namespace
}  // namespace TolvekCore::FSM
