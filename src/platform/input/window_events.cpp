#include "platform/input/window_events.h"

#include <SDL2/SDL.h>

#include <iterator>
#include <utility>

#include "base/log.h"
#include "platform/device/device.h"
#include "platform/device/preferences.h"
#include "platform/input/input.h"
#include "platform/scene/app.h"

namespace platform {
namespace {

constexpr struct {
  SDL_Keycode code;
  Key key;
} kNamedKeys[] = {
    {SDLK_AC_BACK, Key::Back},
    {SDLK_ESCAPE, Key::Back},
    {SDLK_RETURN, Key::Return},
    {SDLK_KP_ENTER, Key::Return},
    {SDLK_TAB, Key::Tab},
    {SDLK_SPACE, Key::Space},
    {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_DELETE, Key::Delete},
    {SDLK_INSERT, Key::Insert},
    {SDLK_HOME, Key::Home},
    {SDLK_END, Key::End},
    {SDLK_PAGEUP, Key::PageUp},
    {SDLK_PAGEDOWN, Key::PageDown},
    {SDLK_LEFT, Key::Left},
    {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},
    {SDLK_DOWN, Key::Down},
    {SDLK_LSHIFT, Key::Shift},
    {SDLK_RSHIFT, Key::Shift},
    {SDLK_LCTRL, Key::Control},
    {SDLK_RCTRL, Key::Control},
    {SDLK_LALT, Key::Alt},
    {SDLK_RALT, Key::Alt},
    {SDLK_LGUI, Key::Command},
    {SDLK_RGUI, Key::Command},
    {SDLK_BACKQUOTE, Key::Backquote},
    {SDLK_MINUS, Key::Minus},
    {SDLK_EQUALS, Key::Equals},
    {SDLK_COMMA, Key::Comma},
    {SDLK_PERIOD, Key::Period},
    {SDLK_SLASH, Key::Slash},
};

Key KeyOf(SDL_Keycode code) {
  if (code >= SDLK_a && code <= SDLK_z) return Key(int(Key::A) + code - SDLK_a);
  if (code >= SDLK_0 && code <= SDLK_9) return Key(int(Key::Digit0) + code - SDLK_0);
  if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::F1) + code - SDLK_F1);
  for (const auto& named : kNamedKeys)
    if (named.code == code) return named.key;
  return Key::None;
}

Vec2 SizeOf(Uint32 windowId) {
  int width = 1, height = 1;
  if (SDL_Window* window = SDL_GetWindowFromID(windowId)) SDL_GetWindowSize(window, &width, &height);
  return {float(width), float(height)};
}
Vec2 FromTopLeft(Uint32 windowId, int x, int y) { return {float(x), SizeOf(windowId).y - float(y)}; }

int ButtonOf(Uint8 button) { return button == SDL_BUTTON_LEFT ? 0 : button == SDL_BUTTON_RIGHT ? 1 : 2; }

// Fingers get small numbers, lowest free first, whatever the system calls them. Two devices may use the same
// id, also the mouse, of whose left button a phone makes a finger.
int FingerOf(const SDL_TouchFingerEvent& finger, bool ends) {
  const std::pair id(finger.touchId, finger.fingerId);
  static std::pair<SDL_TouchID, SDL_FingerID> known[16];
  static bool used[16];
  int free = -1;
  for (int i = int(std::size(known)); i--;) {
    if (used[i] && known[i] == id) {
      used[i] = !ends;
      return i;
    }
    if (!used[i]) free = i;
  }
  if (free < 0) return int(std::size(known)) - 1;
  known[free] = id;
  used[free] = !ends;
  return free;
}

void FeedFinger(const SDL_TouchFingerEvent& finger, InputEvent::Kind kind) {
  const Vec2 size = SizeOf(finger.windowID);
  Input::Feed({.kind = kind,
               .id = FingerOf(finger, kind == InputEvent::FingerUp),
               .position = {finger.x * size.x, (1 - finger.y) * size.y},
               .time = finger.timestamp / 1000.0});
}

void FeedKey(const SDL_KeyboardEvent& event, InputEvent::Kind kind) {
  const Key key = KeyOf(event.keysym.sym);
  if (key != Key::None) Input::Feed({.kind = kind, .key = key, .repeat = event.repeat != 0});
}

bool OpenTiltSensor() {  // its events come from then on
  if (SDL_InitSubSystem(SDL_INIT_SENSOR)) return false;
  for (int i = 0; i < SDL_NumSensors(); ++i)
    if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL && SDL_SensorOpen(i)) return true;
  return false;
}

void Handle(const SDL_Event& event, App& app) {
  switch (event.type) {
    case SDL_FINGERDOWN:
      return FeedFinger(event.tfinger, InputEvent::FingerDown);
    case SDL_FINGERMOTION:
      return FeedFinger(event.tfinger, InputEvent::FingerMove);
    case SDL_FINGERUP:
      return FeedFinger(event.tfinger, InputEvent::FingerUp);
    case SDL_MOUSEMOTION:
      if (event.motion.which == SDL_TOUCH_MOUSEID) return;  // copied from a finger's event
      return Input::Feed({.kind = InputEvent::MouseMove,
                          .position = FromTopLeft(event.motion.windowID, event.motion.x, event.motion.y)});
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (event.button.which == SDL_TOUCH_MOUSEID) return;
      return Input::Feed(
          {.kind = event.type == SDL_MOUSEBUTTONDOWN ? InputEvent::MouseDown : InputEvent::MouseUp,
           .id = ButtonOf(event.button.button),
           .position = FromTopLeft(event.button.windowID, event.button.x, event.button.y),
           .time = event.button.timestamp / 1000.0});
    case SDL_MOUSEWHEEL:
      return Input::Feed(
          {.kind = InputEvent::Wheel, .value = {event.wheel.preciseX, event.wheel.preciseY, 0}});
    case SDL_KEYDOWN:
      return FeedKey(event.key, InputEvent::KeyDown);
    case SDL_KEYUP:
      return FeedKey(event.key, InputEvent::KeyUp);
    case SDL_TEXTINPUT:
      return Input::Feed({.kind = InputEvent::Text, .text = event.text.text});
    case SDL_TEXTEDITING:
      return Input::Feed({.kind = InputEvent::Composition, .text = event.edit.text});
    case SDL_SENSORUPDATE: {
      constexpr float kGravity = 9.80665f;
      const float* a = event.sensor.data;
      return Input::Feed(
          {.kind = InputEvent::Tilt, .value = {a[0] / kGravity, a[1] / kGravity, a[2] / kGravity}});
    }
    case SDL_APP_WILLENTERBACKGROUND:
      app.Pause(true);
      Preferences::Save();  // a phone may end the program now without a word
      return;
    case SDL_APP_LOWMEMORY:
      if (Requests().lowMemory) Guarded(Requests().lowMemory, "low memory");
      return;
    case SDL_APP_DIDENTERFOREGROUND:
      return app.Pause(false);
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) app.Focus(true);
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) app.Focus(false);
      return;
  }
}

}  // namespace

bool PumpWindowEvents(App& app) {
  [[maybe_unused]] static const bool feelsTilt = OpenTiltSensor();
  Requests().neverSleep ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
  bool open = true;
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    if (event.type == SDL_QUIT) open = false;
    Handle(event, app);
  }
  return open;
}

}  // namespace platform
