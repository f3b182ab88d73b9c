// Delegate<R(A...)>: the program's callback type. Two are equal when they call the same method on the same
// object, are copies of one lambda, or hold the same script function. `a += b` calls both, in adding order. A
// delegate becomes empty when its object is destroyed or, with a script function, when the scripts restart.
#pragma once

#include <initializer_list>

#include "base/type.h"

namespace platform {

// What lives as long as a Kept holds it: lambdas, lists and script functions of delegates.
struct Counted {
  int holders = 0;
  bool released = false;
  virtual ~Counted() = default;
};

template <class T>
class Kept {
 public:
  Kept(T* thing = nullptr) : thing_(thing) {
    if (thing_) ++thing_->holders;
  }
  Kept(const Kept& other) : Kept(other.thing_) {}
  Kept& operator=(Kept other) {
    std::swap(thing_, other.thing_);
    return *this;
  }
  ~Kept() {
    if (thing_ && --thing_->holders == 0) delete thing_;
  }
  T* Get() const { return thing_; }
  T* operator->() const { return thing_; }
  explicit operator bool() const { return thing_; }

 private:
  T* thing_;
};

// A script's function or table that the program holds. Each has only one ScriptFunction.
struct ScriptFunction : Counted {
  int key = 0;
  ScriptFunction *next = nullptr, *previous = nullptr;
  ~ScriptFunction();
};

struct Argument {
  const Type* type = nullptr;
  void* address = nullptr;
};

// A fault in a script, or in how it calls the program; catchable on both sides.
struct ScriptError : std::runtime_error {
  using runtime_error::runtime_error;
};

// Whoever runs the scripts fills this in, so that callers of delegates need no script engine.
struct ScriptHost {
  void (*call)(ScriptFunction&, std::span<const Argument> arguments, Argument result,
               std::span<const Argument> more) = nullptr;
  void (*forget)(ScriptFunction&) = nullptr;
};
extern ScriptHost scriptHost;
// Throws ScriptError, or NullReference when the function was released. The function's results after the first
// go into `more`; arguments there for which it returns nothing stay as they are.
void CallScript(ScriptFunction& function, std::span<const Argument> arguments, Argument result,
                std::span<const Argument> more = {});
inline void CallScript(ScriptFunction& function, std::initializer_list<Argument> arguments, Argument result) {
  CallScript(function, std::span(arguments.begin(), arguments.size()), result);
}

// An argument for CallScript: objects go by pointer, all else by value.
template <class T>
struct PassedObject {
  T* object;
  operator Argument() { return {&TypeOf<T*>(), &object}; }
};
template <class T>
auto Pass(T&& argument) {
  using V = std::remove_cvref_t<T>;
  if constexpr (std::is_base_of_v<Object, V>)
    return PassedObject<V>{const_cast<V*>(&argument)};
  else
    return Argument{&TypeOf<V>(), const_cast<V*>(&argument)};
}

template <class Signature>
class Delegate;

template <class R, class... A>
class Delegate<R(A...)> {
 public:
  Delegate() = default;
  Delegate(std::nullptr_t) {}
  Delegate(R (*function)(A...)) : call_(function ? &CallFunction : nullptr) {
    std::memcpy(&method_[1], &function, sizeof function);
  }
  template <class T, class C>
  Delegate(T* object, R (C::*method)(A...)) {
    Set<C>(object, method);
  }
  template <class T, class C>
  Delegate(const T* object, R (C::*method)(A...) const) {
    Set<const C>(const_cast<T*>(object), method);
  }
  template <class F>
    requires(std::is_invocable_r_v<R, F&, A...> && !std::is_base_of_v<Delegate, F>)
  Delegate(F function) {
    if constexpr (std::is_convertible_v<F, R (*)(A...)>)
      *this = Delegate(static_cast<R (*)(A...)>(function));
    else
      Keep(&CallLambda<F>, new Lambda<F>(std::move(function)));
  }
  explicit Delegate(ScriptFunction* function) {
    if (function) Keep(&CallScripted, function);
  }
  Delegate(const Delegate& other) {
    std::memcpy(static_cast<void*>(this), &other, sizeof other);
    if (Counted* kept = KeptThing()) ++kept->holders;
  }
  Delegate(Delegate&& other) noexcept {
    std::memcpy(static_cast<void*>(this), &other, sizeof other);
    other.call_ = nullptr;
  }
  Delegate& operator=(Delegate other) noexcept {
    std::swap(call_, other.call_);
    std::swap(object_, other.object_);
    std::swap(method_, other.method_);
    return *this;
  }
  ~Delegate() {
    if (Counted* kept = KeptThing(); kept && --kept->holders == 0) delete kept;
  }

  explicit operator bool() const {
    if (!call_) return false;
    if (object_.Id()) return bool(object_);
    const Counted* kept = KeptThing();
    return !kept || !kept->released;
  }

  // An empty delegate, a dead object and a released script function throw NullReference.
  R operator()(A... arguments) const {
    if (!call_) [[unlikely]]
      throw NullReference("null reference: delegate");
    return call_(*this, static_cast<A&&>(arguments)...);
  }

