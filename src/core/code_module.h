// Modules for reflection. In a program of one file, each outermost namespace counts as a module.
#pragma once

#include <string>
#include <vector>

#include "base/type.h"

namespace Engine::Ambrel {

struct CodeModule : platform::SharedObject {
  std::string name;
  std::vector<std::string> types;  // full names of its described classes
};

namespace ReflectHelper {

platform::Shared<CodeModule> GetAssembly(std::string_view className);  // a module's name; null if unknown
inline void RefreshTypes() {}  // every class is known from the start

}  // namespace ReflectHelper
}  // namespace Engine::Ambrel
