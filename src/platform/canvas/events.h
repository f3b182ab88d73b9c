// Events that pointers and keys send to the objects of the UI. A component implements the handlers that it
// wants; an event goes to the touched object or the nearest one above that handles it, and there to all
// components that do.
#pragma once

#include <vector>

#include "base/delegate.h"
#include "base/log.h"
#include "platform/scene/scene.h"

namespace platform {

class Camera;

struct RaycastHit {
  Ref<SceneObject> object;  // null: nothing was hit
  Ref<Camera> camera;  // sees `object`; null for an overlay
};

class BaseEventData : public SharedObject {
 public:
  bool used = false;  // by a handler, so that nobody else acts on it
  void Use() { used = true; }
};

enum class PointerButton : int { Left, Right, Middle };

// One finger or mouse button. All its events carry the same object, kept up to date while the pointer is
// down.
class PointerEventData : public BaseEventData {
 public:
  int pointerId = 0;  // the finger; -1, -2, -3: the mouse with its left, right, middle button
  PointerButton button = PointerButton::Left;
  Vec2 position, pressPosition;  // in pixels of the screen
  Vec2 delta, scrollDelta;  // since the last frame
  RaycastHit hit, pressHit;  // what is under the pointer, and was when it went down
  Ref<SceneObject> pressedObject, clickObject, draggedObject;  // get OnPointerUp, OnPointerClick, OnDrag
  bool dragging = false;
  bool useDragThreshold = true;  // a drag begins after some way; OnInitializePotentialDrag may change that
  bool canClick = false;  // until something around the pressed object is dragged
  int clickCount = 0;  // 2 for a double click
  double clickTime = 0;
  std::vector<Ref<SceneObject>> hovered;  // the object under the pointer and all above it; innermost first

