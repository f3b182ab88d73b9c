/*
 * Exercises the static helpers for scene objects through small trees built by path. The cases
 * cover searching and walking a tree, holding a world placement across a change of parent, copying
 * a component and telling templates from live objects. Each case makes its own App before it
 * touches an object.
 */
#include "platform/scene/object_helper.h"

#include <gtest/gtest.h>

#include "base/methods.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"

namespace ObjectHelperTest {

using namespace platform;
using Helper = Engine::Ambrel::Helpers::UObjectHelper;

class Lamp : public Component {
 public:
  std::string bulb = "none";
  float Power() const { return power_; }
  void SetPower(float power) { power_ = power; }

 private:
  float power_ = 0;
};
DESCRIBE(Lamp, Component) {
  FIELDS(bulb);
  PROPERTY(power, Power, SetPower);
}

TEST(ObjectHelper, ObjectsByPath) {
  App app;
  const auto c = Helper::MakeChild("A/B/C");
  EXPECT_EQ(c->Path(), "A/B/C");
  EXPECT_EQ(Helper::MakeChild("A/B/C"), c);
  EXPECT_EQ(Helper::MakeChild(c, "D/E")->Path(), "A/B/C/D/E");
  const auto root = Helper::GetRoot(c);
  EXPECT_EQ(Helper::FindInChildren(root, "E")->Path(), "A/B/C/D/E");
  // The search starts below the object given, so root A does not find itself.
  EXPECT_FALSE(Helper::FindInChildren(root, "A"));
  root->layer = 4;
  Helper::SyncLayer(root);
  EXPECT_EQ(c->layer, 4);
  std::string visited;
  EXPECT_FALSE(Helper::Foreach(root, [&](Helper::Transform one) {
    visited += one->name;
    // Returning false at c ends the walk, so D and E are not visited and Foreach reports false.
    return one != c;
  }));
  EXPECT_EQ(visited, "ABC");
}

TEST(ObjectHelper, KeepsAPlacement) {
  App app;
  const auto a = Helper::MakeChild("a"), b = Helper::MakeChild("b");
  a->SetPosition({5, 0, 0});
  b->SetPosition({1, 2, 3});
  EXPECT_TRUE(Helper::BeginKeepWorld(b));
  EXPECT_FALSE(Helper::BeginKeepWorld(b));
  Helper::AttachChild(a, b);
  // Attaching keeps the local placement: 5 of a plus 1 of b. EndKeepWorld then brings back the
  // world x of 1 noted at the start, and a second call has nothing left to restore.
  EXPECT_EQ(b->Position().x, 6);
  Helper::EndKeepWorld(b);
  EXPECT_EQ(b->Position().x, 1);
  Helper::EndKeepWorld(b);
  Helper::Normalize(b);
  EXPECT_EQ(b->Position().x, 5);
}

TEST(ObjectHelper, CopiesAComponent) {
  App app;
  const auto from = Helper::MakeChild("from"), to = Helper::MakeChild("to");
  EXPECT_FALSE(Helper::CopyComponent(TypeOf<Lamp>(), from, to));
  const auto lamp = from->Add<Lamp>();
  lamp->bulb = "E27";
  lamp->SetPower(7);
  EXPECT_TRUE(Helper::CopyComponent(TypeOf<Lamp>(), from, to));
  EXPECT_EQ(to->Get<Lamp>()->bulb, "E27");
  EXPECT_EQ(to->Get<Lamp>()->Power(), 7);
  EXPECT_EQ(Helper::GetTransform(lamp), from);
}

TEST(ObjectHelper, TellsTemplatesApart) {
  App app;
  const auto lamp = LoadTemplate(R"({"name": "lamp", "children": [{"name": "bulb"}]})");
  EXPECT_TRUE(Helper::IsAsset(lamp->Child(0)));
  Helper::DestroyImmediate(lamp);
  // A template survives DestroyImmediate, so it can still be cloned below.
  EXPECT_TRUE(lamp);
  EXPECT_FALSE(Helper::IsAsset(Helper::Clone(lamp, 2)[1]));
}

}  // namespace ObjectHelperTest
