// What a table or function of the scripts leads to, for tools that walk all that is alive. No script runs
// meanwhile: metamethods are not asked.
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
  std::uintptr_t identity = 0;  // no other has it while this one lives
  int named = 0;  // of a table: its entries under a text, whatever their values
  std::string source;  // of a function: where it is defined
  int line = 0;
  std::vector<Link> links;  // the tables and functions under those texts, or among the upvalues; in order
};

ScriptValue ScriptGlobals();
ScriptContents ContentsOf(const ScriptFunction& value);  // throws NullReference when it has been released

}  // namespace platform
