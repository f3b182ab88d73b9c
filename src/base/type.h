// One description for every C++ type that is stored, sent, shown or scripted. Headers are plain C++; the
// .cpp says
//   DESCRIBE(AudioConfig, Config) { FIELDS(path, volume, track); }
//   DESCRIBE_ENUM(ETrack, Music, Voice)
// Codecs, scripts and inspectors are ordinary functions over a pair (Type, address).
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <new>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "base/array.h"
#include "base/each.h"
#include "base/object.h"

namespace platform {

struct Type;
struct ScriptFunction;
struct ScriptMembers;
class Component;
class SceneObject;

// clang-format off
enum class Kind : std::uint8_t {
  None,
  Bool, I8, U8, I16, U16, I32, U32, I64, U64, F32, F64,  // an enumeration has the kind of its width
  String, View, Text, List, Array,
  Struct,                // a described class in place
  Pointer, Ref, Shared,  // refer to an object
  Function,              // a Delegate
  Any,                   // whatever it holds: any.h
  Table                  // a ScriptTable
};
// clang-format on

// Limits for a number that becomes an index, count, shift or loop bound. NaN lies in no range.
struct Range {
  double least, most;
  bool Has(double number) const { return number >= least && number <= most; }
  void Check(double number, std::string_view name) const;  // throws std::out_of_range
};
// Checks an argument and returns it: `Emit(InRange(count, {0, 10000}, "count"))`.
template <class T>
T InRange(T number, Range range, std::string_view name) {
  range.Check(double(number), name);
  return number;
}

struct Field {
  const char* name;
  const Type* type;
  std::uint32_t offset;
  Kind kind = Kind::None;  // copy of type->kind, for speed
  bool readOnly = false;  // for scripts and inspectors
  const Range* range = nullptr;  // holds for scripts, JSON, animations and inspectors

  void* In(void* object) const { return static_cast<char*>(object) + offset; }
  const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};
struct Constant {
  std::string_view name;
  std::int64_t value;
};
struct Items {
  void* data;
  int size;
};
struct Interface {
  const Type* type;
  std::intptr_t offset;
};

struct MapForm {
  const Type *key, *value;
  void (*clear)(void* map);
  void* (*entry)(void* map, const void* key);  // the value under this key, made when there is none
};

struct Type {
  const char* pretty;  // the compiler's text, which holds the full name
  Kind kind;
  std::uint32_t size = 0;
  const Type* element = nullptr;  // of a list, array or pointer
  const Type* base = nullptr;
  const MapForm* map = nullptr;  // of a map, whose kind is Struct
  std::span<const Interface> interfaces{};
  std::span<Field> fields{};  // own stored fields, in wire order
  std::span<Field> locals{};  // own fields that are seen but never stored
  std::span<Field> hidden{};  // own fields that only C++ sees
  std::span<const Constant> constants{};  // members of an enumeration
  bool described = false;
  const Type* next = nullptr;  // chain of described types

  // What can be done with a value of the type; null where it can't, or needn't, be done.
  void (*construct)(void*) = nullptr;
  void (*destroy)(void*) = nullptr;
  void (*copy)(void*, const void*) = nullptr;
  Items (*items)(void*) = nullptr;  // of a list or array
  void* (*resize)(void*, int, ArrayChunks*) = nullptr;  // gives it n default elements
  Object* (*add)(SceneObject*) = nullptr;  // of a component: adds a new one to the scene object
  void (*written)(void*) = nullptr;  // tells a component that its fields were written from outside
  Object* (*object)(void*) = nullptr;  // of an interface: the object behind it
  void (*bind)(void*, ScriptFunction*) = nullptr;  // gives a delegate a script function
  ScriptFunction* (*function)(const void*) = nullptr;  // a delegate's script function, or null
  bool (*holds)(const void*) = nullptr;  // whether a delegate can be called, or a value isn't absent
  void (*read)(struct Reader&, void*) = nullptr;  // a wire form of its own
  void (*write)(std::string&, const void*) = nullptr;
  void (*readJson)(class JsonReader&, void*) = nullptr;  // a JSON form of its own
  void (*writeJson)(std::string&, const void*) = nullptr;
  ScriptMembers* script = nullptr;  // methods, properties, statics: methods.h
  mutable const struct ReadPlan* plan = nullptr;  // made by codec.cpp
  mutable std::int8_t holdsPointers = -1;  // for script_forms.cpp; -1: unknown

  std::string_view FullName() const;  // BattleSystem::DamageEffectConfig
  std::string_view Name() const;  // DamageEffectConfig

  bool IsNumber() const { return kind > Kind::Bool && kind <= Kind::F64; }  // enumerations too: see numbers.h
  void* Cast(void* object, const Type& to) const;  // to a base or interface; null when it is neither
  bool Is(const Type& other) const {
    char any;
    return Cast(&any, other);
  }
  // A new object of this class; a component is added to `place`.
  Object* Make(SceneObject* place = nullptr) const;
  // A stored or local field, of the class or its nearest base that has it; may be null.
  const Field* FindField(std::string_view name) const;
  const Constant* FindConstant(std::string_view name) const;
  const Constant* FindConstant(std::int64_t value) const;

  static const Type* Find(std::string_view fullName);  // "Game::Unit"; only after main has begun
  static const Type* First();  // the first described type; `next` leads to the others
};

// The description of T. Classes are filled in by DESCRIBE in their .cpp.
template <class T>
constexpr Type& TypeOf();
const Type& TypeOf(const Object& object);  // its run-time class; throws when that is not described
const Type* FindType(const Object& object);  // the same, or null

// Name of an enumeration's member; empty when there is none.
template <class E>
std::string_view NameOf(E value) {
  const Constant* constant = TypeOf<E>().FindConstant(std::int64_t(value));
  return constant ? constant->name : std::string_view();
}

// From the compiler's text of a function: "int Game::Unit::Hurt(int)" -> "Game::Unit::Hurt".
std::string_view FunctionName(std::string_view pretty);

// An output parameter: scripts get it as a further result.
template <class T>
struct Out {
  T& value;
  Out(T& target) : value(target) {}
  void operator=(T result) { value = std::move(result); }
};

// Reads and sets a field that is a T*, Ref<T> or Shared<T>. Setting throws for an object of another class.
Object* GetObject(const Type& pointer, const void* field);
void SetObject(const Type& pointer, void* field, Object* object);

// What a description forgot: a member missing from its list, or without initialiser. Empty when all is well.
// A test runs this over all classes; components are exempt, since run-time state needs no listing.
std::string CheckFields(const Type& type);

}  // namespace platform

#include "base/type_forms.h"
