// For developers: flies its camera through the scene. W, S, A and D move it, E and Q lift and lower it,
// dragging with the right button turns it and the wheel zooms. It never rolls.
#pragma once

#include <array>

#include "base/vector.h"
#include "platform/scene/component.h"

namespace platform {
class Camera;
}

namespace TolvekAmbrel::CinemaSystem {

class FlyCamera : public platform::Component {
 public:
  // clang-format off
  enum class FlyCameraAction : int {
    Left, Right, Up, Down,  // turns
    Forward, Backword, Leftword, Rightword, Rise, Lower,
    ZoomIn, ZoomOut,
    Count
  };
  // clang-format on
  static constexpr float MaxEffectiveTPF = 1;  // seconds; a longer frame moves it no farther

  float MoveSpeed = 15;  // units a second
  float RotationSpeed = 1;  // degrees for ten pixels
  float ZoomSpeed = 1;

  void OnStart() override;
  void OnFrame() override;

 private:
  float& Status(FlyCameraAction action) { return _actionStatus[std::size_t(action)]; }
  float Take(FlyCameraAction action) { return std::exchange(Status(action), 0); }
  void ReadKeys();
  void ReadMouse();
  void Turn();
  void Rotate(float degrees, platform::Vec3 axis);
  void Move(float seconds);
  void Zoom(float amount);

  platform::Vec3 _upVector{0, 1, 0};
  // Keys keep their value while held; the others are used once.
  std::array<float, std::size_t(FlyCameraAction::Count)> _actionStatus{};
  int _oldMouseX = 0, _oldMouseY = 0;
  bool _rightMouseDown = false;
  platform::Ref<platform::Camera> _camera;
};

}  // namespace TolvekAmbrel::CinemaSystem
