// For reflection.cpp and reflection_filling.cpp: a Place is a described value and where it lies, a Member
// leads from one place to the next.
#pragma once

#include <memory>
#include <span>

#include "base/any.h"
#include "base/methods.h"
#include "base/script_forms.h"

namespace reflected {

using platform::Any;
using platform::Field;
using platform::Kind;
using platform::Object;
using platform::Type;

inline bool IsReference(const Type& type) {
  return type.kind == Kind::Pointer || type.kind == Kind::Ref || type.kind == Kind::Shared;
}

struct Destroyer {
  const Type* type;
  void operator()(void* value) const;
};
using Value = std::unique_ptr<void, Destroyer>;
Value New(const Type& type);

struct Place {
  const Type* type = nullptr;
  void* address = nullptr;
  const Field* field = nullptr;  // the field it is or lies in, or null
  bool readOnly = false;
  const platform::SharedObject* region = nullptr;  // the keeper of its object

  static Place Of(Object* object);
  static Place Of(const platform::Variable& variable);
  explicit operator bool() const { return address; }
  Place Member(const Field& member) const {
    return {member.type, member.In(address), &member, readOnly || member.readOnly, region};
  }
  Place Element(int index) const;  // of a list; empty when out of range
  Place Target() const;  // the object that a reference points to, or this place itself

  // Changes the value under the rules that hold for scripts: wholly, or not at all. fill(place) changes a
  // copy, which then replaces the value.
  template <class F>
  void Change(F fill) const {
    const Value value = Copy();
    fill(Place{type, value.get(), field, false, region});
    Accept(value.get());
  }
  void Assign(const Any& value) const {
    Change([&](const Place& fresh) { fresh.Set(value); });
  }

  Any Get() const;
  // Converts numbers and texts; throws for what doesn't fit. An empty `value` gives the default.
  void Set(const Any& value) const;
  [[noreturn]] void Refuse(const std::string& given) const;  // throws, naming the type wanted

 private:
  Value Copy() const;  // throws when it can only be read
  void Accept(const void* value) const;
};

// A field, a property or a variable of the class, or none.
struct Member {
  const Field* field = nullptr;
  const platform::Property* property = nullptr;
  const platform::Variable* variable = nullptr;

  explicit operator bool() const { return field || property || variable; }
  const Type& MemberType() const;
  bool IsReadOnly() const;
  void Set(const Place& object, Any value) const;
};

// Calls visit(name, member) for each, own class first, fields before properties, until `visit` returns true.
template <class F>
void VisitMembers(const Type& type, const F& visit) {
  for (const Type* part = &type; part; part = part->base) {
    for (const auto& list : {part->fields, part->locals}) {
      for (const Field& field : list)
        if (visit(field.name, Member{.field = &field})) return;
    }
    if (!part->script) continue;
    for (const platform::Property& property : part->script->properties)
      if (visit(property.name, Member{.property = &property})) return;
  }
}
Member FindMember(const Type& type, std::string_view name);

// What the method changes in its arguments stands in `parameters` afterwards.
Any Call(const platform::Method& method, const Place& self, std::span<Any> parameters = {});
Any GetProperty(const platform::Property& property, const Place& object);

}  // namespace reflected
