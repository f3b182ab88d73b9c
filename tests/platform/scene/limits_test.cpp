// Where the tree ends, and what may change while it is walked.
#include <gtest/gtest.h>

#include "platform/scene/app.h"
#include "platform/scene/object_helper.h"
#include "platform/scene/templates.h"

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
      for (int i = 0; i < 3; ++i) DestroyNow(object->Components()[0]);  // before, itself and behind
      for (int i = 0; i < 40; ++i) add('x');
    }
    if (seen.back() == 'x') DestroyNow(object);
  }
  EXPECT_EQ(seen, "abdex");
}

TEST(Trees, HaveAGreatestDepth) {
  App app;
  const auto top = SceneObject::Create("top"), pair = SceneObject::Create("pair");
  SceneObject::Create("below", pair);
  Ref<SceneObject> deepest = top;
  for (int depth = 1; depth < SceneObject::kDeepest; ++depth) deepest = SceneObject::Create("level", deepest);
  EXPECT_THROW(SceneObject::Create("more", deepest), std::length_error);
  EXPECT_THROW(pair->SetParent(deepest->Parent()), std::length_error);
  EXPECT_THROW(Instantiate(top, pair), std::length_error);
  EXPECT_EQ(TemplateRoot()->ChildCount(), 0) << "the copy is not left behind";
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
    EXPECT_STREQ(error.what(), "null reference: none used as platform::SceneObject");
  }
}

}  // namespace
}  // namespace platform