  Ref<Camera> PressCamera() const { return pressHit.camera; }
};

enum class MoveDirection : int { Left, Up, Right, Down };
class AxisEventData : public BaseEventData {
 public:
  MoveDirection direction = MoveDirection::Left;
  Vec2 move;
};

// ---- handlers ----

struct HoverHandler {  // also called on all objects above the touched one
  virtual ~HoverHandler() = default;
  virtual void OnPointerEnter(PointerEventData& data) = 0;
  virtual void OnPointerExit(PointerEventData& data) = 0;
};
struct PressHandler {
  virtual ~PressHandler() = default;
  virtual void OnPointerDown(PointerEventData& data) = 0;
  virtual void OnPointerUp(PointerEventData& data) = 0;  // wherever the pointer is by then
};
struct ClickHandler {  // down and up on the same object, while nothing around it was dragged
  virtual ~ClickHandler() = default;
  virtual void OnPointerClick(PointerEventData& data) = 0;
};
struct DragHandler {
  virtual ~DragHandler() = default;
  virtual void OnInitializePotentialDrag(PointerEventData& /*data*/) {}  // the pointer went down
  virtual void OnBeginDrag(PointerEventData& /*data*/) {}
  virtual void OnDrag(PointerEventData& data) = 0;
  virtual void OnEndDrag(PointerEventData& /*data*/) {}
};
struct DropHandler {  // something dragged was let go here
  virtual ~DropHandler() = default;
  virtual void OnDrop(PointerEventData& data) = 0;
};
struct ScrollHandler {
  virtual ~ScrollHandler() = default;
  virtual void OnScroll(PointerEventData& data) = 0;
};
struct SelectionHandler {  // of the object that has the keys
  virtual ~SelectionHandler() = 0;
  virtual void OnSelect(BaseEventData& /*data*/) {}
  virtual void OnDeselect(BaseEventData& /*data*/) {}
  virtual void OnUpdateSelected(BaseEventData& /*data*/) {}  // each frame
  virtual void OnMove(AxisEventData& /*data*/) {}
  virtual void OnSubmit(BaseEventData& /*data*/) {}
  virtual void OnCancel(BaseEventData& /*data*/) {}
};
inline SelectionHandler::~SelectionHandler() = default;

// Calls `event` on the object's running components with this handler; false: none has. Exceptions are logged.
template <class Handler, class Data>
bool SendEvent(Ref<SceneObject> object, void (Handler::*event)(Data&), Data& data) {
  bool sent = false;
  if (!object) return false;
  for (Component* component : object->Components()) {
    Handler* handler = component->IsRunning() ? SceneObject::As<Handler>(component) : nullptr;
    if (!handler) continue;
    Guarded([&] { (handler->*event)(data); }, object->name);
    sent = true;
  }
  return sent;
}

// The object or the nearest one above with such a handler; null when there is none.
template <class Handler>
Ref<SceneObject> FindHandler(Ref<SceneObject> object) {
  for (; object; object = object->Parent()) {
    for (Component* component : object->Components())
      if (component->IsRunning() && SceneObject::As<Handler>(component)) return object;
  }
  return {};
}

template <class Handler, class Data>
Ref<SceneObject> SendEventUp(Ref<SceneObject> object, void (Handler::*event)(Data&), Data& data) {
  const Ref<SceneObject> found = FindHandler<Handler>(object);
  SendEvent(found, event, data);
  return found;
}

// ---- events for callbacks ----

// clang-format off
enum class EventTriggerType : int {
  PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, Drag, Drop, Scroll, UpdateSelected, Select, Deselect,
  Move, InitializePotentialDrag, BeginDrag, EndDrag, Submit, Cancel
};
// clang-format on

class EventTrigger : public Component,
                     public HoverHandler,
                     public PressHandler,
                     public ClickHandler,
                     public DragHandler,
                     public DropHandler,
                     public ScrollHandler,
                     public SelectionHandler {
 public:
  using Callback = Delegate<void(BaseEventData&)>;
  struct Entry {
    EventTriggerType type;
    Callback callback;
  };
  std::vector<Entry> entries;  // may change while a callback runs
  void Add(EventTriggerType type, Callback callback) { entries.push_back({type, std::move(callback)}); }
  void Clear() { entries.clear(); }

  void OnPointerEnter(PointerEventData& data) override { Call(EventTriggerType::PointerEnter, data); }
  void OnPointerExit(PointerEventData& data) override { Call(EventTriggerType::PointerExit, data); }
  void OnPointerDown(PointerEventData& data) override { Call(EventTriggerType::PointerDown, data); }
  void OnPointerUp(PointerEventData& data) override { Call(EventTriggerType::PointerUp, data); }
  void OnPointerClick(PointerEventData& data) override { Call(EventTriggerType::PointerClick, data); }
  void OnInitializePotentialDrag(PointerEventData& data) override {
    Call(EventTriggerType::InitializePotentialDrag, data);
  }
  void OnBeginDrag(PointerEventData& data) override { Call(EventTriggerType::BeginDrag, data); }
  void OnDrag(PointerEventData& data) override { Call(EventTriggerType::Drag, data); }
  void OnEndDrag(PointerEventData& data) override { Call(EventTriggerType::EndDrag, data); }
  void OnDrop(PointerEventData& data) override { Call(EventTriggerType::Drop, data); }
  void OnScroll(PointerEventData& data) override { Call(EventTriggerType::Scroll, data); }
  void OnSelect(BaseEventData& data) override { Call(EventTriggerType::Select, data); }
  void OnDeselect(BaseEventData& data) override { Call(EventTriggerType::Deselect, data); }
  void OnUpdateSelected(BaseEventData& data) override { Call(EventTriggerType::UpdateSelected, data); }
  void OnMove(AxisEventData& data) override { Call(EventTriggerType::Move, data); }
  void OnSubmit(BaseEventData& data) override { Call(EventTriggerType::Submit, data); }
  void OnCancel(BaseEventData& data) override { Call(EventTriggerType::Cancel, data); }

 private:
  void Call(EventTriggerType type, BaseEventData& data);
};

}  // namespace platform
