// The inside of type.h: how each C++ type becomes a Type, and the macros that describe a class.
#pragma once

#include "base/type.h"

namespace platform {

template <class T>
constexpr const char* Pretty() {
  return __PRETTY_FUNCTION__;
}
constexpr std::string_view FullNameIn(std::string_view pretty) {
  const auto at = pretty.find("T = ");
  return at == pretty.npos ? pretty : pretty.substr(at + 4, pretty.rfind(']') - at - 4);
}
constexpr std::string_view NameIn(std::string_view pretty) {
  const std::string_view name = FullNameIn(pretty);
  return name.substr(name.rfind(':') + 1);
}
template <class T>
constexpr Kind NumberKind() {
  if constexpr (std::is_same_v<T, bool>) return Kind::Bool;
  if constexpr (std::is_floating_point_v<T>) return sizeof(T) == 4 ? Kind::F32 : Kind::F64;
  constexpr int width = sizeof(T) == 1 ? 0 : sizeof(T) == 2 ? 2 : sizeof(T) == 4 ? 4 : 6;
  return Kind(int(Kind::I8) + width + std::is_unsigned_v<T>);
}

template <class T>
void Construct(void* place) {
  if constexpr (std::is_class_v<T>)
    new (place) T;  // without parentheses, which would hide a missing initialiser from CheckFields
  else
    new (place) T();
}
template <class T>
void DestroyValue(void* value) {
  static_cast<T*>(value)->~T();
}
template <class T>
void CopyValue(void* to, const void* from) {
  *static_cast<T*>(to) = *static_cast<const T*>(from);
}

template <class T, Kind kind>
constexpr Type ValueType() {
  Type type{.pretty = Pretty<T>(), .kind = kind, .size = sizeof(T)};
  type.construct = Construct<T>;
  type.copy = CopyValue<T>;
  if (!std::is_trivially_destructible_v<T>) type.destroy = DestroyValue<T>;
  return type;
}
template <class P, class T, Kind kind>
constexpr Type PointerType() {
  Type type = ValueType<P, kind>();
  type.element = &TypeOf<T>();
  return type;
}
template <class S, class T, Kind kind>
constexpr Type SequenceType() {
  Type type = ValueType<S, kind>();
  type.element = &TypeOf<T>();
  type.items = [](void* value) -> Items {
    S& sequence = *static_cast<S*>(value);
    return {sequence.data(), int(sequence.size())};
  };
  type.resize = [](void* value, int count, ArrayChunks* chunks) -> void* {
    S& sequence = *static_cast<S*>(value);
    if constexpr (kind == Kind::Array) {
      return sequence.Resize(count, chunks);
    } else {
      sequence.clear();
      sequence.resize(std::size_t(count));
      return sequence.data();
    }
  };
  return type;
}

// Specialised for each form; a class has only its name until DESCRIBE fills in the rest.
template <class T>
struct Form {
  static constexpr Type Make() {
    if constexpr (std::is_void_v<T>)
      return {.pretty = "void", .kind = Kind::None};
    else if constexpr (std::is_enum_v<T>)
      return ValueType<T, NumberKind<std::underlying_type_t<T>>()>();
    else if constexpr (std::is_arithmetic_v<T>)
      return ValueType<T, NumberKind<T>()>();
    else
      return {.pretty = Pretty<T>(), .kind = Kind::Struct};
  }
};
template <template <class...> class Map, class K, class V, class... More>
  requires std::is_same_v<typename Map<K, V, More...>::mapped_type, V> && std::is_default_constructible_v<V>
struct Form<Map<K, V, More...>> {
  using M = Map<K, V, More...>;
  static constexpr MapForm kMap{&TypeOf<K>(), &TypeOf<V>(), [](void* map) { static_cast<M*>(map)->clear(); },
                                [](void* map, const void* key) -> void* {
                                  return &(*static_cast<M*>(map))[*static_cast<const K*>(key)];
                                }};
  static constexpr Type Make() { return {.pretty = Pretty<M>(), .kind = Kind::Struct, .map = &kMap}; }
};
template <>
struct Form<std::string> {
  static constexpr Type Make() { return ValueType<std::string, Kind::String>(); }
};
template <>
struct Form<std::string_view> {
  static constexpr Type Make() { return ValueType<std::string_view, Kind::View>(); }
};
template <>
struct Form<Text> {
  static constexpr Type Make() { return ValueType<Text, Kind::Text>(); }
};
template <class T>
struct Form<T*> {
  static constexpr Type Make() { return PointerType<T*, T, Kind::Pointer>(); }
};
template <class T>
struct Form<Ref<T>> {
  static constexpr Type Make() { return PointerType<Ref<T>, T, Kind::Ref>(); }
};
template <class T>
struct Form<Shared<T>> {
  static constexpr Type Make() { return PointerType<Shared<T>, T, Kind::Shared>(); }
};
template <class T>
struct Form<std::vector<T>> {
  static constexpr Type Make() { return SequenceType<std::vector<T>, T, Kind::List>(); }
};
template <class T>
struct Form<Array<T>> {
  static constexpr Type Make() { return SequenceType<Array<T>, T, Kind::Array>(); }
};

// The type of a hidden member, of which only the size is described: it may be of any C++ type.
template <std::size_t size>
struct Opaque;
template <std::size_t size>
struct Form<Opaque<size>> {
  static constexpr Type Make() { return {.pretty = "(hidden)", .kind = Kind::None, .size = size}; }
};
template <class T>
using HiddenAs = std::conditional_t<std::is_arithmetic_v<T> || std::is_enum_v<T>, T, Opaque<sizeof(T)>>;

template <class T>
constinit Type typeOf = Form<T>::Make();
template <class T>
constexpr Type& TypeOf() {
  return typeOf<std::remove_cv_t<T>>;
}

// Types whose description is instantiated only once, in type.cpp.
#define PX_COMMON_TYPES                                                                              \
  bool, std::uint8_t, std::int32_t, std::uint32_t, std::int64_t, float, double, std::string,         \
      std::string_view, Text, Array<std::int32_t>, Array<std::int64_t>, Array<float>, Array<double>, \
      Array<Text>, std::vector<std::int32_t>, std::vector<std::string>
#define PX_MADE_ELSEWHERE(T) extern template Type typeOf<T>;
PX_EACH(PX_MADE_ELSEWHERE, PX_COMMON_TYPES)
#undef PX_MADE_ELSEWHERE

// Constant data, since hundreds of classes in one file must not grow a huge start-up function.
struct Description {
  Type& type;
  const Type* base;
  std::uint32_t size;
  const std::type_info& rtti;
  void (*body)();
  void (*construct)(void*) = nullptr;
  void (*destroy)(void*) = nullptr;
  void (*copy)(void*, const void*) = nullptr;
  Object* (*object)(void*) = nullptr;
  Object* (*add)(SceneObject*) = nullptr;
  void (*written)(void*) = nullptr;
};
bool Register(const Description& description);

template <class T, class Base = void>
constexpr Description Describing(void (*body)()) {
  Description d{TypeOf<T>(), nullptr, sizeof(T), typeid(T), body};
  if constexpr (!std::is_void_v<Base>) d.base = &TypeOf<Base>();
  if constexpr (std::is_base_of_v<Component, T>) {
    if constexpr (!std::is_abstract_v<T>) {
      using Place = std::conditional_t<true, SceneObject, T>;  // complete only where a component is described
      d.add = [](SceneObject* place) -> Object* {
        return reinterpret_cast<Place*>(place)->template Add<T>().Get();
      };
      using Hooks = std::conditional_t<true, Component, T>;  // complete only where a component is described
      d.written = [](void* component) { static_cast<Hooks*>(static_cast<T*>(component))->OnAnimated(); };
    }
  } else if constexpr (std::is_default_constructible_v<T> && !LivesInRegion<T>) {
    d.construct = Construct<T>;
  }
  if constexpr (!std::is_base_of_v<Object, T>) {
    if constexpr (std::is_abstract_v<T>) {
      d.object = [](void* interface) { return dynamic_cast<Object*>(static_cast<T*>(interface)); };
    } else if constexpr (std::is_copy_assignable_v<T>) {
      d.destroy = DestroyValue<T>;
      d.copy = CopyValue<T>;
    }
  }
  return d;
}

// A class whose private members are listed declares `friend void Describe(platform::Describer<Class>)`.
template <class T>
struct Describer {
  using Class = T;
  Type& type;
};

void SetRange(Type& type, std::string_view field, const Range& range);
Type& NamespaceType(const char* name);  // one for all files that name it

struct Enumeration {
  Enumeration(Type& type, std::span<const Constant> constants);
};

}  // namespace platform

