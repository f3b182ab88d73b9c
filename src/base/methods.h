// What scripts see of a class beyond its fields. For .cpp files that describe classes, never for headers.
//   DESCRIBE(Pool, Component) {
//     FIELDS(path, count);
//     METHODS(Spawn, Clear, Find);          // instance and static alike
//     PROPERTY(Size, GetSize, SetSize);     // the setter can be left out
//     PROPERTY(Last, (FindLast));           // any function; without parameters it is static
//     STATICS(OnDestroy);                   // a variable or hook of the class
//     CONSTRUCTORS((), (Text, int));        // signatures
//     // An overload, or a default argument:
//     METHOD("Spawn", [](Pool& self, int id) { return self.Spawn(id); });
//     READ_ONLY(count);                     // fields and statics listed above that scripts may not set
//     EXTENDS(SceneObject);                 // Pool.Find(object) is also object:Find()
//   }
//   DESCRIBE_NAMESPACE(Game::Texts) { FUNCTIONS(Find, Clear); }  // inside that namespace
// To scripts an `Out<T>` is a further result; a `T&` goes in and comes back.
// A method named Item also answers object[i].
#pragma once

#include "base/delegate.h"

namespace platform {

struct Parameter {
  const Type* type;
  bool in, out, reference;
};
struct Signature {
  Parameter result;
  const Parameter* parameters;
  int count;
};
struct Method {
  const char* name;
  const Type* self;  // class of the object it is called on; null for a plain function
  const Signature* signature;  // shared by all functions with the same result and parameters
  void (*run)(const Method&, void* self, void** arguments, void* result);
  std::uintptr_t target[2];
  const Method* overload = nullptr;
  const Type* owner = nullptr;  // whose description lists it
  bool scriptsAlone = false;  // made by METHOD: only scripts call it by this name
};
struct Property {
  const char* name;
  Method get, set;
  bool IsStatic() const { return !get.self && !get.signature->count; }
};
struct Variable {
  const char* name;
  const Type* type;
  void* address;
  bool readOnly;
};
struct ScriptMembers {
  std::vector<Method> methods;
  std::vector<Property> properties;
  std::vector<Variable> variables;
};

ScriptMembers& MembersOf(Type& type);
void AddMethods(Type& type, std::initializer_list<Method> methods);  // equal names become overloads
void AddProperty(Type& type, Method get, Method set = {});
void SetReadOnly(Type& type, std::initializer_list<std::string_view> names);
void Extend(Type& target, const Type& by);  // adds the functions of `by` that take a `target` first

// How parameters and results pass between C++ and scripts: objects as pointers, all else as values.
template <class A>
struct Travel {
  using Value = std::remove_cvref_t<A>;
  static constexpr bool kObject = std::is_reference_v<A> && std::is_base_of_v<Object, Value>;
  static constexpr bool kChanged =
      std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>> && !kObject;
  using Stored = std::conditional_t<kObject, Value*, Value>;
  static constexpr Parameter parameter{&TypeOf<Stored>(), true, kChanged, kObject};
  static decltype(auto) Give(void* value) {
    if constexpr (kObject)
      return static_cast<A>(**static_cast<Value**>(value));
    else if constexpr (std::is_reference_v<A>)
      return static_cast<A>(*static_cast<Value*>(value));
    else
      return Value(*static_cast<Value*>(value));
  }
};
template <class T>
struct Travel<Out<T>> {
  static constexpr Parameter parameter{&TypeOf<T>(), false, true, false};
  static Out<T> Give(void* value) { return *static_cast<T*>(value); }
};
template <>
struct Travel<void> {
  static constexpr Parameter parameter{&TypeOf<void>(), false, false, false};
};

template <class R, class... A>
struct SignatureOf {
  static constexpr Parameter parameters[] = {Travel<A>::parameter..., {}};
  static constexpr Signature value{Travel<R>::parameter, parameters, sizeof...(A)};
};

template <class R>
void KeepResult(void* place, R&& result) {
  if constexpr (Travel<R>::kObject)
    *static_cast<const void**>(place) = &result;
  else
    new (place) typename Travel<R>::Stored(static_cast<R&&>(result));
}

// One instance for all classes that share result and parameter types: thousands of methods stay cheap to
// compile.
template <class F, class C, class R, class... A>
struct RunMethod {
  template <std::size_t... I>
  static void Call(F method, C* self, void** arguments, void* result, std::index_sequence<I...>) {
    if constexpr (std::is_void_v<R>)
      (self->*method)(Travel<A>::Give(arguments[I])...);
    else
      KeepResult<R>(result, (self->*method)(Travel<A>::Give(arguments[I])...));
  }
  static void Run(const Method& m, void* self, void** arguments, void* result) {
    F method;
    std::memcpy(&method, m.target, sizeof method);
    Call(method, static_cast<C*>(self), arguments, result, std::index_sequence_for<A...>());
  }
};
template <class R, class... A>
struct RunFunction {
  template <std::size_t... I>
  static void Call(R (*function)(A...), void** arguments, void* result, std::index_sequence<I...>) {
    if constexpr (std::is_void_v<R>)
      function(Travel<A>::Give(arguments[I])...);
    else
      KeepResult<R>(result, function(Travel<A>::Give(arguments[I])...));
  }
  static void Run(const Method& m, void*, void** arguments, void* result) {
    Call(reinterpret_cast<R (*)(A...)>(m.target[0]), arguments, result, std::index_sequence_for<A...>());
  }
};

template <class C>
using CommonClass = std::conditional_t<std::is_base_of_v<Object, C>, Object, C>;
template <class F>
Method BoundMethod(const char* name, const Type* self, const Signature& signature, decltype(Method::run) run,
                   F function) {
  Method method{name, self, &signature, run, {}};
  std::memcpy(method.target, &function, sizeof function);
  return method;
}
template <class C, class R, class... A>
Method MakeMethod(const char* name, R (C::*function)(A...)) {
  using F = R (CommonClass<C>::*)(A...);
  return BoundMethod(name, &TypeOf<C>(), SignatureOf<R, A...>::value,
                     &RunMethod<F, CommonClass<C>, R, A...>::Run, static_cast<F>(function));
}
template <class C, class R, class... A>
Method MakeMethod(const char* name, R (C::*function)(A...) const) {
  using F = R (CommonClass<C>::*)(A...) const;
  return BoundMethod(name, &TypeOf<C>(), SignatureOf<R, A...>::value,
                     &RunMethod<F, CommonClass<C>, R, A...>::Run, static_cast<F>(function));
}
template <class R, class... A>
Method MakeMethod(const char* name, R (*function)(A...)) {
  return BoundMethod(name, nullptr, SignatureOf<R, A...>::value, &RunFunction<R, A...>::Run, function);
}
template <class F>
  requires std::is_class_v<F>
Method MakeMethod(const char* name, F lambda) {
  return MakeMethod(name, +lambda);
}

inline Method ForScriptsAlone(Method method) {
  method.scriptsAlone = true;
  return method;
}

template <class T, class Arguments>
struct Maker;
template <class T, class... A>
struct Maker<T, void(A...)> {
  static auto Make(A... arguments) {
    if constexpr (std::is_base_of_v<SharedObject, T>)
      return platform::Make<T>(static_cast<A&&>(arguments)...);
    else
      return T{static_cast<A&&>(arguments)...};
  }
};

}  // namespace platform

