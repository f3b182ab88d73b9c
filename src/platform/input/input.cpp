/*
 * Turns a queue of events into a steady picture of the input for one frame. Feed only queues;
 * NewFrame first ages what the last frame showed, then applies events from the front until one
 * would hide a change that is already visible. That one and all behind it wait for a later frame.
 * The queries read the one shared state, so their answers change only with NewFrame, Clear and
 * Take.
 */
#include "platform/input/input.h"

#include <algorithm>
#include <array>
#include <deque>
#include <stdexcept>
#include <vector>

namespace platform {
namespace {

constexpr double kDoubleTapSeconds = 0.3;
constexpr float kDoubleTapDistance = 30;

struct Switch {  // a button or key
  bool held = false, pressed = false, released = false;
  void Press() {
    // Pressing what is held already is no new press; likewise, releasing what is not held reports
    // nothing.
    pressed = !held;
    held = true;
  }
  void Release() {
    released = held;
    held = false;
  }
  bool Changed() const { return pressed || released; }
};

struct State {
  std::deque<InputEvent> waiting;
  std::vector<InputEvent> events;
  std::vector<Touch> touches;
  Touch lastTap;
  std::array<Switch, 8> buttons;
  std::array<Switch, std::size_t(Key::Count)> keys;
  Vec2 mouse, mouseDelta, wheel;
  bool mouseSeen = false;
  Vec3 acceleration;
  std::string composition;

  Touch* Find(int finger) {
    const auto found = std::ranges::find(touches, finger, &Touch::finger);
    return found == touches.end() ? nullptr : &*found;
  }
  // Numbers out of range share the first or the last switch, in events and in queries alike.
  Switch& Button(int id) { return buttons[std::size_t(std::clamp(id, 0, 7))]; }

  // Whether the event would hide a change that this frame already shows.
  bool MustWait(const InputEvent& event) {
    switch (event.kind) {
      case InputEvent::FingerDown:
      case InputEvent::FingerMove:
      case InputEvent::FingerUp:
      case InputEvent::FingerCancel: {
        const Touch* touch = Find(event.id);
        // A finger that goes down and up at once shows Began now; its up event waits until the
        // next frame has made it Stationary. Moves can follow one another within a frame, but the
        // first one after Began waits too. A finger that comes down again waits until its ended
        // touch is gone.
        return touch && touch->phase != TouchPhase::Moved && touch->phase != TouchPhase::Stationary;
      }
      case InputEvent::MouseDown:
      case InputEvent::MouseUp:
        return Button(event.id).Changed();
      case InputEvent::KeyDown:
        // Repeats leave the switch alone, so they hide nothing.
        return !event.repeat && keys[std::size_t(event.key)].Changed();
      case InputEvent::KeyUp:
        return keys[std::size_t(event.key)].Changed();
      default:
        return false;
    }
  }

