// Listeners for gestures on an object of the UI. A listener raises the kinds whose flag is on; other kinds
// are raised by the nearest listener above whose flag is on, or by none. Raising a gesture calls the
// listener's event, then the manager's logic.
#pragma once

#include "application/ovo_switch.h"
#include "platform/canvas/events.h"

namespace TolvekAmbrel::GUI::QirUI {

class QirUIManager;

namespace events {

// Limits, in milliseconds since the press and pixels from where it began.
struct QirUIEventConfig {
  static inline int ClickDelay = 500;  // a click is shorter
  static inline int PosThreshold = 50;  // clicks and long presses stay nearer; a drag goes further
  static inline int LongPressTimeThreshold = 1000;
  static inline int SwingTimeThreshold = 600;  // a swing is shorter
  static inline int SwingThreshold = 60;  // a swing goes further
};

// Copies its values to QirUIEventConfig when it is created, then removes itself.
class QirUIEventConfiger : public App::OvoSwitch {
 public:
  int ClickDelay = 100, PosThreshold = 50, LongPressTimeThreshold = 1000, SwingTimeThreshold = 600,
      SwingThreshold = 60;

  void OnAwake() override;
  void Initialization() override { platform::Destroy(this); }
};

// Base of the two listeners below.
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

// Times the press and detects drags by itself, once a frame, so a list around it still gets its drags.
class QirUIEventListener : public GestureListener {
 public:
  // Found once, at the start; null without a manager.
  platform::Ref<QirUIEventListener> parentEventListener;
  static platform::Ref<QirUIEventListener> getParentEventListener(platform::SceneObject& transform);

  void OnDrag(EventData& eventData);  // only for direct calls; passes on the latest press, not `eventData`

  void OnPointerDown(EventData& data) override;
  void OnPointerUp(EventData& data) override;
  void Initialization() override;
  void OnFrame() override;
  void OnDisable() override { _isDown = false; }  // a disabled listener misses the release

 private:
  Listener Above() override { return parentEventListener; }
  bool _isDraged = false, _isLongPressed = false, _isDown = false;
};

// For the armies on the map. It does not time presses: none is long, or too long for a click. Drags of the
// event system call its three drag events, whatever the `Drag` flag says.
class QirUIEventListenerForMapArmy : public GestureListener, public platform::DragHandler {
 public:
  QirUIEventListenerEvent onEventBeginDrag, onEventEndDrag;

  platform::Ref<QirUIEventListenerForMapArmy> parentEventListener();  // looked for when first needed
  static platform::Ref<QirUIEventListenerForMapArmy> getParentEventListener(platform::SceneObject& transform);

  // Call the event of the nearest listener from `first` up that has `Drag` on, but not the manager's logic.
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
