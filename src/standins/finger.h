// Stands in for the player: reads the screen, waits for what it wants to see, and touches it through the same
// input as a real finger. It runs the game's frames itself, so a play reads from top to bottom:
//   finger.Tap("@_qirbtn_Shop");
//   finger.Await("the shop", [] { return Finger::Reads("商店"); });
// A path is "Name/Child/..." and begins at any active object. Places are pixels from the lower left.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/input/input.h"
#include "platform/scene/scene.h"

class Finger {
 public:
  using Condition = std::function<bool()>;
  using Thing = platform::Ref<platform::SceneObject>;
  using Vec2 = platform::Vec2;

  explicit Finger(std::function<void(double seconds)> frame) : frame_(std::move(frame)) {}

  static Thing Find(std::string_view path);  // null when it is not shown
  static std::string TextOf(std::string_view path);  // of a label; empty when it is not shown
  static bool Reads(std::string_view part);  // in any label that is shown
  static std::optional<Vec2> FindInWindows(std::string_view part);  // where the developers' windows show it
  static Vec2 PlaceOf(platform::SceneObject& object);  // its middle on the screen

  // Waits for what may depend on servers, files or threads. Game time runs no faster than the clock, so that
  // its time limits don't end what is merely slow. Throws, naming `what`, when patience has run out.
  void Await(std::string_view what, const Condition& holds);
  void Hurry(std::string_view what, const Condition& holds);  // faster, for what depends on game time alone
  void Pass(double seconds);  // of the game's time, hurried

  // These wait until the thing stands still and nothing covers it.
  void Tap(std::string_view path);
  void TapCaption(std::string_view part);
  void Type(std::string_view field, std::string text);

  // These act at once.
  void TapAt(Vec2 place);
  void Stroke(const std::vector<Vec2>& corners, int framesPerLine = 5);
  void Strike(platform::Key key);

  // Each wait begins anew, and is given up only after both have passed: slow machines get their frames, fast
  // ones their seconds.
  double patienceSeconds = 120;
  int patienceFrames = 1000;
  double stride = .1;  // seconds of a hurried frame
  std::function<void()> meanwhile;  // between the frames of a wait; it may use the finger

 private:
  void Wait(std::string_view what, const Condition& holds, const std::function<double()>& nextFrame);
  void TapOneOf(std::string_view what, const std::function<std::vector<Thing>()>& candidates);
  void Feed(platform::InputEvent event);

  std::function<void(double seconds)> frame_;
  bool inMeanwhile_ = false;
};
