// Object, and the two ways to refer to one: Ref never owns, Shared keeps alive. References to a destroyed
// object become null at once; using a null one throws NullReference. Main thread only.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace platform {

// Thrown when a null reference is used. Scripts can catch it.
struct NullReference : std::runtime_error {
  using runtime_error::runtime_error;
};

class SharedObject;

// Classes whose objects only a region (memory freed as a whole) makes and ends declare `kLivesInRegion`.
template <class T>
concept LivesInRegion = T::kLivesInRegion;

// Anything that others may refer to: scene objects, components, assets, objects handed to scripts.
class Object {
 public:
  virtual ~Object() { Retire(); }
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  int Id() const { return id_; }  // never used twice in one run; the id that scripts see

  // The object that keeps this one alive; a script that holds this one holds its keeper. Shared objects keep
  // themselves, a region keeps the objects inside it. Null when somebody else owns the object.
  virtual SharedObject* Keeper() { return nullptr; }

 protected:
  Object();
  void Retire();  // makes every reference to this object null

 private:
  template <class>
  friend class Ref;
  template <class>
  friend class Shared;
  friend struct Slots;
  friend void Bury(Object*);
  std::uint32_t slot_;
  std::int32_t id_;
};

// The table in which references find their objects. Its unused part takes no memory.
struct Slots {
  struct Slot {
    Object* object;
    std::int32_t id;
    std::uint32_t copy;  // while a tree is copied: the slot of the copy; of a free slot: the next free one
  };
  static constexpr std::uint32_t kMax = 1 << 22;
  [[gnu::visibility("hidden")]] static Slot table[kMax];
  static std::uint32_t IndexOf(const Object& object) { return object.slot_; }
  static Slot& Of(const Object& object) { return table[object.slot_]; }
};

std::string ReadableName(const std::type_info& type);  // "platform::Camera"
[[noreturn, gnu::cold]] void ThrowNull(const std::type_info& type);

// Makes all references to the object null. It is freed at the end of the frame, since its methods may still
// be running; at once when no scene runs.
void Bury(Object* object);
extern void (*gravedigger)(Object*);  // delays the freeing while a scene runs

// Refers to an object without owning it: 8 plain bytes to copy, capture and keep across waits. T may be an
// interface, and incomplete where the Ref is declared.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  template <class U>
    requires std::is_convertible_v<U*, T*>
  Ref(U* object) {
    if (object) *this = Of(*object);
  }
  template <class U>
    requires std::is_convertible_v<U*, T*>
  Ref(Ref<U> other) : slot_(other.slot_), id_(other.id_) {}

  T* Get() const {  // null when gone
    const Slots::Slot& slot = Slots::table[slot_];
    if (slot.id != id_) return nullptr;
    if constexpr (std::is_base_of_v<Object, T>)
      return static_cast<T*>(slot.object);
    else
      return dynamic_cast<T*>(slot.object);
  }
  T* operator->() const {
    T* object = Get();
    if (!object) [[unlikely]]
      ThrowNull(typeid(T));
    return object;
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return id_ && Slots::table[slot_].id == id_; }
  template <class U>
  Ref<U> As() const {
    return dynamic_cast<U*>(*this ? Slots::table[slot_].object : nullptr);
  }
  int Id() const { return id_; }  // stays the same after the object's end: fit for maps

  friend bool operator==(Ref a, Ref b) { return a.id_ == b.id_ || (!a && !b); }
  friend bool operator==(Ref a, std::nullptr_t) { return !a; }

 private:
  template <class>
  friend class Ref;
  static Ref OfObject(const Object& object) {
    Ref ref;
    ref.slot_ = object.slot_;
    ref.id_ = object.id_;
    return ref;
  }
  template <class U>
  static Ref Of(U& object) {
    if constexpr (std::is_base_of_v<Object, U>)
      return OfObject(object);
    else
      return OfObject(dynamic_cast<const Object&>(object));
  }
  std::uint32_t slot_ = 0;
  std::int32_t id_ = 0;
};

// Base of what lives as long as somebody holds it: assets, requests, plain objects that scripts may keep.
class SharedObject : public Object {
 public:
  SharedObject* Keeper() override { return this; }
  // Ends the object though others hold it: all references to it become null.
  void Destroy() {
    Retire();
    OnRelease();
  }

 protected:
  virtual void OnRelease() {}

 private:
  template <class>
  friend class Shared;
  std::int32_t holders_ = 0;
};

// Keeps a SharedObject alive. The scene owns its objects and components: refer to those with Ref.
template <class T>
class Shared {
 public:
  Shared() = default;
  Shared(std::nullptr_t) {}
  explicit Shared(T* object) : object_(object) { Hold(); }
  Shared(const Shared& other) : object_(other.object_) { Hold(); }
  Shared(Shared&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U>
    requires std::is_convertible_v<U*, T*>
  Shared(const Shared<U>& other) : object_(other.object_) {
    Hold();
  }
  Shared& operator=(Shared other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~Shared() {
    if (object_ && !--Holders()) Bury(const_cast<std::remove_const_t<T>*>(object_));
  }

  T* Get() const { return object_ && static_cast<const Object*>(object_)->id_ ? object_ : nullptr; }
  T* operator->() const {
    T* object = Get();
    if (!object) [[unlikely]]
      ThrowNull(typeid(T));
    return object;
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return Get(); }
  operator Ref<T>() const& { return Get(); }
  operator Ref<T>() const&& = delete;  // a temporary may be the last holder
  friend bool operator==(const Shared& a, const Shared& b) { return a.Get() == b.Get(); }

 private:
  template <class>
  friend class Shared;
  std::int32_t& Holders() const {
    static_assert(std::is_base_of_v<SharedObject, T>, "owned by the scene: refer to it with Ref<T>");
    static_assert(!LivesInRegion<T>, "owned by its region: keep its Keeper()");
    return const_cast<SharedObject*>(static_cast<const SharedObject*>(object_))->holders_;
  }
  void Hold() {
    if (object_) ++Holders();
  }
  T* object_ = nullptr;
};

template <class T, class... Arguments>
[[nodiscard]] Shared<T> Make(Arguments&&... arguments) {
  return Shared<T>(new T(std::forward<Arguments>(arguments)...));
}

}  // namespace platform

template <class T>
struct std::hash<platform::Ref<T>> {
  std::size_t operator()(platform::Ref<T> ref) const { return std::size_t(ref.Id()) * 0x9E3779B97F4A7C15ull; }
};