#define DESCRIBE(T, ...) PX_DESCRIBE(T, __COUNTER__, __VA_ARGS__)
#define PX_DESCRIBE(T, id, ...)                                                                              \
  void Describe(::platform::Describer<T>);                                                                   \
  static constinit const ::platform::Description PX_CAT(description, id) =                                   \
      ::platform::Describing<T __VA_OPT__(, ) __VA_ARGS__>(                                                  \
          [] { Describe(::platform::Describer<T>{::platform::TypeOf<T>()}); });                              \
  [[maybe_unused]] static const bool PX_CAT(registered, id) = ::platform::Register(PX_CAT(description, id)); \
  [[gnu::cold]] void Describe([[maybe_unused]] ::platform::Describer<T> d)

// Stored fields (binary, JSON, templates), which scripts and inspectors see.
#define FIELDS(...) PX_FIELDS(fields, PX_FIELD, __VA_ARGS__)
// Fields that are seen but not stored.
#define LOCALS(...) PX_FIELDS(locals, PX_FIELD, __VA_ARGS__)
// Internals, neither stored nor seen, of any type: listed only so that the list is complete.
#define HIDDEN(...) PX_FIELDS(hidden, PX_HIDDEN, __VA_ARGS__)
#define PX_FIELDS(list, each, ...)                                           \
  {                                                                          \
    using Class_ = decltype(d)::Class;                                       \
    static constinit ::platform::Field all[] = {PX_EACH(each, __VA_ARGS__)}; \
    d.type.list = all;                                                       \
  }
