// What the player does: fingers, mouse, keys, typed text, the tilt of the phone. The window feeds events, a
// test scripts them; NewFrame, called before each frame, makes them this frame's input. Positions are in
// pixels from the lower left of the window.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "base/vector.h"

namespace platform {

enum class TouchPhase : std::uint8_t { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
  int finger = 0;
  TouchPhase phase = TouchPhase::Began;
  Vec2 position, start, delta;  // delta: since the last frame
  double beganAt = 0;  // seconds, as given by the events
  int taps = 1;  // 2 for the second of two quick touches at one place
};

// clang-format off
enum class Key : std::uint8_t {
  None, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
  F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
  Back,  // of the phone; the escape key on a keyboard
  Return, Tab, Space, Backspace, Delete, Insert, Home, End, PageUp, PageDown, Left, Right, Up, Down,
  Shift, Control, Alt, Command, Backquote, Minus, Equals, Comma, Period, Slash,
  Count
};
// clang-format on

struct InputEvent {
  enum Kind : std::uint8_t {
    FingerDown,
    FingerMove,
    FingerUp,
    FingerCancel,
    MouseMove,
    MouseDown,
    MouseUp,
    Wheel,
    KeyDown,
    KeyUp,
    Text,  // typed characters
    Composition,  // what an input method shows before it is final
    Tilt
  };
  Kind kind;
  int id = 0;  // the finger, or the mouse button: 0 left, 1 right, 2 middle
  Vec2 position;  // of finger or mouse
  Vec3 value;  // x and y of the wheel; acceleration in units of gravity
  Key key = Key::None;
  bool repeat = false;  // a key held down
  bool shift = false, control = false;  // held when it happened; the command key counts as control
  std::string text;
  double time = 0;  // in seconds; tells double taps
};

class Input {
 public:
  static void Feed(InputEvent event);
  // A finger or button that goes down and up between two frames counts as down for one frame.
  static void NewFrame();
  static int Frames();  // how often NewFrame was called: tells whether Events() are new
  static void Clear();  // everything released and forgotten, as after a pause

  static std::span<const InputEvent> Events();  // of this frame, in order: for text editing

  static std::span<const Touch> Touches();
  static Vec2 MousePosition();
  static Vec2 Wheel();
  // How far something went in this frame: "Mouse X" and "Mouse Y" count 0.1 for a pixel, "Mouse ScrollWheel"
  // for a notch. Fingers move none of them. Throws std::invalid_argument for another name.
  static float Axis(std::string_view name);
  static bool MouseHeld(int button), MousePressed(int button), MouseReleased(int button);
  static bool Held(Key key), Pressed(Key key), Released(Key key);
  // For whoever has acted on a key: Held, Pressed and Released are false until it is pressed again.
  static void Take(Key key);
  static Vec3 Acceleration();
  static std::string_view CompositionText();
};

}  // namespace platform
