// Gestures on an object of the interface. A listener raises the kinds whose flag it has on; another kind is
// raised by the nearest listener above that has it on, or by nobody. Whoever raises one calls its event, and
// then the manager's logic hears of it.
#pragma once

#include "application/ovo_switch.h"
#include "platform/canvas/events.h"

namespace TolvekAmbrel::GUI::QirUI {

class QirUIManager;

namespace events {

// Milliseconds since the press, and pixels from where it began.
struct QirUIEventConfig {
  static inline int ClickDelay = 500;  // a click is shorter
  static inline int PosThreshold = 50;  // clicks and long presses stay nearer; a drag goes further
  static inline int LongPressTimeThreshold = 1000;
  static inline int SwingTimeThreshold = 600;  // a swing is shorter
  static inline int SwingThreshold = 60;  // a swing goes further
};

// Sets those limits when it is created, and removes itself.
class QirUIEventConfiger : public App::OvoSwitch {
 public:
  int ClickDelay = 100, PosThreshold = 50, LongPressTimeThreshold = 1000, SwingTimeThreshold = 600,
      SwingThreshold = 60;

  void OnAwake() override;
  void Initialization() override { platform::Destroy(this); }
};

// What the two listeners share.
class GestureListener : public App::OvoSwitch,
                        public platform::PressHandler,
                        public platform::HoverHandler,
                        public platform::ClickHandler {
 public:
  using EventData = platform::PointerEventData;
  using QirUIEventListenerEvent = platform::Delegate<void(platform::SceneObject& go, EventData& eventData)>;
  using Listener = platform::Ref<GestureListener>;

  bool Click = true, LongPress = false, Down = false, Up = false, Over = false, Out = false, Drag = false,
       Swing = false;
  QirUIEventListenerEvent onEventClick, onEventLongPress, onEventDown, onEventUp, onEventOver, onEventOut,
      onEventDrag, onEventSwing;

  platform::Ref<QirUIManager> UIManager() const { return _UIManager; }

  // Offers the gesture to `first`, then to those above it.
  void passEventClick(Listener first, EventData& data) { Offer(Gesture::Click, first, data); }
  void passEventLongPress(Listener first, EventData& data) { Offer(Gesture::LongPress, first, data); }
  void passEventDown(Listener first, EventData& data) { Offer(Gesture::Down, first, data); }
  void passEventUp(Listener first, EventData& data) { Offer(Gesture::Up, first, data); }
  void passEventOver(Listener first, EventData& data) { Offer(Gesture::Over, first, data); }
  void passEventOut(Listener first, EventData& data) { Offer(Gesture::Out, first, data); }
  void passEventDrag(Listener first, EventData& data) { Offer(Gesture::Drag, first, data); }
  void passEventSwing(Listener first, EventData& data) { Offer(Gesture::Swing, first, data); }

  void OnPointerDown(EventData& data) override;
  void OnPointerUp(EventData& data) override;
  void OnPointerEnter(EventData& data) override { Raise(Gesture::Over, data); }
  void OnPointerExit(EventData& data) override { Raise(Gesture::Out, data); }
  void OnPointerClick(EventData& data) override;
  void Initialization() override;

 protected:
  enum class Gesture { Click, LongPress, Down, Up, Over, Out, Drag, Swing };

  virtual Listener Above() = 0;
  static Listener FindAccepting(Gesture gesture, Listener first);
  void Offer(Gesture gesture, Listener first, EventData& data);
  void Raise(Gesture gesture, EventData& data) { Offer(gesture, this, data); }

  platform::Ref<QirUIManager> _UIManager;
  int _downValue = 0;  // milliseconds that the press has lasted
  platform::Shared<EventData> _currentEventData;
};

// Times the press and finds drags by itself, once a frame: it takes no drag from the list around it.
class QirUIEventListener : public GestureListener {
 public:
  // Looked for once, at its start, and only when there is a manager.
  platform::Ref<QirUIEventListener> parentEventListener;
  static platform::Ref<QirUIEventListener> getParentEventListener(platform::SceneObject& transform);

  void OnDrag(EventData& eventData);  // for callers by hand; tells of the running press, not of the argument

  void OnPointerDown(EventData& data) override;
  void OnPointerUp(EventData& data) override;
  void Initialization() override;
  void OnFrame() override;
  void OnDisable() override { _isDown = false; }  // it would not hear the release

 private:
  Listener Above() override { return parentEventListener; }
  bool _isDraged = false, _isLongPressed = false, _isDown = false;
};

// For the armies on the map. It times nothing, so a press is never long and never too long; the drags of the
// event system call its own three events, whatever its flag says.
class QirUIEventListenerForMapArmy : public GestureListener, public platform::DragHandler {
 public:
  QirUIEventListenerEvent onEventBeginDrag, onEventEndDrag;

  platform::Ref<QirUIEventListenerForMapArmy> parentEventListener();  // looked for when first needed
  static platform::Ref<QirUIEventListenerForMapArmy> getParentEventListener(platform::SceneObject& transform);

  // To the first that has `Drag` on; the manager's logic hears of neither.
  void passEventBeginDrag(platform::Ref<QirUIEventListenerForMapArmy> first, EventData& data);
  void passEventEndDrag(platform::Ref<QirUIEventListenerForMapArmy> first, EventData& data);

  void OnBeginDrag(EventData& data) override;
  void OnDrag(EventData& data) override;
  void OnEndDrag(EventData& data) override;

 private:
  Listener Above() override { return parentEventListener(); }
  platform::Ref<QirUIEventListenerForMapArmy> _parentEventListener;
};

}  // namespace events
}  // namespace TolvekAmbrel::GUI::QirUI
