// Attributes say something about a class, one of its members or a member of an enumeration, for editors and
// tools:
//   static const Attached speed(platform::TypeOf<Mover>(), "speed", new DisplayNameAttribute("速度"));
// An attribute class is described like any other.
#pragma once

#include "base/type.h"

namespace Engine::Ambrel {

struct Attribute : platform::Object {};

struct DisplayNameAttribute : Attribute {
  DisplayNameAttribute(std::string name = {}) : Name(std::move(name)) {}
  std::string Name;
};

// Attaches and owns `attribute` for the life of the program. Without a member name it is the class's own.
struct Attached {
  Attached(const platform::Type& type, std::string_view member, Attribute* attribute);
  Attached(const platform::Type& type, Attribute* attribute) : Attached(type, {}, attribute) {}
};

// The first attribute whose class is `attributeType` or derived from it; null when there is none. With
// `inherit` the base classes of `type` are searched, too.
const Attribute* GetAttribute(const platform::Type& type, std::string_view member,
                              const platform::Type& attributeType, bool inherit = true);
template <class A>
const A* GetAttribute(const platform::Type& type, std::string_view member = {}, bool inherit = true) {
  return static_cast<const A*>(GetAttribute(type, member, platform::TypeOf<A>(), inherit));
}

}  // namespace Engine::Ambrel

struct LabelAttribute : Engine::Ambrel::Attribute {  // the name that editors show for a member
  LabelAttribute(std::string name = {}) : Name(std::move(name)) {}
  std::string Name;
};
struct EnumLabelAttribute : Engine::Ambrel::Attribute {  // the heading over a member of an enumeration
  EnumLabelAttribute(std::string text = {}) : header(std::move(text)) {}
  std::string header;
};

namespace AttributeHelper {

template <class A, class E>
const A* GetAttribute(E value) {
  const std::string_view name = platform::NameOf(value);
  return name.empty() ? nullptr : Engine::Ambrel::GetAttribute<A>(platform::TypeOf<E>(), name);
}

}  // namespace AttributeHelper
