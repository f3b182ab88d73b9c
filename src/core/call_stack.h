// Which calls have led to a line of the log:
//   at Game::Unit.Hurt( in battle/unit.cpp:12)
// Where the program's functions lie in its sources stands in the program itself. To read that takes half a
// second, so it is done once, on a thread of its own. A program that was stripped of it tells only whoever
// logs.
#pragma once

#include <source_location>
#include <string>

namespace TolvekCore::CallStack {

void Prepare();  // begins to read; until that is done, only whoever logs is told

// For the log alone, whose own calls are left out: first whoever logs, then the calls that led there.
void AppendTo(std::string& message, const std::source_location& caller);

}  // namespace TolvekCore::CallStack
