// The phone's Java side: classes, methods and fields by name. Calls block, and are for the main thread. Java
// answers later by a message to a scene object: platform/scene/messages.h.
//   const JavaObject intent = CurrentActivity().Call<JavaObject>("getIntent");
//   const Text mode = intent.Call<Text>("getStringExtra", "mode");
//   const int pid = JavaClass("android.os.Process").Call<int>("myPid");
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/array.h"

namespace platform {

// No Java side, no such class or member, a null object, a result of another type, or Java's own exception.
struct JavaError : std::runtime_error {
  using runtime_error::runtime_error;
};

class JavaPeer;
class JavaObject;

// std::monostate is Java's null, and the result of a method without one.
using JavaValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, Text,
                               std::vector<std::string>, JavaObject>;

// A reference to an object, or to a class with its static members. May be null.
class JavaObject {
 public:
  JavaObject() = default;
  explicit JavaObject(std::shared_ptr<JavaPeer> peer) : peer_(std::move(peer)) {}
  explicit operator bool() const { return bool(peer_); }
  JavaPeer& Peer() const;  // throws for null

  // R is void or one of JavaValue's types; null reads as an absent Text or a null object.
  template <class R = void, class... A>
  R Call(std::string_view method, const A&... arguments) const;
  template <class... A>
  JavaObject New(const A&... arguments) const {  // on a class: makes an object
    return Call<JavaObject>("<init>", arguments...);
  }
  template <class R>
  R Get(std::string_view field) const;
  void Set(std::string_view field, const JavaValue& value) const;

 private:
  template <class R>
  static R As(JavaValue value, std::string_view member);
  [[noreturn]] static void ThrowOtherType(std::string_view member);
  std::shared_ptr<JavaPeer> peer_;
};

JavaObject JavaClass(std::string_view name);
JavaObject CurrentActivity();  // the field "currentActivity" of the player class
inline constexpr std::string_view kJavaPlayerClass = "game.client.Player";

// ---- for ports and stand-ins, which provide the Java side ----

class JavaPeer {  // every method may throw JavaError
 public:
  virtual ~JavaPeer() = default;
  virtual JavaValue Call(std::string_view method, std::span<const JavaValue> arguments) = 0;
  virtual JavaValue Get(std::string_view field) = 0;
  virtual void Set(std::string_view field, const JavaValue& value) = 0;
};

// `findClass` returns null for an unknown class. An empty function: there is no Java side.
void ProvideJava(std::function<JavaObject(std::string_view name)> findClass);

template <class R>
R JavaObject::As(JavaValue value, std::string_view member) {
  if constexpr (!std::is_void_v<R>) {
    if (R* result = std::get_if<R>(&value)) return std::move(*result);
    if (std::is_class_v<R> && value.index() == 0) return {};
    ThrowOtherType(member);
  }
}
template <class R, class... A>
R JavaObject::Call(std::string_view method, const A&... arguments) const {
  const std::array<JavaValue, sizeof...(A)> values{JavaValue(arguments)...};
  return As<R>(Peer().Call(method, values), method);
}
template <class R>
R JavaObject::Get(std::string_view field) const {
  return As<R>(Peer().Get(field), field);
}

}  // namespace platform
