// Reports pointer events, selection and clicked links to the scripts, through one hook for each kind. An
// object keeps only the number that the script gave it. Without a hook, events are dropped.
#pragma once

#include "game/script/target.h"
#include "platform/canvas/events.h"

class ExtendText;

class EventTriggerCsListener {
 public:
  // clang-format off
  enum class eEventTriggerType : int {
    onClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect, onDeSelect, onDragBegin, onDrag, onDragEnd,
    onDrop, onScroll, onMove, onLongPress, onLongPressDown, onLongPressOne
  };
  // clang-format on
  template <class Data>
  using EventAction = platform::Delegate<void(int goId, int eventTriggerId, platform::Ref<Data> data)>;
  using PointerEventDataAction = EventAction<platform::PointerEventData>;
  using BaseEventDataAction = EventAction<platform::BaseEventData>;
  using ObjectDestroyAction = platform::Delegate<void(int goId)>;

  static inline BaseEventDataAction _baseEventDataEvent;  // all kinds; data is null for long presses
  static inline PointerEventDataAction _pointerEventDataEvent;  // the events of AddAmbrelEvent
  static inline ObjectDestroyAction _objectDestroyEvent;  // gets the id of an ending object with a listener

  static int GetEventTriggerId(eEventTriggerType eventTriggerType) { return int(eventTriggerType); }
  // Replaces what was bound to this event of the object.
  static void SetEventTriggerListenerEvent(int goId, platform::SceneObject& go, int eventTriggerId,
                                           bool penetrate);

  // Through the platform's EventTrigger: ids are those of its EventTriggerType, and bindings add up.
  static void AddAmbrelEvent(int goId, platform::SceneObject& go, int eventTriggerId);
  static void ClearAmbrelEvent(platform::SceneObject& go);

  static void Release();

 private:
  static inline bool _initEventTriggerListener = false;
};

struct ExtendTextHelp {
  using HrefClickAction = platform::Delegate<void(int objId, std::string_view url)>;
  static inline HrefClickAction _hrefClickEvent;

  static platform::Ref<ExtendText> GetExtendText(const Target& target);  // null when its object has none
  static void AddOnHrefClickEvent(int id, const Target& target);
  static void ClearOnHrefClickEvent(const Target& target);  // removes all listeners, whoever added them
  static void SetEmojiScale(float scale, const Target& target);
};
