/*
 * Drives a state machine with two states and compares the order of its callbacks as one string. An
 * action on each state appends the step and the state's id to told, and the machine's change
 * callback appends there too, so their interleaving shows. Told hands out the text and empties it,
 * which lets a test check one stretch at a time.
 */
#include "battle/dormant/fsm.h"

#include <gtest/gtest.h>

namespace BattleSystem::FSM {
namespace {

using platform::Make, platform::Shared;

class Machine : public testing::Test {
 protected:
  struct Teller : StateAction {
    explicit Teller(std::string& told) : told(told) {}
    void OnEnter() override { Tell("enter"); }
    void OnExecute() override { Tell("execute"); }
    void OnUpdate() override { Tell("update"); }
    void OnExit() override { Tell("exit"); }
    void Tell(const char* step) { told += step + std::to_string(StateNode->Id) + " "; }
    std::string& told;
  };

  Machine() {
    for (const Shared<StateNode>& state : {idle, flee}) {
      state->AddAction(Make<Teller>(told));
      machine->AddState(state);
    }
    machine->SetDefaultState(idle);
    machine->OnStateChanged = [this](StateNode* state) {
      told += (state ? "changed" : "lost") + std::to_string(machine->CurrentStateId()) + " ";
    };
  }
  std::string Told() { return std::exchange(told, {}); }

  std::string told;
  Shared<StateMachine> machine = Make<StateMachine>();
  Shared<StateNode> idle = Make<StateNode>(7, "idle"), flee = Make<StateNode>(2, "flee");
};

TEST_F(Machine, TellsOfAChangeBetweenEnteringAndExecuting) {
  machine->Play();
  EXPECT_EQ(machine->CurrentStateId(), 7);
  // Play does not enter the default state: neither enter7 nor changed7 is told, and the first step
  // is execute.
  machine->Update();
  EXPECT_EQ(Told(), "execute7 update7 ");

  // A transition whose condition fails is passed over; the one that holds takes effect within the
  // same Update.
  idle->AddTransation(Make<ConditionTransation>(idle, Make<DefaultCondition>(false)));
  idle->AddTransation(Make<ConditionTransation>(flee, Make<DefaultCondition>(true)));
  machine->Update();
  EXPECT_EQ(Told(), "exit7 enter2 changed2 execute2 update2 ");

  // An unknown name still leaves the current state. The callback then gets null while
  // CurrentStateId gives 2.
  machine->ChangeState("unknown");
  machine->Update();
  EXPECT_EQ(Told(), "exit2 lost2 ");
  EXPECT_EQ(machine->CurrentStateNode(), nullptr);
}

TEST_F(Machine, APauseHoldsStepsButNotChangesAndEndsWithStop) {
  machine->Play();
  machine->Pause();
  machine->Update();
  machine->ChangeState(2);
  machine->Resume();
  machine->Update();
  EXPECT_EQ(Told(), "exit7 enter2 changed2 execute2 update2 ");

  // Stop also lifts the pause, or the Update after Play would tell nothing.
  machine->Pause();
  machine->Stop();
  EXPECT_EQ(machine->CurrentStateId(), 0);
  machine->Play();
  machine->Update();
  EXPECT_EQ(Told(), "exit2 execute7 update7 ");
}

}  // namespace
}  // namespace BattleSystem::FSM
