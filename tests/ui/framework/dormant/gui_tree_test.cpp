#include <gtest/gtest.h>

#include "platform/device/socket.h"
#include "ui/framework/dormant/game.h"
#include "ui/framework/manager/game_event.h"

using namespace TolvekGame;
using platform::Make;
using Node = GUITreeComponent::Node;

namespace {

struct QuietNode : GUITreeComponent {
  using GUITreeComponent::GUITreeComponent;
  void OnNodeActive() override {}
  void OnNodeRelease() override {}
};

// r holds a and b; a holds c.
class GuiTree : public testing::Test {
 protected:
  GuiTree() {
    r->AttachChild({b, a, b});
    a->AttachChild({c});
  }
  void Watch(GUIManager& manager) {
    manager.AddEvent(GameEvent::GameTreeNodeChange, [this](TolvekCore::EventArgs args) {
      for (const auto& [node, active] : *args[0].As<const NodeChanges>())
        told += (active ? "+" : "-") + node->Name();
      told += " ";
    });
  }
  Node r = Make<QuietNode>("r"), a = Make<QuietNode>("a"), b = Make<QuietNode>("b"), c = Make<QuietNode>("c");
  std::string told;
};

TEST_F(GuiTree, TheTreeClosesWhatItLeavesAndRemembersTheWay) {
  const auto tree = Make<GUITreeManager>(r);
  Watch(*tree);
  EXPECT_EQ(tree->Goto("r/a/c"), c);
  EXPECT_EQ(tree->Goto("r/b"), b);
  EXPECT_EQ(tree->Goto("r/b"), b);
  EXPECT_FALSE(tree->Goto("r/a/x") || tree->Goto("a"));
  EXPECT_EQ(told, "+r+a+c -c-a+r+b  ");
  EXPECT_FALSE(c->CurrentParent);

  EXPECT_EQ(tree->GotoBack(), c);
  EXPECT_EQ(tree->GotoBack(), r);
  EXPECT_FALSE(tree->GotoBack() || tree->GotoParent());
  EXPECT_EQ(tree->GotoForward(), c);
  EXPECT_EQ(tree->GotoParent(), a);
  EXPECT_FALSE(tree->GotoForward());

  c->CloseParentWhenActive = true;
  tree->GotoChild("c");
  EXPECT_TRUE(c->IsActive && !a->IsActive && !r->IsActive);
}

TEST_F(GuiTree, TheStackOnlyOpens) {
  const auto stack = Make<GUIStackManager>(r);
  Watch(*stack);
  EXPECT_THROW(stack->GetLastComponent(), std::out_of_range);
  stack->GotoChild("b", false);
  stack->Goto("r/a", {b}, true);
  EXPECT_EQ(told, "-b+r+a ");
  EXPECT_TRUE(b->IsActive);
  EXPECT_EQ(stack->GetLastComponent(), "r/b");
  EXPECT_EQ(stack->GetNode("c"), c);
  EXPECT_FALSE(stack->GetNode("b"));  // attached again, it is no first child
}

TEST(GuiGame, DataIsHandedOverOnceAndAskedForByItsType) {
  struct Town : Game {
    Node RootComponent() override { return {}; }
    void Start() override {}
    void Update() override {}
  } town;
  town.SavePassData("shop", {1, 2});
  EXPECT_EQ(town.GetPassData("shop").value().size(), 2u);
  EXPECT_FALSE(town.GetPassData("shop"));

  NetViewData data;
  data.Container = {{"gold", 5}, {"hero", nullptr}};
  EXPECT_EQ(*data.Get<const int>("gold"), 5);
  EXPECT_FALSE(data.Get<const int>("hero"));
  EXPECT_THROW(data.Get<const float>("gold"), std::invalid_argument);
  EXPECT_THROW(data.Get<const int>("wood"), std::out_of_range);
}

TEST(GuiGame, ConnectReachesAListener) {
  platform::TcpListener server({.address = {127, 0, 0, 1}});
  Connect link;
  link.Open("127.0.0.1", server.Port());
  EXPECT_TRUE(server.Accept(30));
}

}  // namespace
