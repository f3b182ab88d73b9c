// A handle on a track: sliders, which choose a number, and scroll bars, which show and move a part of a
// whole.
#pragma once

#include "platform/canvas/selectable.h"

namespace platform {

enum class SlideDirection : int { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// Base of sliders and scroll bars: the pointer moves `handle` along its parent's area.
class HandleControl : public Selectable, public DragHandler {
 public:
  Ref<SceneObject> handle;  // placed by its anchors, within its parent
  SlideDirection direction = SlideDirection::LeftToRight;

  void OnInitializePotentialDrag(PointerEventData& data) override { data.useDragThreshold = false; }
  void OnPointerDown(PointerEventData& data) override;
  void OnDrag(PointerEventData& data) override;
  void OnMove(AxisEventData& data) override;

 protected:
  // `part`: 0 where the direction starts, 1 at its end.
  virtual void MoveTo(float part) = 0;
  virtual void Step(float ways) = 0;  // by an arrow key: 1 forward, -1 back
  virtual float HandleLength() const { return 0; }  // as a fraction of its parent's length
  int Axis() const { return int(direction) / 2; }
  bool IsReversed() const {
    return direction == SlideDirection::RightToLeft || direction == SlideDirection::TopToBottom;
  }
  // Stretches a rectangle from one fraction of its parent's length to another.
  void Span(Ref<SceneObject> rect, float from, float to) const;

 private:
  void Follow(const PointerEventData& data);
  float grip_ = 0;  // where the handle is held, in units from its centre
};

class Slider : public HandleControl {
 public:
  Ref<SceneObject> fill;  // grows with the value
  float minValue = 0, maxValue = 1, value = 0;
  bool wholeNumbers = false;
  Delegate<void(float)> onValueChanged;

  void SetValue(float number, bool tell = true);
  float NormalizedValue() const;  // 0 at minValue, 1 at maxValue

  void OnEnable() override;
  void OnAnimated() override;

 protected:
  void MoveTo(float part) override { SetValue(minValue + (maxValue - minValue) * part); }
  void Step(float ways) override;

 private:
  void ShowValue() const;
};

class Scrollbar : public HandleControl {
 public:
  float value = 0;  // 0 to 1: how far the handle is
  float size = .2f;  // the handle's fraction of the track
  int numberOfSteps = 0;  // above 1: the handle stops only there
  Delegate<void(float)> onValueChanged;

  void SetValue(float number, bool tell = true);
  void SetSize(float part);

  void OnEnable() override;
  void OnAnimated() override;

 protected:
  void MoveTo(float part) override { SetValue(part); }
  void Step(float ways) override {
    SetValue(value + ways * (numberOfSteps > 1 ? 1 / float(numberOfSteps - 1) : .1f));
  }
  float HandleLength() const override { return size; }

 private:
  void ShowValue() const;
};

}  // namespace platform
