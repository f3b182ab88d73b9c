#include "platform/canvas/play_sound.h"

#include <gtest/gtest.h>

#include "platform/scene/app.h"

namespace {

TEST(PlaySound, ReportsAClick) {
  platform::App app;
  const auto button = platform::SceneObject::Create("button")->Add<PlaySound>();
  const auto click = platform::Make<platform::PointerEventData>();
  std::vector<int> played;
  const auto press = [&] { SendEvent(button->object, &platform::ClickHandler::OnPointerClick, *click); };
  press();
  PlaySound::OnSoundPlay = [&](int id) { played.push_back(id); };
  press();
  button->EnableClickSound = false;
  press();
  button->EnableClickSound = true;
  PlaySound::Release();
  press();
  EXPECT_EQ(played, std::vector{910003});
}

}  // namespace