#define PX_FIELD(f) {#f, &::platform::TypeOf<decltype(Class_::f)>(), offsetof(Class_, f)},
#define PX_HIDDEN(f) \
  {#f, &::platform::TypeOf<::platform::HiddenAs<decltype(Class_::f)>>(), offsetof(Class_, f)},

// For a number that is listed above this line: RANGE(layer, 0, 31).
#define RANGE(field, least, most)                          \
  {                                                        \
    static constexpr ::platform::Range range{least, most}; \
    ::platform::SetRange(d.type, #field, range);           \
  }

#define INTERFACES(...)                                                              \
  {                                                                                  \
    using Class_ = decltype(d)::Class;                                               \
    static const ::platform::Interface all[] = {PX_EACH(PX_INTERFACE, __VA_ARGS__)}; \
    d.type.interfaces = all;                                                         \
  }
#define PX_INTERFACE(I)      \
  {&::platform::TypeOf<I>(), \
   reinterpret_cast<std::intptr_t>(static_cast<I*>(reinterpret_cast<Class_*>(4096))) - 4096},

// Describes an enumeration. The compiler reports a member that is left out.
#define DESCRIBE_ENUM(E, ...) PX_DESCRIBE_ENUM(E, PX_CAT(enumeration, __COUNTER__), (), __VA_ARGS__)
// With second names for values: DESCRIBE_ENUM_TWINS(EDamage, (Everything), None, Hit, All). Everything equals
// All; the value is written as All and read by either name.
#define DESCRIBE_ENUM_TWINS(E, twins, ...) \
  PX_DESCRIBE_ENUM(E, PX_CAT(enumeration, __COUNTER__), twins, __VA_ARGS__)
#define PX_DESCRIBE_ENUM(E, id, twins, ...)                                                  \
  [[maybe_unused]] static const ::platform::Enumeration id(::platform::TypeOf<E>(), [] {     \
    using E_ = E;                                                                            \
    static constexpr ::platform::Constant all[] = {PX_EACH(PX_CONSTANT, __VA_ARGS__)         \
                                                       PX_EACH(PX_CONSTANT, PX_BARE twins)}; \
    [[maybe_unused]] auto complete = [](E_ e) {                                              \
      switch (e) {                                                                           \
        PX_EACH(PX_CASE, __VA_ARGS__)                                                        \
        break;                                                                               \
      }                                                                                      \
    };                                                                                       \
    return std::span<const ::platform::Constant>(all);                                       \
  }());
#define PX_BARE(...) __VA_ARGS__
#define PX_CONSTANT(c) {#c, std::int64_t(E_::c)},
#define PX_CASE(c) case E_::c:
