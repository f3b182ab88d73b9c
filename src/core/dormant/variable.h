// Holders of one value of a type that is known only when the program runs.
#pragma once

#include <typeinfo>

#include "base/any.h"
#include "core/text.h"

namespace TolvekCore {

// Lets code read, set and reset a value through Variable<> without knowing its type, while
// Variable<T> holds it as a plain public member. SetValue passes through Converted, which returns
// a T or throws before the old value is touched.
template <class T = void>
class Variable;

template <>
class Variable<void> {
 public:
  virtual ~Variable() = default;
  virtual const platform::Type& Type() const = 0;
  virtual platform::Any GetValue() const = 0;
  virtual void SetValue(const platform::Any& value) = 0;  // empty: the default; throws for another type
  virtual void Reset() = 0;
};

template <class T>
class Variable : public Variable<> {
 public:
  Variable() = default;
  Variable(T value) : Value(std::move(value)) {}

  T Value{};

  const platform::Type& Type() const override { return platform::TypeOf<T>(); }
  platform::Any GetValue() const override { return Value; }
  void SetValue(const platform::Any& value) override { Value = value ? Converted(value) : T(); }
  void Reset() override { Value = T(); }

  std::string ToString() const {
    // Numbers and bool are left out, so 0 and false print as values, not as "<Null>".
    if constexpr (!std::is_arithmetic_v<T> && requires { bool(Value); }) {
      if (!Value) return "<Null>";
    }
    return platform::Any(Value).ToString();
  }

 private:
  static T Converted(const platform::Any& value) {
    if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
      const auto number = value.Get<std::int64_t>();
      // Accepts only numbers that survive the round trip: 300 as std::uint8_t becomes 44, differs,
      // and ends in the throw below.
      if (std::int64_t(T(number)) == number) return T(number);
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T> ||
                         std::is_convertible_v<T, std::string_view>) {
      return value.Get<T>();
    } else if constexpr (requires(T reference) { reference.Get(); }) {
      using Class = std::remove_pointer_t<decltype(T().Get())>;
      // For reference types the object itself is asked for its class; an object of another class
      // falls through to the throw.
      if (Class* object = value.As<Class>()) return T(object);
    } else {
      if (const T* same = value.As<const T>()) return *same;
    }
    throw std::bad_cast();
  }
};

class VarString final : public Variable<platform::Text> {
 public:
  using Variable::Variable;
  operator platform::Text() const { return Value; }
};

}  // namespace TolvekCore
