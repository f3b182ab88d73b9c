#include "ui/components/input/event_trigger_listener.h"

#include <algorithm>

#include "base/methods.h"
#include "platform/canvas/event_system.h"
#include "platform/input/input.h"
#include "platform/scene/time.h"
#include "ui/components/input/pinch.h"

using namespace platform;

static bool Holds(const std::vector<Shared<PointerEventData>>& pointers, PointerEventData& data) {
  return std::ranges::find(pointers, &data, &Shared<PointerEventData>::Get) != pointers.end();
}

Ref<EventTriggerListener> EventTriggerListener::Get(Ref<SceneObject> go) {
  return go->GetOrAdd<EventTriggerListener>();
}

void EventTriggerListener::Bind(int id, Delegate<void(Event*)> called) {
  const auto tell = [called](SceneObject&, Event& data) {
    if (called) called(&data);
  };
  const auto tellPlain = [called](SceneObject&) {
    if (called) called(nullptr);
  };
  // clang-format off
  switch (id) {
    case 0: onClick = tell; break;
    case 1: onDown = tell; break;
    case 2: onEnter = tell; break;
    case 3: onExit = tell; break;
    case 4: onUp = tell; break;
    case 5: onSelect = tell; break;
    case 6: onUpdateSelect = tell; break;
    case 7: onDeSelect = tell; break;
    case 8: onDragBegin = tell; break;
    case 9: onDrag = tell; break;
    case 10: onDragEnd = tell; break;
    case 11: onDrop = tell; break;
    case 12: onScroll = tell; break;
    case 13: onMove = tell; break;
    case 14: onLongPress = tellPlain; break;
    case 15: onLongPressDown = tellPlain; break;
    case 16: onLongPressOne = tellPlain; break;
  }
  // clang-format on
}

int EventTriggerListener::GetAllPressCount() { return int(Input::Touches().size()); }

float EventTriggerListener::GetCurrentMultiStretchDelta() const {
  Pinch pinch;
  for (const Shared<Pointer>& pointer : _pressList)
    pinch.Add(pointer->position, pointer->delta, pointer->dragging);
  return pinch.Growth().value_or(0);
}

// ---- presses and drags ----

void EventTriggerListener::OnPointerDown(Pointer& data) {
  if (Holds(_pressList, data)) ReleaseAll();  // its up event was lost
  if (!AcceptsPress()) return;
  _pressList.emplace_back(&data);
  TimeLongPress(true);
  Call(onDown, data);
  if (penetrate) PassThrough(data);
}

void EventTriggerListener::PassThrough(Pointer& data) {
  const Ref<EventSystem> events = EventSystem::Current();
  if (!events) return;
  for (const RaycastHit& hit : events->RaycastAll(data.position))
    if (hit.object != data.hit.object) SendEvent(hit.object, &DragHandler::OnDrag, data);
}

void EventTriggerListener::OnPointerUp(Pointer& data) {
  const Shared<Pointer> pointer(&data);
  if (!std::erase(_pressList, pointer)) return;
  TimeLongPress(false);
  Call(onUp, data);
}

void EventTriggerListener::OnPointerClick(Pointer& data) {
  if (AcceptsPress()) Call(onClick, data);
}

void EventTriggerListener::OnBeginDrag(Pointer& data) {
  if (!Holds(_pressList, data)) return;
  _dragingList.emplace_back(&data);
  Call(onDragBegin, data);
}

void EventTriggerListener::OnDrag(Pointer& data) {
  if (Holds(_pressList, data)) Call(onDrag, data);
}

void EventTriggerListener::OnEndDrag(Pointer& data) {
  const Shared<Pointer> pointer(&data);
  if (std::erase(_dragingList, pointer)) Call(onDragEnd, data);
}

void EventTriggerListener::ReleaseAll() {
  if (_pressList.empty()) return;
  const Pointers pressed = std::exchange(_pressList, {}), dragging = std::exchange(_dragingList, {});
  TimeLongPress(false);
  for (auto pointer = dragging.rbegin(); pointer != dragging.rend(); ++pointer) {
    (*pointer)->pressedObject = (*pointer)->draggedObject = object;
    Call(onDragEnd, **pointer);
  }
  for (auto pointer = pressed.rbegin(); pointer != pressed.rend(); ++pointer) {
    (*pointer)->pressedObject = object;
    Call(onUp, **pointer);
  }
}

// ---- the long press ----

void EventTriggerListener::TimeLongPress(bool on) {
  bLongPress = on;
  _downValue = 0;
  _longDownValue = 0;
}

void EventTriggerListener::OnFrame() {
  if (!bLongPress) return;
  _downValue += Time::Delta();
  if (!(_downValue >= longPressTime)) return;
  const int frame = ++_longDownValue;
  if (frame == 1) Call(onLongPressOne);
  if (bLongPress) Call(onLongPress);  // each call may end the press
  if (bLongPress && frame % longPressTimeInterval == 0) Call(onLongPressDown);
}

// ---- life ----

void EventTriggerListener::OnFocus(bool focused) {
  if (focused) ReleaseAll();
}

void EventTriggerListener::OnDisable() {
  _pressList.clear();
  _dragingList.clear();
  TimeLongPress(false);
}

void EventTriggerListener::OnDestroy() {
  if (destroyingEvent) destroyingEvent(*this);
}

DESCRIBE(EventTriggerListener, Component) {
  FIELDS(longPressTime, penetrate, pressMaxNumber);
  LOCALS(onClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect, onDeSelect, onDragBegin, onDrag,
         onDragEnd, onDrop, onScroll, onMove, parameter, onLongPressOne, onLongPress, onLongPressDown,
         _downValue);
  STATICS(destroyingEvent, longPressTimeInterval);
  INTERFACES(HoverHandler, PressHandler, ClickHandler, DragHandler, DropHandler, ScrollHandler,
             SelectionHandler);
  METHODS(OnPointerEnter, OnPointerExit, OnPointerDown, OnPointerUp, OnPointerClick, OnBeginDrag, OnDrag,
          OnEndDrag, OnDrop, OnScroll, OnUpdateSelected, OnSelect, OnDeselect, OnMove);
  METHODS(Get, Release, GetAllPressCount, GetPressCount, GetDragingCount, GetCurrentMultiStretchDelta,
          OnFocus, OnPause);
}
