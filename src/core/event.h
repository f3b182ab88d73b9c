// QNEvent: an event source. Listeners are added under a key, a member of any enumeration. They are called in
// adding order, all with the same arguments, and may add and remove listeners meanwhile. What one of them
// throws ends the dispatch. For the thread that owns the source.
//   unit->AddEvent(EBattleRoleEvent::Damaged, {this, &HpBar::OnDamaged});
//   DispatchEvent(EBattleRoleEvent::Damaged, {this, effect, damage});
#pragma once

#include <initializer_list>
#include <memory_resource>
#include <stdexcept>
#include <vector>

#include "base/any.h"
#include "core/qn_list.h"

namespace TolvekCore {

// The arguments of one dispatch; they end with it.
class EventArgs {
 public:
  EventArgs() = default;
  EventArgs(std::initializer_list<platform::Any> args) : args_(args.begin(), args.end()) {}
  EventArgs(const std::vector<platform::Any>& args) : args_(args) {}

  const platform::Any& operator[](int index) const {
    if (unsigned(index) >= args_.size()) [[unlikely]]
      throw std::out_of_range("event argument out of range");
    return args_[unsigned(index)];
  }
  int size() const { return int(args_.size()); }
  auto begin() const { return args_.begin(); }
  auto end() const { return args_.end(); }

 private:
  std::span<const platform::Any> args_;
};

using EventCallBack = platform::Delegate<void(EventArgs args)>;

// Scripts get a list of their own, which they may keep.
struct PassedEventArgs {
  std::vector<platform::Any> list;
  operator platform::Argument() { return {&platform::TypeOf<std::vector<platform::Any>>(), &list}; }
};
inline PassedEventArgs Pass(EventArgs args) { return {std::vector(args.begin(), args.end())}; }

// Equal numbers of two enumerations are different keys.
struct EventKey {
  const platform::Type* type = nullptr;
  std::int64_t value = 0;

  EventKey() = default;
  template <class E>
    requires std::is_enum_v<E>
  EventKey(E key) : type(&platform::TypeOf<E>()), value(std::int64_t(key)) {}
  static EventKey Named(std::string_view name);  // "Game.EScreen.Open"; throws when there is none
  bool operator==(const EventKey&) const = default;
};

class IEvent {
 public:
  virtual ~IEvent() = default;
  virtual void AddEvent(EventKey type, EventCallBack callBack, bool isOnce = false, bool isFirst = false) = 0;
  virtual void RemoveEvent(EventKey type, const EventCallBack& callBack) = 0;
  virtual void RemoveAllEvent(EventKey type) = 0;
  virtual void DispatchEvent(EventKey type, EventArgs args) = 0;
  virtual bool ContainedEvent(EventKey type) const = 0;
  virtual bool ContainedEvent(EventKey type, const EventCallBack& callBack) const = 0;
  virtual bool ContainedOnceEvent(EventKey type) const = 0;
  virtual bool ContainedOnceEvent(EventKey type, const EventCallBack& callBack) const = 0;
};

// Scripts know members of enumerations as plain numbers, so here they name them:
//   events:AddEvent('eQNNetEvent.Reconnect', function(args) print(args[0]) end, false, false)
class QNEvent : public platform::SharedObject, public IEvent {
 public:
  QNEvent() = default;

  // `isOnce`: only for the next dispatch, after all permanent listeners. `isFirst`: before those added
  // earlier. Adding a listener again moves it; it can be both permanent and once.
  void AddEvent(EventKey type, EventCallBack callBack, bool isOnce = false, bool isFirst = false) override;
  void RemoveEvent(EventKey type, const EventCallBack& callBack) override;
  void RemoveAllEvent(EventKey type) override;

  // A listener removed during a dispatch is not called any more. A permanent one added with `isFirst` waits
  // for the next dispatch; one added without is called at the end, in place of the listener next in line.
  // A once-listener can add another for once only with `isFirst`, and itself not at all.
  void DispatchEvent(EventKey type, EventArgs args = {}) override;

  // Like DispatchEvent, but makes no Any when nobody has ever listened: for busy sources.
  template <class... Arguments>
  void Raise(EventKey type, const Arguments&... arguments) {
    if (MayBeHeard(type)) DispatchEvent(type, {platform::Any(arguments)...});
  }
  bool MayBeHeard(EventKey type) const {
    return (BitOf(type) < 64 ? heard_ : heardHigh_) >> BitOf(type) % 64 & 1;
  }

  bool ContainedEvent(EventKey type) const override;
  bool ContainedEvent(EventKey type, const EventCallBack& callBack) const override;
  bool ContainedOnceEvent(EventKey type) const override;
  bool ContainedOnceEvent(EventKey type, const EventCallBack& callBack) const override;

  virtual void Dispose();  // forgets all listeners; the source may be used again
  void RemoveEvent() { QNEvent::Dispose(); }

 protected:
  // For sources in a region of memory: their lists of listeners lie there, too, and end with it.
  explicit QNEvent(std::pmr::memory_resource& memory) : _eventDic(&memory), _onceEventDic(&memory) {}

  virtual void OnAddEvent(EventKey /*type*/, const EventCallBack& /*callBack*/) {}
  virtual void OnRemoveEvent(EventKey /*type*/, const EventCallBack& /*callBack*/) {}
  virtual void OnRemoveEvent(EventKey /*type*/) {}
  virtual void OnDispose() {}

 private:
  friend void Describe(platform::Describer<QNEvent>);
  // One key's listeners, called from the last to the first. A running dispatch keeps its list alive.
  struct Listeners : platform::Counted {
    using Memory = std::pmr::polymorphic_allocator<EventCallBack>;
    Memory memory;
    QNList<EventCallBack, Memory> list{4, memory};

    explicit Listeners(Memory home) : memory(home) {}
    static void operator delete(Listeners* self, std::destroying_delete_t) {
      Memory(self->memory).delete_object(self);
    }
  };
  struct Entry {
    EventKey type;
    platform::Kept<Listeners> listeners;
  };
  // Few keys: a search from the front is quicker than a hash.
  using EventDic = std::pmr::vector<Entry>;
  static Listeners* Find(const EventDic& events, EventKey type);
  static bool Contains(const EventDic& events, EventKey type);
  static bool Contains(const EventDic& events, EventKey type, const EventCallBack& callBack);
  // The key's bit in `heard_` and `heardHigh_`. Members of one enumeration get neighbouring bits.
  static unsigned BitOf(EventKey type) {
    const std::uint64_t start = reinterpret_cast<std::uintptr_t>(type.type) * 0x9E3779B97F4A7C15ull >> 56;
    return unsigned(start + std::uint64_t(type.value)) % 128;
  }

  EventDic _eventDic, _onceEventDic;
  std::uint64_t heard_ = 0, heardHigh_ = 0;  // a bit for every key ever listened to; keys may share one
};

}  // namespace TolvekCore
