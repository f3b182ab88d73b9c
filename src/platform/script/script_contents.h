// What a table or function of the scripts refers to, for tools that walk everything alive. No metamethod is
// called, so no script runs meanwhile.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/delegate.h"

namespace platform {

using ScriptValue = Kept<ScriptFunction>;  // a table or a function; the same one gives the same object

struct ScriptContents {
  struct Link {
    std::string name;
    ScriptValue value;
  };
  bool isTable = false;
  std::uintptr_t identity = 0;  // unique among living values
  int named = 0;  // a table's number of string keys
  std::string source;  // of a function: where it is defined
  int line = 0;
  std::vector<Link> links;  // the tables and functions under string keys, or among the upvalues
};

ScriptValue ScriptGlobals();
ScriptContents ContentsOf(const ScriptFunction& value);  // throws NullReference when it has been released

}  // namespace platform
