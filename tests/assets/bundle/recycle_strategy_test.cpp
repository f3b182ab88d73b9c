#include "assets/bundle/small_game.h"
#include "platform/scene/time.h"

namespace Engine::Bundle {
namespace {

class Recycling : public SmallGame {
 protected:
  int ChecksUntilClosed() {  // each step passes the next check, which is due after a second
    int checks = 0;
    for (; !loader->loadedBundleMap.empty() && checks < 10; ++checks) app.Step(1.25);
    return checks;
  }
};

TEST_F(Recycling, TheDelayRunsFromTheCheckThatFindsABundleIdle) {
  Start();
  TextOf("motto");
  EXPECT_EQ(ChecksUntilClosed(), 3);

  TextOf("motto");
  app.Run(2, 1.25);
  const BindId id = Asseter::Bind("motto", holder);  // just before the bundle closes
  app.Step(1.25);
  Asseter::Unbind(id);
  EXPECT_EQ(ChecksUntilClosed(), 3);

  strategy->DelayUnloadedBundleTime = 0;
  TextOf("motto");
  EXPECT_EQ(ChecksUntilClosed(), 1);
}

TEST_F(Recycling, GameTimePacesTheChecksAndRealTimeTheDeadlines) {
  Packed("camp").inTimeUnload = true;
  Start();
  TextOf("hello");
  app.Step(1.25);
  Time::SetScale(0);
  app.Run(10, 1);
  EXPECT_EQ(Open(), "texts:0 ");

  // A bundle with `inTimeUnload` closes in the next frame, without a check, unless it is used again.
  BindId id;
  const auto camp = Asseter::LoadAsset<SceneObject>("camp", holder, id);
  Asseter::Unbind(id);
  const auto copy = Asseter::Instantiate(camp);
  app.Step(1);
  Asseter::Destroy(copy);
  EXPECT_EQ(Open(), "icons:1 texts:0 camp:0 ");
  app.Step(1);
  EXPECT_EQ(Open(), "texts:0 ");

  Time::SetScale(1);
  EXPECT_EQ(ChecksUntilClosed(), 1);
}

TEST_F(Recycling, WhatExceedsTheLimitAllGoesInTheNextFrame) {
  AddTexts(100);
  Start();
  for (int i = 0; i < 100; ++i) TextOf(std::to_string(i));
  app.Run(3, 1.25);
  EXPECT_EQ(loader->loadedBundleMap.size(), 60u);
  app.Step(0);
  EXPECT_EQ(Open(), "");
}

}  // namespace
}  // namespace Engine::Bundle
