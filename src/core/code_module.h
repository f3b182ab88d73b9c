// Where classes lie. The program is one file; for reflection, each outermost namespace counts as a module.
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

platform::Shared<CodeModule> GetAssembly(std::string_view className);  // by the module's name; may be none
inline void RefreshTypes() {}  // every class is known from the start, and none comes later

}  // namespace ReflectHelper
}  // namespace Engine::Ambrel
