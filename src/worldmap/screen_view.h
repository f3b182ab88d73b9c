// Tests cheaply whether objects of the map are on the screen: testers take turns over a few frames, and share
// one frustum that their camera computes at most once a frame.
#pragma once

#include <algorithm>
#include <array>
#include <optional>
#include <string>

#include "platform/gpu/shapes.h"
#include "platform/scene/scene.h"

namespace platform {
class Camera;
}

// Sits on the camera's object; the first tester adds it.
class ScreenViewTestAABBCamera : public platform::Component {
 public:
  using Planes = std::array<platform::Plane, 6>;

  platform::Ref<platform::Camera> viewCamera;  // null: that of its own object
  int checkFrame = 4;  // frames between two tests of a tester; below 1 counts as 1

  const Planes& GetPlanes();  // computed at the first call in a frame
  Planes NewPlanes() const;
  int NewFrame() { return ++_newFrame; }  // the next tester's first count

  void OnCreate() override;
  void OnFrame() override { _lastGetPlanes.reset(); }

 private:
  std::optional<Planes> _lastGetPlanes;
  int _newFrame = 0;
};

// Enabling it throws, and leaves it disabled, if no camera has its tag.
class ScreenViewTestAABB : public platform::Component {
 public:
  std::string viewCameraTag;
  platform::Vec3 _size{1, 2, 1};  // of the box round its object

  bool ActiveState() const { return _activeState == State::Visible; }
  bool IsUpdateFrame() const { return _selfFrame % std::max(_viewAABB->checkFrame, 1) == 0; }
  void CheckView();
  void ReCheckView();  // calls a hook even if nothing has changed
  void InvokeActiveView(bool active);  // sets the state without a test

  virtual void BecameVisible() {}
  virtual void BecameInvisible() {}

  void OnEnable() override;
  void OnFrame() override { ++_selfFrame; }
  void OnLateFrame() override;
  void OnDisable() override { InvokeActiveView(false); }

 private:
  enum class State : int { Undecided, Visible, Invisible };

  platform::Ref<platform::Camera> _viewCamera;
  platform::Ref<ScreenViewTestAABBCamera> _viewAABB;
  State _activeState = State::Invisible;
  int _selfFrame = 0;
};
