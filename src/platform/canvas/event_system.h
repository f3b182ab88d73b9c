// Turns fingers, mouse and keys into events for objects of the UI. Only the first running EventSystem works.
#pragma once

#include "platform/canvas/events.h"

namespace platform {

// Base of components that find what a pointer hits. There is nothing to register.
class Raycaster : public Component {
 public:
  virtual void Raycast(Vec2 screen, std::vector<RaycastHit>& hits) = 0;  // appends, the uppermost first
  virtual std::pair<float, int> Rank() const = 0;  // a higher rank lies above

 protected:
  Raycaster();
  ~Raycaster() override;
};

// Lets pointers hit the canvas beside it. A canvas with `overrideSorting` needs its own.
class GraphicRaycaster : public Raycaster {
 public:
  bool ignoreReversedGraphics = false;  // graphics that face away from the camera are not hit

  void Raycast(Vec2 screen, std::vector<RaycastHit>& hits) override;
  std::pair<float, int> Rank() const override;
};

class EventSystem : public Component {
 public:
  float dragThreshold = 10;  // pixels that a pointer moves before it drags

  static Ref<EventSystem> Current();  // the one at work; may be null

  // The object that receives the keys; may be null.
  Ref<SceneObject> Selected() const { return selected_; }
  void SetSelected(Ref<SceneObject> object);

  std::vector<RaycastHit> RaycastAll(Vec2 screen) const;  // the uppermost first
  bool IsPointerOverObject(int pointerId = -1) const;

  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;
  void OnFocus(bool focused) override;

 private:
  struct Change {  // of a pointer, since the last frame
    bool down = false, up = false, canceled = false;
  };
  void FollowFingers();
  void FollowMouse();
  void FollowKeys();

  PointerEventData& Find(int pointerId);
  void Follow(PointerEventData& data, Vec2 position, Change change);
  void Hover(PointerEventData& data, Ref<SceneObject> object);
  void Press(PointerEventData& data);
  void Drag(PointerEventData& data);
  void Release(PointerEventData& data, bool canceled);

  std::vector<Shared<PointerEventData>> pointers_;
  Ref<SceneObject> selected_;
};

}  // namespace platform
