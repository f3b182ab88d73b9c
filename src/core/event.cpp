#include "core/event.h"

#include <algorithm>

#include "base/methods.h"
#include "base/script_words.h"

namespace TolvekCore {
namespace {

constexpr int kMostGaps = 4096;  // in a list of listeners; no battle comes near

}  // namespace

EventKey EventKey::Named(std::string_view name) {
  const auto dot = std::min(name.rfind('.'), name.size());
  const platform::Type* type = platform::TypeNamed(name.substr(0, dot));
  const platform::Constant* member =
      type && dot < name.size() ? type->FindConstant(name.substr(dot + 1)) : nullptr;
  if (!member) throw std::invalid_argument("no such event: " + std::string(name));
  EventKey key;
  key.type = type;
  key.value = member->value;
  return key;
}

QNEvent::Listeners* QNEvent::Find(const EventDic& events, EventKey type) {
  for (const Entry& entry : events)
    if (entry.type == type) return entry.listeners.Get();
  return nullptr;
}

void QNEvent::AddEvent(EventKey type, EventCallBack callBack, bool isOnce, bool isFirst) {
  EventDic& events = isOnce ? _onceEventDic : _eventDic;
  Listeners* listeners = Find(events, type);
  if (!listeners) {
    Listeners::Memory memory = events.get_allocator();
    events.push_back({type, listeners = memory.new_object<Listeners>(memory)});
  }
  (BitOf(type) < 64 ? heard_ : heardHigh_) |= std::uint64_t(1) << BitOf(type) % 64;
  auto& list = listeners->list;
  list.Remove(callBack);
  // Removed listeners leave gaps until a dispatch closes them. Battles rest on that: a listener above a gap
  // that raises its own event again is called once more. But the list of an event that is never raised must
  // not grow for ever, so many gaps are closed here, unless a dispatch is running: it would lose its place.
  if (listeners->holders == 1 && list.Size() == list.Capacity() && list.CountBlanks() >= kMostGaps)
    list.RemoveBlanks();
  list.Insert(isFirst ? list.Size() : 0, callBack);
  OnAddEvent(type, callBack);
}

void QNEvent::RemoveEvent(EventKey type, const EventCallBack& callBack) {
  for (const EventDic* events : {&_eventDic, &_onceEventDic}) {
    Listeners* listeners = Find(*events, type);
    const int index = listeners ? listeners->list.IndexOf(callBack) : -1;
    if (index >= 0) listeners->list[index] = nullptr;
  }
  OnRemoveEvent(type, callBack);
}

void QNEvent::RemoveAllEvent(EventKey type) {
  for (EventDic* events : {&_eventDic, &_onceEventDic}) {
    const platform::Kept<Listeners> ending = Find(*events, type);  // destroyed after its entry is erased
    std::erase_if(*events, [type](const Entry& entry) { return entry.type == type; });
  }
  OnRemoveEvent(type);
}

void QNEvent::DispatchEvent(EventKey type, EventArgs args) {
  if (!MayBeHeard(type)) return;
  const platform::Ref<QNEvent> self = this;
  if (const platform::Kept<Listeners> standing = Find(_eventDic, type)) {
    auto& list = standing->list;
    for (int i = list.Size() - 1; i >= 0; --i) {
      const EventCallBack& listener = list[i];
      listener ? listener(args) : list.RemoveAt(i);
    }
  }
  if (!self) return;  // a listener has destroyed this source
  if (const platform::Kept<Listeners> once = Find(_onceEventDic, type)) {
    auto& list = once->list;
    for (int i = list.Size() - 1; i >= 0; --i) {
      if (const EventCallBack& listener = list[i]) listener(args);
      list.RemoveAt(i);
    }
  }
}

bool QNEvent::Contains(const EventDic& events, EventKey type) {
  const Listeners* listeners = Find(events, type);
  if (!listeners) return false;
  for (const EventCallBack& listener : listeners->list)
    if (listener) return true;
  return false;
}
bool QNEvent::Contains(const EventDic& events, EventKey type, const EventCallBack& callBack) {
  const Listeners* listeners = Find(events, type);
  return listeners && listeners->list.Contains(callBack);
}

bool QNEvent::ContainedEvent(EventKey type) const { return Contains(_eventDic, type); }
bool QNEvent::ContainedEvent(EventKey type, const EventCallBack& callBack) const {
  return Contains(_eventDic, type, callBack);
}
bool QNEvent::ContainedOnceEvent(EventKey type) const { return Contains(_onceEventDic, type); }
bool QNEvent::ContainedOnceEvent(EventKey type, const EventCallBack& callBack) const {
  return Contains(_onceEventDic, type, callBack);
}

void QNEvent::Dispose() {
  // Moved out first: what a listener holds may call this source in its destructor.
  const EventDic ending[] = {std::move(_eventDic), std::move(_onceEventDic)};
  OnDispose();
}

DESCRIBE(IEvent) {}
DESCRIBE(QNEvent, platform::SharedObject) {
  INTERFACES(IEvent);
  HIDDEN(_eventDic, _onceEventDic, heard_, heardHigh_);
  METHOD("AddEvent", [](QNEvent& self, std::string_view type, EventCallBack callBack, bool isOnce,
                        bool isFirst) { self.AddEvent(EventKey::Named(type), callBack, isOnce, isFirst); });
  METHOD("RemoveEvent", [](QNEvent& self, std::string_view type, EventCallBack callBack) {
    self.RemoveEvent(EventKey::Named(type), callBack);
  });
  METHOD("RemoveAllEvent",
         [](QNEvent& self, std::string_view type) { self.RemoveAllEvent(EventKey::Named(type)); });
  METHOD("DispatchEvent", [](QNEvent& self, std::string_view type, std::vector<platform::Any> args) {
    self.DispatchEvent(EventKey::Named(type), args);
  });
}

}  // namespace TolvekCore
