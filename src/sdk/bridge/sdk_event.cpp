#include "sdk/bridge/sdk_event.h"

#include <algorithm>

#include "base/methods.h"
#include "platform/scene/scene.h"

using namespace platform;

SDKEvent::Listeners* SDKEvent::Find(const EventDic& events, EventKey type) {
  const auto found =
      std::ranges::find_if(events, [&](const auto& listeners) { return listeners->type == type; });
  return found == events.end() ? nullptr : found->Get();
}

bool SDKEvent::Contains(const EventDic& events, EventKey type, const SDKEventCallBack& callBack) {
  const Listeners* listeners = Find(events, type);
  return listeners && std::ranges::count(listeners->list, callBack);
}

void SDKEvent::AddEvent(EventKey type, SDKEventCallBack callBack, bool isOnce, bool isFirst) {
  EventDic& events = isOnce ? _onceEventDic : _eventDic;
  if (!Find(events, type)) events.emplace_back(new Listeners)->type = type;
  std::vector<SDKEventCallBack>& list = Find(events, type)->list;
  std::erase(list, callBack);
  list.insert(isFirst ? list.begin() : list.end(), std::move(callBack));
}

void SDKEvent::RemoveEvent(EventKey type, const SDKEventCallBack& callBack) {
  for (Listeners* listeners : {Find(_eventDic, type), Find(_onceEventDic, type)})
    if (listeners) std::erase(listeners->list, callBack);
}

void SDKEvent::RemoveEvent(EventKey type) {
  for (EventDic* events : {&_eventDic, &_onceEventDic})
    std::erase_if(*events, [&](const auto& listeners) { return listeners->type == type; });
}

void SDKEvent::RemoveEvent() {
  _eventDic.clear();
  _onceEventDic.clear();
}

void SDKEvent::DispatchEvent(EventKey type, TolvekCore::EventArgs args) {
  for (const EventDic* events : {&_eventDic, &_onceEventDic}) {
    const Kept<Listeners> listeners = Find(*events, type);
    if (!listeners) continue;
    for (std::size_t i = 0; i < listeners->list.size(); ++i)
      if (const SDKEventCallBack listener = listeners->list[i]) listener(args);
    if (events == &_onceEventDic) listeners->list.clear();
  }
}

bool SDKEvent::ContainedEvent(EventKey type) const {
  const Listeners* listeners = Find(_eventDic, type);
  return listeners && !listeners->list.empty();
}
bool SDKEvent::ContainedEvent(EventKey type, const SDKEventCallBack& callBack) const {
  return Contains(_eventDic, type, callBack);
}
bool SDKEvent::ContainedOnceEvent(EventKey type) const { return Find(_onceEventDic, type); }
bool SDKEvent::ContainedOnceEvent(EventKey type, const SDKEventCallBack& callBack) const {
  return Contains(_onceEventDic, type, callBack);
}

DESCRIBE_ENUM(eSDKEvent, DorDorEvent, GoogleObbFix, DunviStepUpEvent, DunviUpdateBrforeEvent)

// Scripts name the key: manager:AddEvent('eSDKEvent.DorDorEvent', listener, false, false)
DESCRIBE(SDKEvent, Component) {
  using Key = SDKEvent::EventKey;
  METHOD("AddEvent", [](SDKEvent& self, std::string_view type, SDKEventCallBack callBack, bool isOnce,
                        bool isFirst) { self.AddEvent(Key::Named(type), callBack, isOnce, isFirst); });
  METHOD("RemoveEvent", [](SDKEvent& self, std::string_view type, SDKEventCallBack callBack) {
    self.RemoveEvent(Key::Named(type), callBack);
  });
  METHOD("DispatchEvent", [](SDKEvent& self, std::string_view type, std::vector<Any> args) {
    self.DispatchEvent(Key::Named(type), args);
  });
}
