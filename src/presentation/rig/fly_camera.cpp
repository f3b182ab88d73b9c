/*
 * Flies a camera by way of one table of action strengths. Each frame fills the table from keys and
 * mouse, then turns, moves and zooms from it; turning comes first, so movement follows the new
 * heading. Key entries last until the key is released, while turn and zoom entries are zeroed as
 * they are read, so one mouse movement acts once.
 */
#include "presentation/rig/fly_camera.h"

#include <algorithm>
#include <cmath>

#include "base/rotation.h"
#include "base/type.h"
#include "platform/gpu/camera.h"
#include "platform/input/input.h"
#include "platform/scene/time.h"

namespace TolvekAmbrel::CinemaSystem {

using namespace platform;
using enum FlyCamera::FlyCameraAction;

void FlyCamera::OnStart() { _camera = object->Get<Camera>(); }

void FlyCamera::OnFrame() {
  ReadKeys();
  ReadMouse();
  Turn();
  Move(std::min(Time::Delta(), MaxEffectiveTPF));
  Zoom(-Take(ZoomIn) * ZoomSpeed);
  Zoom(Take(ZoomOut) * ZoomSpeed);
}

void FlyCamera::ReadKeys() {
  static constexpr std::pair<Key, FlyCameraAction> kKeys[] = {{Key::W, Forward},  {Key::S, Backword},
                                                              {Key::A, Leftword}, {Key::D, Rightword},
                                                              {Key::Q, Lower},    {Key::E, Rise}};
  for (const auto& [key, action] : kKeys) {
    if (Input::Pressed(key)) Status(action) = 1;
    if (Input::Released(key)) Status(action) = 0;
  }
}

void FlyCamera::ReadMouse() {
  constexpr int kRightButton = 1;
  const int x = int(Input::MousePosition().x), y = int(Input::MousePosition().y);
  if (Input::MouseReleased(kRightButton)) _rightMouseDown = false;
  // The frame of the press turns nothing. The old position is kept up to date without a drag too,
  // so the first dragged frame measures only its own movement.
  if (Input::MousePressed(kRightButton)) {
    _rightMouseDown = true;
  } else if (_rightMouseDown) {
    const int dx = x - _oldMouseX, dy = y - _oldMouseY;
    // Moving 25 pixels to the right stores 2.5 under Right.
    Status(dx > 0 ? Right : Left) = float(std::abs(dx)) / 10;
    Status(dy > 0 ? Down : Up) = float(std::abs(dy)) / 10;
  }
  _oldMouseX = x;
  _oldMouseY = y;

  const float wheel = Input::Axis("Mouse ScrollWheel");
  Status(wheel > 0 ? ZoomIn : ZoomOut) = std::abs(wheel);
}

void FlyCamera::Turn() {
  constexpr float kSteepest = .99f;
  Rotate((Take(Right) - Take(Left)) * RotationSpeed, _upVector);
  const Vec3 forward = object->Rotation() * kWorldForward, left = Cross(forward, _upVector);
  // Take runs even when the limit forbids the turn, so blocked input is dropped and not saved up.
  // A y of .99 is about 82 degrees from level; nearer to vertical, `forward` and _upVector would
  // be almost parallel and their cross product no usable axis.
  if (const float up = Take(Up); forward.y > -kSteepest) Rotate(-up * RotationSpeed, left);
  if (const float down = Take(Down); forward.y < kSteepest) Rotate(down * RotationSpeed, left);
}

void FlyCamera::Rotate(float degrees, Vec3 axis) {
  if (degrees == 0) return;
  // Only the turned forward direction is kept; the rest is rebuilt from _upVector, which removes
  // any roll.
  object->SetRotation(LookRotation(AngleAxis(degrees, axis) * object->Rotation() * kWorldForward, _upVector));
}

void FlyCamera::Move(float seconds) {
  // Opposite keys cancel out. The sum isn't normalised: W and D together move 1.41 times as fast
  // as one.
  const Vec3 own{Status(Rightword) - Status(Leftword), 0, Status(Forward) - Status(Backword)};
  const Vec3 way = object->Rotation() * own + _upVector * (Status(Rise) - Status(Lower));
  if (way != Vec3{}) object->SetPosition(object->Position() + way * (seconds * MoveSpeed));
}

// Scales the view by a factor: an amount of -.1 gives .98, so a field of view of 60 becomes 58.8.
void FlyCamera::Zoom(float amount) {
  if (amount == 0) return;
  (_camera->orthographic ? _camera->orthographicSize : _camera->fieldOfView) *= 1 + .2f * amount;
}

DESCRIBE(FlyCamera, Component) { FIELDS(MoveSpeed, RotationSpeed, ZoomSpeed); }

}  // namespace TolvekAmbrel::CinemaSystem
