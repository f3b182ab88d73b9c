/*
 * Fills in what a Type shows to scripts: methods with their overload chains, properties and
 * read-only marks. The lists are made on first use and kept in the Type. SetReadOnly and Extend
 * work on what is listed at the time of the call, so they must come after the lists they refer to.
 */
#include "base/methods.h"

#include <algorithm>

namespace platform {

ScriptMembers& MembersOf(Type& type) {
  if (!type.script) type.script = new ScriptMembers;  // never freed, like the description
  return *type.script;
}

void AddMethods(Type& type, std::initializer_list<Method> methods) {
  std::vector<Method>& all = MembersOf(type).methods;
  for (Method method : methods) {
    method.owner = &type;
    const auto known = std::ranges::find(all, std::string_view(method.name), &Method::name);
    if (known == all.end()) {
      all.push_back(method);
      continue;
    }
    // The newest form takes the place in the vector and points to a heap copy of the one before:
    // adding A, B, C under one name gives C -> B -> A.
    const auto* older = new Method(*known);
    *known = method;
    known->overload = older;
  }
}

void AddProperty(Type& type, Method get, Method set) {
  get.owner = set.owner = &type;
  MembersOf(type).properties.push_back({get.name, get, set});
}

void SetReadOnly(Type& type, std::initializer_list<std::string_view> names) {
  for (const std::string_view name : names) {
    const auto mark = [name](auto&& members) {
      const auto found =
          std::ranges::find_if(members, [&](const auto& member) { return member.name == name; });
      if (found != members.end()) found->readOnly = true;
      return found != members.end();
    };
    if (!mark(type.fields) && !mark(type.locals) && !mark(MembersOf(type).variables))
      throw std::logic_error(std::string(type.FullName()) + " has listed no " + std::string(name));
  }
}

void Extend(Type& target, const Type& by) {
  for (const Method& newest : by.script->methods) {
    std::vector<Method> forms;
    for (const Method* method = &newest; method; method = method->overload) {
      // A function without parameters still has the empty closing entry of its array, so `first`
      // is null and it is skipped.
      const Type* first = method->self ? nullptr : method->signature->parameters[0].type;
      if (!first || (first != &target && (first->items || first->element != &target))) continue;
      // The chain runs from newest to oldest; inserting at the front restores the order of adding,
      // so AddMethods builds the same chain on the target.
      forms.insert(forms.begin(), *method)->overload = nullptr;
    }
    for (const Method& method : forms) AddMethods(target, {method});
  }
}

}  // namespace platform
