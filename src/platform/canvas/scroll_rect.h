// A window on larger content. When a finger lets the content go, it runs on for a while, and springs back
// from beyond its edges. The position goes from 0 (left, bottom) to 1 (right, top).
#pragma once

#include "platform/canvas/sliders.h"

namespace platform {

enum class MovementType : int {
  Unrestricted,
  Elastic,  // a little beyond the edges, and back
  Clamped
};

class ScrollRect : public Component, public DragHandler, public ScrollHandler {
 public:
  ScrollRect() { NeedRect(*object); }
  Ref<SceneObject> content;
  Ref<SceneObject> viewport;  // null: this object
  bool horizontal = true, vertical = true;
  MovementType movementType = MovementType::Elastic;
  float elasticity = .1f;  // seconds, about, to spring back
  bool inertia = true;
  float decelerationRate = .135f;  // the fraction of the speed that is left after a second
  float scrollSensitivity = 20;  // units for a step of the wheel
  Ref<Scrollbar> horizontalScrollbar, verticalScrollbar;  // in C++, replace them with SetScrollbars
  bool hideScrollbars = true;  // where all content fits
  Delegate<void(Vec2)> onValueChanged;
  Vec2 velocity;  // of the content, in units a second

  virtual bool IsActive() const;  // else it neither moves nor listens
  Vec2 NormalizedPosition() const;
  void SetNormalizedPosition(Vec2 position);
  void SetNormalizedPosition(int axis, float position);
  void SetScrollbars(Ref<Scrollbar> horizontalBar, Ref<Scrollbar> verticalBar);
  void StopMovement() { velocity = {}; }

  void OnInitializePotentialDrag(PointerEventData& data) override;
  void OnBeginDrag(PointerEventData& data) override;
  void OnDrag(PointerEventData& data) override;
  void OnEndDrag(PointerEventData& data) override;
  void OnScroll(PointerEventData& data) override;
  void OnEnable() override;
  void OnDisable() override;
  void OnAnimated() override;
  void OnLateFrame() override;

 protected:
  SceneObject& View() const { return viewport ? *viewport : *object; }
  void Shift(Vec2 way);  // moves the content without disturbing a drag or its speed

 private:
  struct Areas {
    Area view, content;  // in the view's units; content that is smaller counts as large as the view
  };
  Areas Measure() const;
  Vec2 WayBack(Vec2 moved = {}) const;  // the way back to the edges for content shifted by `moved`
  void Place(Vec2 position);  // moves the content along the axes that scroll
  void Settle(float seconds);
  void ShowScrollbars();
  void ListenTo(Ref<Scrollbar> horizontalBar, Ref<Scrollbar> verticalBar);  // instead of the former bars
  void OnHorizontalBar(float value) { SetNormalizedPosition(0, value); }
  void OnVerticalBar(float value) { SetNormalizedPosition(1, value); }

  Ref<Scrollbar> heard_[2];  // the bars listened to, by axis
  bool dragging_ = false;
  bool settled_ = false;  // the content is at rest
  Vec2 pointerStart_, contentStart_;  // when the drag began
  Vec2 lastPosition_;
  std::uint32_t contentPlacements_ = 0, viewPlacements_ = 0;  // at the end of the last frame
};

}  // namespace platform
