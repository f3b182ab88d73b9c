/*
 * Builds a new module at each request by walking the linked list of described types and collecting
 * the full names under one namespace.
 */
#include "core/code_module.h"

#include "base/methods.h"

namespace Engine::Ambrel {

platform::Shared<CodeModule> ReflectHelper::GetAssembly(std::string_view className) {
  const auto found = platform::Make<CodeModule>();
  found->name = className;
  // With the colons, "Game" doesn't match "GameTools::Map".
  const std::string prefix = found->name + "::";
  for (const platform::Type* type = platform::Type::First(); type; type = type->next)
    if (type->FullName().starts_with(prefix)) found->types.emplace_back(type->FullName());
  // A namespace without described types counts as unknown.
  return found->types.empty() ? nullptr : found;
}

DESCRIBE(CodeModule, platform::SharedObject) { LOCALS(name, types); }

namespace ReflectHelper {
DESCRIBE_NAMESPACE(Engine::Ambrel::ReflectHelper) { FUNCTIONS(GetAssembly, RefreshTypes); }
}  // namespace ReflectHelper

}  // namespace Engine::Ambrel