  void Begin(const InputEvent& event) {
    Touch touch{event.id, TouchPhase::Began, event.position, event.position, {}, event.time};
    const Vec2 apart = event.position - lastTap.position;
    const bool near = apart.x * apart.x + apart.y * apart.y < kDoubleTapDistance * kDoubleTapDistance;
    // Measured from the start of one touch to the start of the next. Touches at 1.0, 1.2 and 1.4
    // seconds, 10 pixels apart, count 1, 2 and 3 taps. The test for beganAt keeps the empty
    // lastTap from counting as a touch.
    if (near && lastTap.beganAt > 0 && event.time - lastTap.beganAt < kDoubleTapSeconds)
      touch.taps = lastTap.taps + 1;
    lastTap = touch;
    touches.push_back(touch);
  }
  void Move(const InputEvent& event, TouchPhase phase) {
    Touch* touch = Find(event.id);
    // Happens after Clear, when a finger that was down moves on.
    if (!touch) return;
    // Adds up over all moves of the frame, and needs the old position, so it comes before the next
    // line.
    touch->delta = touch->delta + (event.position - touch->position);
    touch->position = event.position;
    touch->phase = phase;
  }
  void MoveMouse(Vec2 to) {
    if (mouseSeen) mouseDelta = mouseDelta + (to - mouse);  // the first position is no move
    mouse = to;
    mouseSeen = true;
  }
  void Apply(const InputEvent& event) {
    switch (event.kind) {
      case InputEvent::FingerDown:  // of one that is down, when its up event was lost: the touch goes on
        return Find(event.id) ? Move(event, TouchPhase::Moved) : Begin(event);
      case InputEvent::FingerMove:
        return Move(event, TouchPhase::Moved);
      case InputEvent::FingerUp:
        return Move(event, TouchPhase::Ended);
      case InputEvent::FingerCancel:
        return Move(event, TouchPhase::Canceled);
      case InputEvent::MouseMove:
        MoveMouse(event.position);
        break;
      case InputEvent::MouseDown:
        MoveMouse(event.position);
        Button(event.id).Press();
        break;
      case InputEvent::MouseUp:
        MoveMouse(event.position);
        Button(event.id).Release();
        break;
      case InputEvent::Wheel:
        wheel = wheel + Vec2{event.value.x, event.value.y};
        break;
      case InputEvent::KeyDown:
        if (!event.repeat) keys[std::size_t(event.key)].Press();
        break;
      case InputEvent::KeyUp:
        keys[std::size_t(event.key)].Release();
        break;
      case InputEvent::Text:
        // The typed characters themselves are not stored in the state; they are read from
        // Events().
        composition.clear();
        break;
      case InputEvent::Composition:
        composition = event.text;
        break;
      case InputEvent::Tilt:
        acceleration = event.value;
        break;
    }
  }
};

State state;
int frames = 0;

template <class Switches>
void ForgetChanges(Switches& switches) {
  // `held` stays, as it lasts beyond the frame.
  for (Switch& one : switches) one.pressed = one.released = false;
}

}  // namespace

void Input::Feed(InputEvent event) { state.waiting.push_back(std::move(event)); }

int Input::Frames() { return frames; }

void Input::NewFrame() {
  ++frames;
  // Ended touches stay visible for one frame. They must go before the loop below, which would turn
  // them into Stationary ones that never end.
  std::erase_if(state.touches, [](const Touch& touch) {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
  });
  for (Touch& touch : state.touches) {
    touch.phase = TouchPhase::Stationary;
    touch.delta = {};
  }
  ForgetChanges(state.buttons);
  ForgetChanges(state.keys);
  state.mouseDelta = state.wheel = {};
  state.events.clear();

  // Stops at the first event that must wait, even if later ones could be applied, so that the
  // order is kept across fingers, mouse and keys.
  while (!state.waiting.empty() && !state.MustWait(state.waiting.front())) {
    InputEvent& event = state.waiting.front();
    state.Apply(event);
    // Read right after the event was applied, so they fit this event and not the end of the frame.
    // Shift going down already counts as shift.
    event.shift = Held(Key::Shift);
    event.control = Held(Key::Control) || Held(Key::Command);
    state.events.push_back(std::move(event));
    state.waiting.pop_front();
  }
}

// Drops the waiting events too. The next mouse position then counts as the first, without a jump
// in the delta, while the frame counter runs on.
void Input::Clear() { state = {}; }

float Input::Axis(std::string_view name) {
  constexpr float kSensitivity = .1f;
  if (name == "Mouse X") return state.mouseDelta.x * kSensitivity;
  if (name == "Mouse Y") return state.mouseDelta.y * kSensitivity;
  if (name == "Mouse ScrollWheel") return state.wheel.y * kSensitivity;
  throw std::invalid_argument("there is no input axis \"" + std::string(name) + "\"");
}

// This span and the next look into the state, and hold only until NewFrame or Clear.
std::span<const InputEvent> Input::Events() { return state.events; }
std::span<const Touch> Input::Touches() { return state.touches; }
Vec2 Input::MousePosition() { return state.mouse; }
Vec2 Input::Wheel() { return state.wheel; }
bool Input::MouseHeld(int button) { return state.Button(button).held; }
bool Input::MousePressed(int button) { return state.Button(button).pressed; }
bool Input::MouseReleased(int button) { return state.Button(button).released; }
bool Input::Held(Key key) { return state.keys[std::size_t(key)].held; }
bool Input::Pressed(Key key) { return state.keys[std::size_t(key)].pressed; }
bool Input::Released(Key key) { return state.keys[std::size_t(key)].released; }
// As `held` is cleared too, the later key up reports no release, and repeats of the key do not
// press it again.
void Input::Take(Key key) { state.keys[std::size_t(key)] = {}; }
Vec3 Input::Acceleration() { return state.acceleration; }
std::string_view Input::CompositionText() { return state.composition; }

}  // namespace platform