  friend bool operator==(const Delegate& a, const Delegate& b) {
    if (!a || !b) return !a == !b;
    if (a.call_ == &CallList && b.call_ == &CallList) return a.Entries() == b.Entries();
    return a.call_ == b.call_ && a.object_.Id() == b.object_.Id() && a.method_[0] == b.method_[0] &&
           a.method_[1] == b.method_[1];
  }

  // Both make a new list: a call that is running keeps its own. `-=` removes the last equal entry.
  Delegate& operator+=(const Delegate& other) {
    std::vector<Delegate> all = Entries(), more = other.Entries();
    all.insert(all.end(), more.begin(), more.end());
    return *this = FromList(std::move(all));
  }
  Delegate& operator-=(const Delegate& other) {
    std::vector<Delegate> all = Entries();
    for (auto i = all.size(); i-- > 0;) {
      if (!(all[i] == other)) continue;
      all.erase(all.begin() + std::ptrdiff_t(i));
      break;
    }
    return *this = FromList(std::move(all));
  }

  std::vector<Delegate> Entries() const {  // the single delegates, in calling order
    if (!*this) return {};
    return call_ == &CallList ? static_cast<List*>(KeptThing())->all : std::vector{*this};
  }
  Object* Target() const { return object_.Get(); }  // whose method it calls; null when it is no method
  ScriptFunction* Script() const {
    return call_ == &CallScripted ? static_cast<ScriptFunction*>(KeptThing()) : nullptr;
  }

 private:
  using Call = R (*)(const Delegate&, A...);
  template <class F>
  struct Lambda : Counted {
    F function;
    explicit Lambda(F f) : function(std::move(f)) {}
  };
  struct List : Counted {
    std::vector<Delegate> all;
  };

  template <class C, class T, class M>
  void Set(T* object, M method) {
    static_assert(std::is_base_of_v<Object, T>, "derive from platform::Object, or use a lambda");
    static_assert(std::is_base_of_v<Object, C>, "a method of an interface: use a lambda");
    if (!object) return;
    call_ = &CallMethod<C>;
    object_ = object;
    std::memcpy(method_, &method, sizeof method);
  }
  void Keep(Call call, Counted* thing) {
    call_ = call;
    method_[0] = reinterpret_cast<std::uintptr_t>(thing);
    ++thing->holders;
  }
  Counted* KeptThing() const {
    return call_ && !object_.Id() ? reinterpret_cast<Counted*>(method_[0]) : nullptr;
  }

  static R CallFunction(const Delegate& self, A... arguments) {
    R (*function)(A...);
    std::memcpy(&function, &self.method_[1], sizeof function);
    return function(static_cast<A&&>(arguments)...);
  }
  template <class C>
  static R CallMethod(const Delegate& self, A... arguments) {
    std::conditional_t<std::is_const_v<C>, R (C::*)(A...) const, R (C::*)(A...)> method;
    std::memcpy(&method, self.method_, sizeof method);
    return (static_cast<C&>(*self.object_).*method)(static_cast<A&&>(arguments)...);
  }
  template <class F>
  static R CallLambda(const Delegate& self, A... arguments) {
    Kept<Counted> kept(self.KeptThing());  // the call may clear the delegate
    return static_cast<R>(static_cast<Lambda<F>*>(kept.Get())->function(static_cast<A&&>(arguments)...));
  }
  static R CallScripted(const Delegate& self, A... arguments) {
    Kept<ScriptFunction> function(static_cast<ScriptFunction*>(self.KeptThing()));
    if constexpr (std::is_void_v<R>) {
      CallScript(*function.Get(), {Pass(arguments)...}, {});
    } else {
      std::remove_cvref_t<R> result{};
      CallScript(*function.Get(), {Pass(arguments)...}, {&TypeOf<std::remove_cvref_t<R>>(), &result});
      return result;
    }
  }
  static R CallList(const Delegate& self, A... arguments) {  // entries that have become empty are passed over
    Kept<Counted> kept(self.KeptThing());
    const std::vector<Delegate>& all = static_cast<List*>(kept.Get())->all;
    for (std::size_t i = 0; i + 1 < all.size(); ++i)
      if (all[i]) all[i](arguments...);
    if constexpr (std::is_void_v<R>) {
      if (all.back()) all.back()(static_cast<A&&>(arguments)...);
    } else {
      return all.back()(static_cast<A&&>(arguments)...);
    }
  }
  static Delegate FromList(std::vector<Delegate> all) {
    if (all.size() < 2) return all.empty() ? Delegate() : all[0];
    auto* list = new List;
    list->all = std::move(all);
    Delegate many;
    many.Keep(&CallList, list);
    return many;
  }

  Call call_ = nullptr;
  Ref<Object> object_;  // null for functions and kept things
  std::uintptr_t method_[2] = {0, 0};  // a method, {0, function} or {kept thing, 0}
};

template <class Signature>
struct Form<Delegate<Signature>> {
  static constexpr Type Make() {
    using D = Delegate<Signature>;
    Type type = ValueType<D, Kind::Function>();
    type.bind = [](void* delegate, ScriptFunction* function) { *static_cast<D*>(delegate) = D(function); };
    type.function = [](const void* delegate) { return static_cast<const D*>(delegate)->Script(); };
    type.holds = [](const void* delegate) { return bool(*static_cast<const D*>(delegate)); };
    return type;
  }
};

}  // namespace platform
