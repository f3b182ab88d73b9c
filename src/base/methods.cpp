#include "base/methods.h"

#include <algorithm>

namespace platform {

ScriptMembers& MembersOf(Type& type) {
  if (!type.script) type.script = new ScriptMembers;  // as lasting as the description
  return *type.script;
}

void AddMethods(Type& type, std::initializer_list<Method> methods) {
  std::vector<Method>& all = MembersOf(type).methods;
  for (const Method& method : methods) {
    const auto known = std::ranges::find(all, std::string_view(method.name), &Method::name);
    if (known == all.end()) {
      all.push_back(method);
      continue;
    }
    const auto* older = new Method(*known);
    *known = method;
    known->overload = older;
  }
}

}  // namespace platform