#define METHODS(...)                                                   \
  {                                                                    \
    using Class_ = decltype(d)::Class;                                 \
    ::platform::AddMethods(d.type, {PX_EACH(PX_METHOD, __VA_ARGS__)}); \
  }
#define PX_METHOD(m) ::platform::MakeMethod(#m, &Class_::m),
#define METHOD(name, ...) \
  ::platform::AddMethods(d.type, {::platform::ForScriptsAlone(::platform::MakeMethod(name, __VA_ARGS__))})

#define READ_ONLY(...) ::platform::SetReadOnly(d.type, {PX_EACH(PX_NAME, __VA_ARGS__)})
#define READ_ONLY_LOCALS(...) \
  LOCALS(__VA_ARGS__);        \
  READ_ONLY(__VA_ARGS__)
#define PX_NAME(name) #name,
#define EXTENDS(T) ::platform::Extend(::platform::TypeOf<T>(), d.type)

// Several files may describe their parts of one namespace. METHOD serves here too.
#define DESCRIBE_NAMESPACE(N) PX_DESCRIBE_NAMESPACE(N, __COUNTER__)
#define PX_DESCRIBE_NAMESPACE(N, id)                                 \
  static void PX_CAT(Describe, id)(::platform::Describer<void>);     \
  [[maybe_unused]] static const bool PX_CAT(registered, id) =        \
      (PX_CAT(Describe, id)({::platform::NamespaceType(#N)}), true); \
  [[gnu::cold]] static void PX_CAT(Describe, id)(::platform::Describer<void> d)
#define FUNCTIONS(...) ::platform::AddMethods(d.type, {PX_EACH(PX_FUNCTION, __VA_ARGS__)})
#define PX_FUNCTION(f) ::platform::MakeMethod(#f, &f),

#define STATICS(...)                                                               \
  {                                                                                \
    using Class_ = decltype(d)::Class;                                             \
    ::platform::MembersOf(d.type).variables = {PX_EACH(PX_VARIABLE, __VA_ARGS__)}; \
  }
#define PX_VARIABLE(v)                                                      \
  {#v, &::platform::TypeOf<std::remove_reference_t<decltype(Class_::v)>>(), \
   const_cast<void*>(static_cast<const void*>(&Class_::v)),                 \
   std::is_const_v<std::remove_reference_t<decltype(Class_::v)>>},

#define PROPERTY(name, getter, ...)                                                                  \
  {                                                                                                  \
    using Class_ [[maybe_unused]] = decltype(d)::Class;                                              \
    ::platform::AddProperty(d.type, ::platform::MakeMethod(#name, PX_ACCESSOR(getter)) __VA_OPT__(   \
                                        , ::platform::MakeMethod(#name, PX_ACCESSOR(__VA_ARGS__)))); \
  }
// A member's name, or any function in parentheses.
#define PX_ACCESSOR(accessor) PX_SECOND_OF(PX_IN_PARENTHESES accessor, PX_OF_CLASS, )(accessor)
#define PX_IN_PARENTHESES(...) , PX_BARE
#define PX_SECOND_OF(...) PX_SECOND(__VA_ARGS__)
#define PX_SECOND(first, second, ...) second
#define PX_OF_CLASS(member) &Class_::member

#define CONSTRUCTORS(...)                                             \
  {                                                                   \
    using Class_ = decltype(d)::Class;                                \
    ::platform::AddMethods(d.type, {PX_EACH(PX_MAKER, __VA_ARGS__)}); \
  }
#define PX_MAKER(arguments) ::platform::MakeMethod("new", &::platform::Maker<Class_, void arguments>::Make),
