#include "platform/input/input.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "platform/input/window_events.h"
#include "platform/scene/app.h"

namespace platform {
namespace {

std::string Frame() {
  static constexpr const char* kPhase[] = {"began", "moved", "still", "ended", "canceled"};
  Input::NewFrame();
  std::string text;
  for (const Touch& touch : Input::Touches()) {
    text +=
        std::to_string(touch.finger) + kPhase[int(touch.phase)] + std::to_string(int(touch.delta.x)) + " ";
  }
  if (Input::MousePressed(0)) text += "pressed ";
  if (Input::MouseReleased(0)) text += "released ";
  return text;
}

TEST(Input, AQuickTapIsSeenInTwoFrames) {
  Input::Clear();
  Input::Feed({.kind = InputEvent::FingerDown, .id = 1, .position = {10, 10}, .time = 1});
  Input::Feed({.kind = InputEvent::FingerUp, .id = 1, .position = {12, 10}, .time = 1.1});
  Input::Feed({.kind = InputEvent::FingerDown, .id = 1, .position = {12, 10}, .time = 1.2});
  EXPECT_EQ(Frame(), "1began0 ");
  EXPECT_EQ(Frame(), "1ended2 ");
  EXPECT_EQ(Frame(), "1began0 ");
  EXPECT_EQ(Input::Touches()[0].taps, 2);
  Input::Feed({.kind = InputEvent::FingerMove, .id = 1, .position = {20, 10}});
  Input::Feed({.kind = InputEvent::FingerMove, .id = 1, .position = {25, 10}});
  EXPECT_EQ(Frame(), "1moved13 ");
  EXPECT_EQ(Frame(), "1still0 ");
}

TEST(Input, ALostUpEventHoldsNothingUp) {
  Input::Clear();
  Input::Feed({.kind = InputEvent::FingerDown});
  EXPECT_EQ(Frame(), "0began0 ");
  Input::Feed({.kind = InputEvent::FingerDown, .position = {5, 0}});
  Input::Feed({.kind = InputEvent::MouseDown});
  EXPECT_EQ(Frame(), "0moved5 pressed ");
  Input::Feed({.kind = InputEvent::FingerUp, .position = {5, 0}});
  EXPECT_EQ(Frame(), "0ended0 ");
}

TEST(Input, AFingerAndAMouseButtonAreTwoTouches) {  // of the button a phone makes a touch, too
  SDL_InitSubSystem(SDL_INIT_EVENTS);
  Input::Clear();
  App app;
  const auto hear = [&](Uint32 type, SDL_TouchID device) {
    SDL_Event event{.tfinger{.type = type, .touchId = device}};
    SDL_PushEvent(&event);
    PumpWindowEvents(app);
    return Frame();
  };
  EXPECT_EQ(hear(SDL_FINGERDOWN, 1), "0began0 ");
  EXPECT_EQ(hear(SDL_FINGERDOWN, SDL_MOUSE_TOUCHID), "0still0 1began0 ");
  EXPECT_EQ(hear(SDL_FINGERUP, SDL_MOUSE_TOUCHID), "0still0 1ended0 ");
  EXPECT_EQ(hear(SDL_FINGERUP, 1), "0ended0 ");
}

TEST(Input, ButtonsAndKeys) {
  Input::Clear();
  Input::Feed({.kind = InputEvent::MouseDown, .position = {3, 4}});
  Input::Feed({.kind = InputEvent::MouseUp, .position = {5, 4}});
  Input::Feed({.kind = InputEvent::KeyDown, .key = Key::Back});
  EXPECT_EQ(Frame(), "pressed ");
  EXPECT_TRUE(Input::MouseHeld(0) && !Input::Pressed(Key::Back)) << "later events wait, in order";
  EXPECT_EQ(Frame(), "released ");
  EXPECT_TRUE(Input::Pressed(Key::Back) && Input::MousePosition().x == 5);
  Frame();
  EXPECT_TRUE(Input::Held(Key::Back) && !Input::Pressed(Key::Back));
}

TEST(Input, KeysKnowWhatWasHeldWithThem) {
  Input::Clear();
  Input::Feed({.kind = InputEvent::KeyDown, .key = Key::Control});
  Input::NewFrame();
  Input::Feed({.kind = InputEvent::KeyDown, .key = Key::V});
  Input::Feed({.kind = InputEvent::KeyUp, .key = Key::Control});
  Input::NewFrame();
  EXPECT_TRUE(Input::Events()[0].control && !Input::Held(Key::Control)) << "let go within the same frame";
}

}  // namespace
}  // namespace platform
