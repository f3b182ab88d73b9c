/*
 * Walks type descriptions to tell what scripts may do with a member: whether its values can be
 * passed, whether they hold plain pointers, and whether an assignment keeps links within one
 * region. HoldsPointers stores its answer in the type, and GatherPointers asks it at each level,
 * so values without pointers are not walked. CheckScriptForms puts the members of a class through
 * the two Obstacle functions and collects their answers as text.
 */
#include "base/script_forms.h"

#include <algorithm>

#include "base/methods.h"
#include "base/numbers.h"

namespace platform {
namespace {

template <class F>
void EachSeenField(const Type& type, F visit) {
  // Goes up through the bases, so inherited pointers are found as well.
  for (const Type* part = &type; part; part = part->base) {
    for (const Field& field : part->fields) visit(field);
    for (const Field& field : part->locals) visit(field);
  }
}

bool FindPointers(const Type& type,
                  std::vector<const Type*>& seen) {  // a class may hold a list of its own kind
  if (type.kind == Kind::Pointer || type.holdsPointers > 0) return true;
  if (type.items) return FindPointers(*type.element, seen);
  // A struct met again answers no, which ends the recursion; its first visit already brings in
  // whatever it holds. Such a no can be incomplete for the inner type, so only the outermost
  // answer may be stored.
  if (type.kind != Kind::Struct || std::ranges::count(seen, &type)) return false;
  seen.push_back(&type);
  bool found = false;
  EachSeenField(type, [&](const Field& field) { found = found || FindPointers(*field.type, seen); });
  return found;
}

enum class Way { In, Out, Field };

// Why values can't be passed that way; empty when they can.
std::string Obstacle(const Type& type, Way way) {
  const auto about = [](const Type& what, const char* why) { return std::string(what.FullName()) + why; };
  if (type.items) {
    if (type.element->kind == Kind::View) return about(type, " would outlive its texts: use std::string");
    // Items have to be made and copied whichever way the list itself is passed, hence Out.
    return Obstacle(*type.element, Way::Out);
  }
  if (type.element) {  // a pointer or reference
    if (!type.element->described && type.element->kind == Kind::Struct)
      return about(*type.element, " is not described");
    return IsObjectClass(*type.element) ? ""
                                        : about(type, " points to no Object: use a reference or a value");
  }
  if (type.kind != Kind::Struct) return "";
  if (!type.described) return about(type, " is not described");
  // Values passed in, and fields that are Objects, need only a description. Anything else must
  // also be able to be made and copied.
  if (way == Way::In || (way == Way::Field && type.Is(TypeOf<Object>()))) return "";
  return type.construct && type.copy ? "" : about(type, " cannot be made and copied");
}

std::string Obstacle(const Method& newest) {
  // Goes through the overloads and returns the first obstacle. A method without `run` ends the
  // walk.
  for (const Method* method = &newest; method && method->run; method = method->overload) {
    const Signature& signature = *method->signature;
    std::string why = Obstacle(*signature.result.type, Way::Out);
    for (const Parameter& parameter : std::span(signature.parameters, std::size_t(signature.count)))
      if (why.empty()) why = Obstacle(*parameter.type, parameter.in ? Way::In : Way::Out);
    if (why.empty() && method->self && !method->self->described)
      why = "its class " + std::string(method->self->FullName()) + " is not described";
    if (!why.empty()) return why;
  }
  return "";
}

}  // namespace

bool IsObjectClass(const Type& type) { return type.object || type.Is(TypeOf<Object>()); }

bool HoldsPointers(const Type& type) {
  // Below zero means not yet known. The search runs once for a type, and later calls read the
  // stored answer.
  if (type.holdsPointers < 0) {
    std::vector<const Type*> seen;
    type.holdsPointers = FindPointers(type, seen);
  }
  return type.holdsPointers;
}

void GatherPointers(const Type& type, const void* value, std::vector<Object*>& targets) {
  if (!HoldsPointers(type)) return;
  if (type.kind == Kind::Pointer) {
    if (IsObjectClass(*type.element)) targets.push_back(GetObject(type, value));
  } else if (type.items) {
    // `items` takes a pointer to a mutable value, but the items are only read here.
    const Items items = type.items(const_cast<void*>(value));
    for (std::size_t i = 0; i < std::size_t(items.size); ++i)
      GatherPointers(*type.element, static_cast<char*>(items.data) + i * type.element->size, targets);
  } else {
    EachSeenField(type, [&](const Field& field) { GatherPointers(*field.type, field.In(value), targets); });
  }
}

bool IsAssignable(const Type& type) {
  // A list is judged by its items alone, at any depth.
  return type.items ? IsAssignable(*type.element) : type.construct && type.copy && type.kind != Kind::View;
}

// Only checks, and writes nothing. Null pointers pass. Without a region, any pointer that is not
// null is refused; with one, the target's keeper must be that very object. Pointers deep inside
// lists and structs are held to the same rule.
void CheckAssignment(const Field& field, const void* value, const SharedObject* region) {
  if (field.range) field.range->Check(NumberAt(*field.type, value), field.name);
  std::vector<Object*> targets;
  GatherPointers(*field.type, value, targets);
  for (Object* target : targets)
    if (target && (!region || target->Keeper() != region))
      throw std::invalid_argument(std::string(field.name) + " can link only to what lives and ends with it");
}

std::string CheckScriptForms(const Type& type) {
  std::string faults;
  const auto note = [&](const char* member, const std::string& why) {
    if (!why.empty()) faults += std::string(type.FullName()) + "::" + member + ": " + why + "\n";
  };
  // The base is only asked whether it is described. Its members are not checked here, so it needs
  // a call of its own.
  if (type.base && !type.base->described)
    note("(base)", std::string(type.base->FullName()) + " is not described");
  for (auto list : {type.fields, type.locals})
    for (const Field& field : list) note(field.name, Obstacle(*field.type, Way::Field));
  // Variables, methods and properties exist only where the type has a script part; fields are
  // checked either way.
  if (!type.script) return faults;
  for (const Variable& variable : type.script->variables)
    note(variable.name, Obstacle(*variable.type, Way::Field));
  for (const Method& method : type.script->methods) note(method.name, Obstacle(method));
  for (const Property& property : type.script->properties)
    note(property.name, Obstacle(property.get) + Obstacle(property.set));
  return faults;
}

}  // namespace platform
