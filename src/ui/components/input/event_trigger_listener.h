// Scripts add this to an object to receive its pointer and selection events: each event calls a field, with
// the object first. It adds a long press, a limit to the fingers on the screen and a pinch. Every accepted
// down is followed by an up, also when the program returns from the background; only disabling it drops a
// press silently.
#pragma once

#include <vector>

#include "base/any.h"
#include "platform/canvas/events.h"

class EventTriggerListener : public platform::Component,
                             public platform::HoverHandler,
                             public platform::PressHandler,
                             public platform::ClickHandler,
                             public platform::DragHandler,
                             public platform::DropHandler,
                             public platform::ScrollHandler,
                             public platform::SelectionHandler {
  using Pointer = platform::PointerEventData;
  using Event = platform::BaseEventData;

 public:
  using VoidDelegate = platform::Delegate<void(platform::SceneObject&)>;
  using PointerEventDataDelegate = platform::Delegate<void(platform::SceneObject&, Pointer&)>;
  using BaseEventDataDelegate = platform::Delegate<void(platform::SceneObject&, Event&)>;
  using AxisEventDataDelegate = platform::Delegate<void(platform::SceneObject&, platform::AxisEventData&)>;

  PointerEventDataDelegate onClick, onDown, onEnter, onExit, onUp;
  BaseEventDataDelegate onSelect, onUpdateSelect, onDeSelect;
  PointerEventDataDelegate onDragBegin, onDrag, onDragEnd;  // of pointers that were pressed here
  PointerEventDataDelegate onDrop, onScroll;
  AxisEventDataDelegate onMove;
  platform::Any parameter;  // only scripts use it
  VoidDelegate onLongPressOne, onLongPress, onLongPressDown;  // in the first, each, every second frame of one

  static inline platform::Delegate<void(EventTriggerListener&)> destroyingEvent;  // called for every listener
  static constexpr int longPressTimeInterval = 2;
  float _downValue = 0;  // seconds since the down
  float longPressTime = .1f;
  bool penetrate = false;  // a down sends a drag, not a down, to all that lies below
  int pressMaxNumber = 1;  // with more fingers on the screen, downs and clicks are refused

  static platform::Ref<EventTriggerListener> Get(
      platform::Ref<platform::SceneObject> go);  // adds one if need be
  static void Release() { destroyingEvent = nullptr; }
  // Sets the event field with this id: 0 to 13 are onClick to onMove as declared above, 14 onLongPress,
  // 15 onLongPressDown, 16 onLongPressOne. Other ids do nothing. For long presses `data` is null.
  void Bind(int id, platform::Delegate<void(Event* data)> called);

  static int GetAllPressCount();
  int GetPressCount() const { return int(_pressList.size()); }
  int GetDragingCount() const { return int(_dragingList.size()); }
  float GetCurrentMultiStretchDelta() const;  // pixels; positive when the fingers move apart

  void OnPointerEnter(Pointer& data) override { Call(onEnter, data); }
  void OnPointerExit(Pointer& data) override { Call(onExit, data); }
  void OnPointerDown(Pointer& data) override;
  void OnPointerUp(Pointer& data) override;
  void OnPointerClick(Pointer& data) override;
  void OnBeginDrag(Pointer& data) override;
  void OnDrag(Pointer& data) override;
  void OnEndDrag(Pointer& data) override;
  void OnDrop(Pointer& data) override { Call(onDrop, data); }
  void OnScroll(Pointer& data) override { Call(onScroll, data); }
  void OnUpdateSelected(Event& data) override { Call(onUpdateSelect, data); }
  void OnSelect(Event& data) override { Call(onSelect, data); }
  void OnDeselect(Event& data) override { Call(onDeSelect, data); }
  void OnMove(platform::AxisEventData& data) override { Call(onMove, data); }

  void OnFrame() override;
  void OnFocus(bool focused) override;
  void OnPause(bool paused) override { OnFocus(!paused); }
  void OnDisable() override;
  void OnDestroy() override;

 private:
  using Pointers = std::vector<platform::Shared<Pointer>>;
  void Call(const auto& field, auto&... data) {
    if (field && platform::Ref<Component>(this)) field(*object, data...);
  }
  bool AcceptsPress() const { return GetAllPressCount() - 1 < pressMaxNumber; }
  void TimeLongPress(bool on);
  void ReleaseAll();
  void PassThrough(Pointer& data);

  bool bLongPress = false;
  int _longDownValue = 0;  // frames since the press became long
  Pointers _pressList, _dragingList;
};
