#include "app/script/event_hooks.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "platform/script/scripts.h"
#include "ui/components/input/event_trigger_listener.h"

using namespace platform;

static const RestartStep release(9, EventTriggerCsListener::Release);

void EventTriggerCsListener::SetEventTriggerListenerEvent(int goId, SceneObject& go, int eventTriggerId,
                                                          bool penetrate) {
  HOTFIX(goId, go, eventTriggerId, penetrate);
  if (!std::exchange(_initEventTriggerListener, true)) {
    EventTriggerListener::destroyingEvent = [](EventTriggerListener& ending) {
      if (_objectDestroyEvent) _objectDestroyEvent(ending.object->Id());
    };
  }
  const Ref<EventTriggerListener> listener = EventTriggerListener::Get(&go);
  listener->penetrate = penetrate;
  listener->Bind(eventTriggerId, [goId, eventTriggerId](BaseEventData* data) {
    if (_baseEventDataEvent) _baseEventDataEvent(goId, eventTriggerId, data);
  });
}

void EventTriggerCsListener::AddAmbrelEvent(int goId, SceneObject& go, int eventTriggerId) {
  HOTFIX(goId, go, eventTriggerId);
  go.GetOrAdd<EventTrigger>()->Add(EventTriggerType(eventTriggerId), [=](BaseEventData& data) {
    if (_pointerEventDataEvent)
      _pointerEventDataEvent(goId, eventTriggerId, dynamic_cast<PointerEventData*>(&data));
  });
}

void EventTriggerCsListener::ClearAmbrelEvent(SceneObject& go) {
  if (const Ref<EventTrigger> trigger = go.Get<EventTrigger>()) trigger->Clear();
}

void EventTriggerCsListener::Release() {
  _baseEventDataEvent = nullptr;
  _pointerEventDataEvent = nullptr;
  _objectDestroyEvent = nullptr;
  _initEventTriggerListener = false;
}

DESCRIBE_ENUM(EventTriggerCsListener::eEventTriggerType, onClick, onDown, onEnter, onExit, onUp, onSelect,
              onUpdateSelect, onDeSelect, onDragBegin, onDrag, onDragEnd, onDrop, onScroll, onMove,
              onLongPress, onLongPressDown, onLongPressOne)

DESCRIBE(EventTriggerCsListener) {
  STATICS(_baseEventDataEvent, _pointerEventDataEvent, _objectDestroyEvent);
  METHODS(GetEventTriggerId, SetEventTriggerListenerEvent, AddAmbrelEvent, ClearAmbrelEvent, Release);
}
