// Times the scripts' functions. Scripts find it as a module:
//   local profiler = require "lumo.function_profiler"
//   profiler.start()
//   profiler.refresh(function(byKey) print(byKey["Town.lua:36"].total_time) end)
//   profiler.stop()
// Each function has total_time and max_time in milliseconds, count and db_info.name, of the calls that have
// ended since the last refresh, with all that they called or waited for. The profiler follows the main
// thread, the caller of `start`, and coroutines made afterwards, and replaces any other debug hook.
#pragma once

struct lua_State;

namespace platform {

void OfferFunctionProfiler(lua_State* L);
void HookProfiler(lua_State* L);  // sets the profiler's hook, or none while no profile is taken

}  // namespace platform
