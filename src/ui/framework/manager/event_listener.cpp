#include "ui/framework/manager/event_listener.h"

#include <cmath>

#include "base/methods.h"
#include "platform/scene/time.h"
#include "ui/framework/manager/ui_logic.h"
#include "ui/framework/manager/ui_manager.h"

using platform::PointerEventData, platform::Ref, platform::SceneObject, platform::Shared;

namespace TolvekAmbrel::GUI::QirUI::events {
namespace {

using Config = QirUIEventConfig;
using Logic = Core::IQirUILogicInterface;

// In the order of GestureListener::Gesture.
constexpr struct {
  bool GestureListener::* flag;
  GestureListener::QirUIEventListenerEvent GestureListener::* event;
  void (Logic::*receive)(SceneObject&, PointerEventData&);
} kGestures[] = {
    {&GestureListener::Click, &GestureListener::onEventClick, &Logic::Receive_Click},
    {&GestureListener::LongPress, &GestureListener::onEventLongPress, &Logic::Receive_LongPress},
    {&GestureListener::Down, &GestureListener::onEventDown, &Logic::Receive_Down},
    {&GestureListener::Up, &GestureListener::onEventUp, &Logic::Receive_Up},
    {&GestureListener::Over, &GestureListener::onEventOver, &Logic::Receive_Over},
    {&GestureListener::Out, &GestureListener::onEventOut, &Logic::Receive_Out},
    {&GestureListener::Drag, &GestureListener::onEventDrag, &Logic::Receive_Drag},
    {&GestureListener::Swing, &GestureListener::onEventSwing, &Logic::Receive_Swing},
};

float Travel(const PointerEventData& data) {
  const platform::Vec2 way = data.position - data.pressPosition;
  return std::sqrt(way.x * way.x + way.y * way.y);
}

template <class T>
Ref<T> ListenerAbove(SceneObject& object) {
  return object.Parent() ? object.Parent()->GetInParents<T>() : nullptr;
}

}  // namespace

void QirUIEventConfiger::OnAwake() {
  Config::ClickDelay = ClickDelay;
  Config::PosThreshold = PosThreshold;
  Config::LongPressTimeThreshold = LongPressTimeThreshold;
  Config::SwingTimeThreshold = SwingTimeThreshold;
  Config::SwingThreshold = SwingThreshold;
}

// ---- both listeners ----

void GestureListener::Initialization() { _UIManager = QirUIManager::FindOrWarn(); }

GestureListener::Listener GestureListener::FindAccepting(Gesture gesture, Listener first) {
  // No tree is deeper: a longer chain is a cycle of parents that were set by hand.
  for (int steps = 0; first && steps < SceneObject::kDeepest; ++steps, first = first->Above())
    if ((*first).*kGestures[int(gesture)].flag) return first;
  return {};
}

void GestureListener::Offer(Gesture gesture, Listener first, EventData& data) {
  const Listener taker = FindAccepting(gesture, first);
  if (!taker) return;
  const auto& kind = kGestures[int(gesture)];
  const Ref<SceneObject> go = taker->object;
  if (const auto& event = (*taker).*kind.event) event(*go, data);
  if (go && _UIManager && _UIManager->QirUIInterfaceLogic)
    ((*_UIManager->QirUIInterfaceLogic).*kind.receive)(*go, data);
}

void GestureListener::OnPointerDown(EventData& data) {
  _currentEventData = Shared<EventData>(&data);
  _downValue = 0;
  Raise(Gesture::Down, data);
}

void GestureListener::OnPointerUp(EventData& data) {
  Raise(Gesture::Up, data);
  if (Travel(data) > float(Config::SwingThreshold) && _downValue < Config::SwingTimeThreshold)
    Raise(Gesture::Swing, data);
}

void GestureListener::OnPointerClick(EventData& data) {
  if (_downValue < Config::ClickDelay && Travel(data) < float(Config::PosThreshold))
    Raise(Gesture::Click, data);
}

// ---- the plain listener ----

Ref<QirUIEventListener> QirUIEventListener::getParentEventListener(SceneObject& transform) {
  return ListenerAbove<QirUIEventListener>(transform);
}

void QirUIEventListener::Initialization() {
  GestureListener::Initialization();
  if (_UIManager) parentEventListener = getParentEventListener(*object);
}

void QirUIEventListener::OnPointerDown(EventData& data) {
  _isDraged = _isLongPressed = false;
  _isDown = true;
  GestureListener::OnPointerDown(data);
}

void QirUIEventListener::OnPointerUp(EventData& data) {
  _isDown = false;
  GestureListener::OnPointerUp(data);
}

void QirUIEventListener::OnFrame() {
  if (!_isDown) return;
  constexpr double kLongest = 2e9;
  const Shared<EventData> press = _currentEventData;
  _downValue = int(std::fmin(_downValue + double(std::trunc(platform::Time::Delta() * 1000)), kLongest));

  _isDraged |= Travel(*press) > float(Config::PosThreshold);
  if (_isDraged) Raise(Gesture::Drag, *press);

  if (!_isDown || _isLongPressed || _downValue <= Config::LongPressTimeThreshold) return;
  _isLongPressed = true;
  if (Travel(*press) < float(Config::PosThreshold)) Raise(Gesture::LongPress, *press);
}

void QirUIEventListener::OnDrag(EventData& /*eventData*/) {
  if (const Shared<EventData> press = _currentEventData)
    Offer(Gesture::Drag, _isDraged ? this : Above(), *press);
}

// ---- the armies' listener ----

Ref<QirUIEventListenerForMapArmy> QirUIEventListenerForMapArmy::getParentEventListener(
    SceneObject& transform) {
  return ListenerAbove<QirUIEventListenerForMapArmy>(transform);
}

Ref<QirUIEventListenerForMapArmy> QirUIEventListenerForMapArmy::parentEventListener() {
  if (!_parentEventListener) _parentEventListener = getParentEventListener(*object);
  return _parentEventListener;
}

void QirUIEventListenerForMapArmy::passEventBeginDrag(Ref<QirUIEventListenerForMapArmy> first,
                                                      EventData& data) {
  if (const auto taker = FindAccepting(Gesture::Drag, first).As<QirUIEventListenerForMapArmy>())
    taker->OnBeginDrag(data);
}

void QirUIEventListenerForMapArmy::passEventEndDrag(Ref<QirUIEventListenerForMapArmy> first,
                                                    EventData& data) {
  if (const auto taker = FindAccepting(Gesture::Drag, first).As<QirUIEventListenerForMapArmy>())
    taker->OnEndDrag(data);
}

void QirUIEventListenerForMapArmy::OnBeginDrag(EventData& data) {
  if (onEventBeginDrag) onEventBeginDrag(*object, data);
}

void QirUIEventListenerForMapArmy::OnDrag(EventData& data) {
  if (onEventDrag) onEventDrag(*object, data);
}

void QirUIEventListenerForMapArmy::OnEndDrag(EventData& data) {
  if (onEventEndDrag) onEventEndDrag(*object, data);
}

DESCRIBE(QirUIEventConfig) {
  STATICS(ClickDelay, PosThreshold, LongPressTimeThreshold, SwingTimeThreshold, SwingThreshold);
}
DESCRIBE(QirUIEventConfiger, App::OvoSwitch) {
  FIELDS(ClickDelay, PosThreshold, LongPressTimeThreshold, SwingTimeThreshold, SwingThreshold);
}
DESCRIBE(GestureListener, App::OvoSwitch) {
  INTERFACES(platform::PressHandler, platform::HoverHandler, platform::ClickHandler);
  FIELDS(Click, LongPress, Down, Up, Over, Out, Drag, Swing);
  LOCALS(onEventClick, onEventLongPress, onEventDown, onEventUp, onEventOver, onEventOut, onEventDrag,
         onEventSwing);
  PROPERTY(UIManager, UIManager);
  METHODS(passEventClick, passEventLongPress, passEventDown, passEventUp, passEventOver, passEventOut,
          passEventDrag, passEventSwing);
}
DESCRIBE(QirUIEventListener, GestureListener) {
  LOCALS(parentEventListener);
  METHODS(getParentEventListener, OnDrag);
}
DESCRIBE(QirUIEventListenerForMapArmy, GestureListener) {
  INTERFACES(platform::DragHandler);
  LOCALS(onEventBeginDrag, onEventEndDrag);
  PROPERTY(parentEventListener, parentEventListener);
  METHODS(getParentEventListener, passEventBeginDrag, passEventEndDrag);
}

}  // namespace TolvekAmbrel::GUI::QirUI::events
