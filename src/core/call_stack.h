// Appends to a log message the calls that have led to it:
//   at Game::Unit.Hurt( in battle/unit.cpp:12)
// Files and lines come from the program's debug information. Reading it takes half a second, so this is done
// once, on a thread of its own. A program without it names only the function that logs.
#pragma once

#include <source_location>
#include <string>

namespace TolvekCore::CallStack {

void Prepare();  // starts reading; until that is done, only the function that logs is named

// For the log alone, whose own calls are left out. Appends `caller`, which logs, then the calls before it.
void AppendTo(std::string& message, const std::source_location& caller);

}  // namespace TolvekCore::CallStack
