// The greatest depth of the tree, and changes to it while it is walked.
#include <gtest/gtest.h>

#include <cmath>

#include "platform/scene/app.h"
#include "platform/scene/object_helper.h"
#include "platform/scene/templates.h"
#include "support/caught_log.h"

namespace platform {
namespace {

struct Named : Component {
  char name = 0;
};

TEST(Components, MayChangeWhileTheyAreWalked) {
  App app;
  const auto object = SceneObject::Create("object");
  const auto add = [&](char name) { object->Add<Named>()->name = name; };
  for (const char name : {'a', 'b', 'c', 'd', 'e'}) add(name);
  std::string seen;
  for (Component* component : object->Components()) {
    seen += static_cast<Named*>(component)->name;
    if (seen.back() == 'b') {
      // Index 0 is used three times because the rest move forward after a removal. This ends a,
      // then b, which is being visited, then c, which the walk has not reached and which must
      // therefore be missing from seen.
      for (int i = 0; i < 3; ++i) DestroyNow(object->Components()[0]);  // a, b and c
      // The list grows from two to 42 entries in mid-walk, and the walk must still go on with d, e
      // and then the new ones.
      for (int i = 0; i < 40; ++i) add('x');
    }
    // Ends the object with 39 x still ahead, so a single x in the result shows that the walk stops
    // there.
    if (seen.back() == 'x') DestroyNow(object);
  }
  EXPECT_EQ(seen, "abdex");
}

TEST(Trees, HaveAGreatestDepth) {
  App app;
  const auto top = SceneObject::Create("top"), pair = SceneObject::Create("pair");
  SceneObject::Create("below", pair);
  Ref<SceneObject> deepest = top;
  // With top counted as level 1, the loop adds kDeepest - 1 levels, so deepest stands on the last
  // level allowed.
  for (int depth = 1; depth < SceneObject::kDeepest; ++depth) deepest = SceneObject::Create("level", deepest);
  EXPECT_THROW(SceneObject::Create("more", deepest), std::length_error);
  // pair brings a child along. Under the parent of deepest, pair itself would just fit, but below
  // would be one level too deep.
  EXPECT_THROW(pair->SetParent(deepest->Parent()), std::length_error);
  EXPECT_THROW(Instantiate(top, pair), std::length_error);
  EXPECT_EQ(TemplateRoot()->ChildCount(), 0) << "the copy is not left behind";
  // One level higher both fit, with below exactly on the last level, so this must not throw.
  pair->SetParent(deepest->Parent()->Parent());
}

TEST(Scenes, AreNoOrdinaryObjects) {
  App app;
  const Ref<SceneObject> scene = LoadedScenes().back(), inside = SceneObject::Create("inside");
  scene->SetActive(false);
  EXPECT_FALSE(inside->IsActive());
  scene->SetPosition({1, 2, 3});
  scene->SetRotation(scene->Rotation());
  EXPECT_THROW(scene->SetParent(LoadedScenes()[0]), std::invalid_argument);
  EXPECT_THROW(DestroyNow(TemplateRoot()), std::invalid_argument);
  DestroyNow(scene);
  EXPECT_FALSE(inside);
  EXPECT_TRUE(SceneObject::Create("after the last scene")->IsActive());
}

TEST(Placements, KeepTheirOldValueWhenGivenNoNumber) {
  App app;
  CaughtLog log;
  const float none = std::nanf(""), endless = INFINITY;
  const auto object = SceneObject::Create("object"), above = SceneObject::Create("above");
  object->SetParent(above);
  above->SetLocalScale({2, 2, 2});
  object->SetRect({.position = {1, 2}});
  const Matrix before = object->World();
  object->SetPosition({none, 0, 0});
  object->SetLocalPosition({0, endless, 0});
  object->SetLocalScale({1, none, 1});
  object->SetRotation({0, 0, none, 1});
  object->SetRect({.position = {3, 4}, .sizeDelta = {none, 1}});
  EXPECT_EQ(object->World().Origin(), before.Origin());
  // A point off the origin also shows a changed rotation or scale, which Origin() cannot.
  EXPECT_EQ(object->World() * Vec3(1, 1, 1), before * Vec3(1, 1, 1));
  // Five refused calls leave one entry.
  EXPECT_EQ(log.entries.size(), 1u) << log.Text();
  object->SetLocalPosition({5, 6, 7});
  EXPECT_EQ(object->Position(), (Vec3{10, 12, 14}));
}

TEST(ObjectNames, CountOnUntilOneIsFree) {
  App app;
  const std::vector<Ref<Object>> all{SceneObject::Create("box"), SceneObject::Create("box 1"), nullptr};
  EXPECT_EQ(Engine::Ambrel::Helpers::UObjectHelper::UniqueName(all, "box"), "box 2");
}

TEST(NullErrors, NameTheClass) {
  try {
    Ref<SceneObject>()->Path();
    FAIL();
  } catch (const NullReference& error) {
    EXPECT_STREQ(error.what(), "null reference: none used as platform.SceneObject");
  }
}

}  // namespace
}  // namespace platform
