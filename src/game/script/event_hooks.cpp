/*
 * Binds callbacks that hold only numbers and read the static hook when an event fires, so a hook
 * can be set, replaced or cleared after the binding. Events reach it by three ways:
 * EventTriggerListener, the platform's EventTrigger, and the links of an ExtendText. Release
 * empties the three hooks of its own class and unbinds nothing: the callbacks stay on their
 * objects and do nothing until a hook is set again.
 */
#include "game/script/event_hooks.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "ui/components/input/event_trigger_listener.h"
#include "ui/components/text/extend_text.h"

using namespace platform;

void EventTriggerCsListener::SetEventTriggerListenerEvent(int goId, SceneObject& go, int eventTriggerId,
                                                          bool penetrate) {
  HOTFIX(goId, go, eventTriggerId, penetrate);
  // The exchange returns the old flag, so the static callback is set by the first call, and again
  // by the first call after Release.
  if (!std::exchange(_initEventTriggerListener, true)) {
    EventTriggerListener::destroyingEvent = [](EventTriggerListener& ending) {
      if (_objectDestroyEvent) _objectDestroyEvent(ending.object->Id());
    };
  }
  const Ref<EventTriggerListener> listener = EventTriggerListener::Get(&go);
  // A field of the listener, not of this one binding: the latest call decides for every event
  // bound on it.
  listener->penetrate = penetrate;
  listener->Bind(eventTriggerId, [goId, eventTriggerId](BaseEventData* data) {
    if (_baseEventDataEvent) _baseEventDataEvent(goId, eventTriggerId, data);
  });
}

void EventTriggerCsListener::AddAmbrelEvent(int goId, SceneObject& go, int eventTriggerId) {
  HOTFIX(goId, go, eventTriggerId);
  go.GetOrAdd<EventTrigger>()->Add(EventTriggerType(eventTriggerId), [=](BaseEventData& data) {
    // The cast gives null for an event without pointer data, so the hook must accept null.
    if (_pointerEventDataEvent)
      _pointerEventDataEvent(goId, eventTriggerId, dynamic_cast<PointerEventData*>(&data));
  });
}

void EventTriggerCsListener::ClearAmbrelEvent(SceneObject& go) {
  HOTFIX(go);
  // Adds no EventTrigger to an object that has none.
  if (const Ref<EventTrigger> trigger = go.Get<EventTrigger>()) trigger->Clear();
}

void EventTriggerCsListener::Release() {
  HOTFIX();
  _baseEventDataEvent = nullptr;
  _pointerEventDataEvent = nullptr;
  _objectDestroyEvent = nullptr;
  _initEventTriggerListener = false;
}

Ref<ExtendText> ExtendTextHelp::GetExtendText(const Target& target) {
  HOTFIX(target);
  return ComponentOf<ExtendText>(target, "ExtendTextHelp.GetExtendText");
}

void ExtendTextHelp::AddOnHrefClickEvent(int id, const Target& target) {
  HOTFIX(id, target);
  // Listeners add up: after two calls with the same id, one click calls the hook twice.
  GetExtendText(target)->onHrefClick += [id](std::string_view url) {
    if (_hrefClickEvent) _hrefClickEvent(id, url);
  };
}

void ExtendTextHelp::ClearOnHrefClickEvent(const Target& target) {
  HOTFIX(target);
  GetExtendText(target)->onHrefClick = nullptr;
}
void ExtendTextHelp::SetEmojiScale(float scale, const Target& target) {
  HOTFIX(scale, target);
  GetExtendText(target)->emojScale = scale;
}

DESCRIBE_ENUM(EventTriggerCsListener::eEventTriggerType, onClick, onDown, onEnter, onExit, onUp, onSelect,
              onUpdateSelect, onDeSelect, onDragBegin, onDrag, onDragEnd, onDrop, onScroll, onMove,
              onLongPress, onLongPressDown, onLongPressOne)

DESCRIBE(EventTriggerCsListener) {
  STATICS(_baseEventDataEvent, _pointerEventDataEvent, _objectDestroyEvent);
  METHODS(GetEventTriggerId, SetEventTriggerListenerEvent, AddAmbrelEvent, ClearAmbrelEvent, Release);
}

DESCRIBE(ExtendTextHelp) {
  STATICS(_hrefClickEvent);
  METHODS(GetExtendText, AddOnHrefClickEvent, ClearOnHrefClickEvent, SetEmojiScale);
}
