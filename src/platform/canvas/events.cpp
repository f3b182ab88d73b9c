#include "platform/canvas/events.h"

#include "base/methods.h"

namespace platform {

void EventTrigger::Call(EventTriggerType type, BaseEventData& data) {
  const std::size_t count = entries.size();  // entries that a callback adds wait for the next event
  for (std::size_t i = 0; i < count && i < entries.size(); ++i) {
    const Callback callback = entries[i].type == type ? entries[i].callback : nullptr;
    if (callback) callback(data);
  }
}

DESCRIBE_ENUM(PointerButton, Left, Right, Middle)
DESCRIBE_ENUM(MoveDirection, Left, Up, Right, Down)
DESCRIBE_ENUM(EventTriggerType, PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, Drag, Drop,
              Scroll, UpdateSelected, Select, Deselect, Move, InitializePotentialDrag, BeginDrag, EndDrag,
              Submit, Cancel)

DESCRIBE(RaycastHit) { FIELDS(object, camera); }
DESCRIBE(BaseEventData, SharedObject) {
  LOCALS(used);
  METHODS(Use);
}
DESCRIBE(PointerEventData, BaseEventData) {
  LOCALS(pointerId, button, position, pressPosition, delta, scrollDelta, hit, pressHit, pressedObject,
         clickObject, draggedObject, dragging, useDragThreshold, canClick, clickCount, clickTime, hovered);
  METHODS(PressCamera);
}
DESCRIBE(AxisEventData, BaseEventData) { LOCALS(direction, move); }

DESCRIBE(HoverHandler) { METHODS(OnPointerEnter, OnPointerExit); }
DESCRIBE(PressHandler) { METHODS(OnPointerDown, OnPointerUp); }
DESCRIBE(ClickHandler) { METHODS(OnPointerClick); }
DESCRIBE(DragHandler) { METHODS(OnInitializePotentialDrag, OnBeginDrag, OnDrag, OnEndDrag); }
DESCRIBE(DropHandler) { METHODS(OnDrop); }
DESCRIBE(ScrollHandler) { METHODS(OnScroll); }
DESCRIBE(SelectionHandler) { METHODS(OnSelect, OnDeselect, OnUpdateSelected, OnMove, OnSubmit, OnCancel); }
DESCRIBE(EventTrigger, Component) {
  INTERFACES(HoverHandler, PressHandler, ClickHandler, DragHandler, DropHandler, ScrollHandler,
             SelectionHandler);
  METHODS(Add, Clear);
}

}  // namespace platform
