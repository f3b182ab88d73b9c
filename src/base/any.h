// Any: one value of any type, or nothing, such as an argument of an event. Numbers and references to objects
// lie inside it; copies share any other value, which then never changes. Scripts receive the value itself.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/delegate.h"

namespace platform {

class Any {
 public:
  Any() = default;
  Any(std::nullptr_t) {}
  Any(std::string_view text);
  Any(const std::string& text) : Any(std::string_view(text)) {}
  Any(const Text& text) : Any(text ? Any(text.View()) : Any()) {}
  Any(const char* text) : Any(text ? Any(std::string_view(text)) : Any()) {}
  template <class T>
    requires std::is_class_v<T>
  Any(T* object) : Any(Ref<Object>(AsObject(object))) {}
  template <class T>
  Any(Ref<T> object) : Any(Ref<Object>(AsObject(object.Get()))) {}
  Any(Ref<Object> object) {
    if (object) Put(object);
  }
  template <class T>
  Any(const Shared<T>& object) {  // keeps it alive
    const Shared<SharedObject> kept = object;
    if (kept) *this = Any(TypeOf<Shared<SharedObject>>(), &kept);
  }
  template <class T>
  Any(const T& value) {
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
      Put(value);
    else
      *this = Any(TypeOf<T>(), &value);
  }
  Any(const Type& type, const void* value);  // a copy; throws for a type that is not described

  // Becomes this text. Reuses the memory of its old text, unless another Any shares it.
  void SetText(std::string_view text);

  explicit operator bool() const { return type_; }
  const Type* GetType() const { return type_; }  // null when empty
  const void* Address() const { return box_ ? static_cast<const void*>(box_.Get() + 1) : &small_; }

  // The object or the value when it is a T, else null: `if (auto* role = args[0].As<BattleRole>())`.
  template <class T>
  T* As() const {
    if constexpr (std::is_polymorphic_v<T>) {
      return dynamic_cast<T*>(type_ ? GetObject() : nullptr);
    } else {
      static_assert(std::is_const_v<T>, "what an Any holds never changes: As<const T>()");
      return type_ == &TypeOf<T>() ? static_cast<T*>(Address()) : nullptr;
    }
  }

  // The number, converted to T, or the text. Throws when the value is something else.
  template <class T>
  T Get() const {
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
      T same;
      std::memcpy(&same, &small_, sizeof same);
      if (type_ == &TypeOf<T>()) return same;
    }
    if constexpr (std::is_same_v<T, bool>)
      return Integer() != 0;
    else if constexpr (std::is_floating_point_v<T>)
      return T(Number());
    else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
      return T(Integer());
    else
      return T(View());
  }

  std::string ToString() const;  // "" when empty, a member's name for an enumeration, an object's class name

 private:
  struct alignas(16) Box : Counted {  // the value follows it in memory
    const Type* type = nullptr;
    ~Box() override;
    static void operator delete(void* memory) { ::operator delete(memory); }
  };
  template <class T>
  static Object* AsObject(T* object) {
    if constexpr (std::is_base_of_v<Object, T>)
      return const_cast<std::remove_const_t<T>*>(object);
    else
      return const_cast<Object*>(dynamic_cast<const Object*>(object));
  }
  template <class T>
  void Put(T value) {
    type_ = &TypeOf<T>();
    std::memcpy(&small_, &value, sizeof value);
  }
  Object* GetObject() const;
  std::int64_t Integer() const;
  double Number() const;
  std::string_view View() const;

  const Type* type_ = nullptr;
  Kept<Box> box_;
  std::uint64_t small_ = 0;
};

template <>
struct Form<Any> {
  static constexpr Type Make() { return ValueType<Any, Kind::Any>(); }
};

}  // namespace platform
