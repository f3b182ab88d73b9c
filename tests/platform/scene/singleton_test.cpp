#include "platform/scene/singleton.h"

#include <gtest/gtest.h>

#include "platform/scene/app.h"

namespace SingletonTest {

using namespace platform;

std::string told;

template <class Base>
struct Telling : Base {
  void Init() override { told += "init " + this->object->Path() + "|"; }
  void Dispose() override { told += "dispose|"; }
  void OnDestroy() override { told += "~" + this->object->Path() + "|"; }
};
struct SoundManager : Telling<OvoSingleton<SoundManager>> {};
struct NetManager : Telling<TolvekAmbrel::Misc::SingletonManager<NetManager>> {};

class ComponentSingletons : public testing::Test {
 protected:
  ComponentSingletons() { told.clear(); }
  App app;
};

TEST_F(ComponentSingletons, MadeUnderBootOnFirstUse) {
  SoundManager::Instance()->Startup();
  NetManager::Instance();
  EXPECT_EQ(told, "init SoundManager|init NetManager|") << "initialised before it moves";
  EXPECT_EQ(SoundManager::Instance()->object->Path(), "Boot/SoundManager");
  EXPECT_EQ(SceneObject::Find("Boot")->ChildCount(), 2);
  CloseScene(LoadedScenes().back());
  EXPECT_TRUE(SoundManager::Exists()) << "kept across loads";
}

TEST_F(ComponentSingletons, OnePlacedInASceneServes) {
  const auto placed = SceneObject::Create("Launcher")->Add<SoundManager>();
  EXPECT_EQ(SoundManager::Instance(), placed);
  EXPECT_FALSE(SceneObject::Find("Boot"));
}

TEST_F(ComponentSingletons, ASecondOne) {
  const auto sound = SoundManager::Instance();
  const auto net = NetManager::Instance();
  told.clear();
  const auto object = SceneObject::Create("second");
  EXPECT_TRUE(object->Add<NetManager>());
  EXPECT_EQ(told, "init second|") << "this kind lives";
  EXPECT_FALSE(object->Add<SoundManager>());
  EXPECT_FALSE(object) << "that kind ends with its whole object";
  EXPECT_TRUE(SoundManager::Instance() == sound && NetManager::Instance() == net);
}

TEST_F(ComponentSingletons, Teardown) {
  SoundManager::Instance()->DestroySelf();
  EXPECT_EQ(told, "init SoundManager|dispose|~Boot/SoundManager|");

  const auto again = SoundManager::Instance();
  NetManager::Instance()->StartRoutine(again->CoDestroySelf());
  EXPECT_EQ(SoundManager::Instance(), again) << "its teardown takes a frame";
  app.Step(0.01);
  EXPECT_FALSE(SoundManager::Exists());
}

}  // namespace SingletonTest
