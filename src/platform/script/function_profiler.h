// Times the scripts' functions. Scripts find it as a module:
//   local profiler = require "lumo.function_profiler"
//   profiler.start()
//   profiler.refresh(function(byKey) ... end)  -- "Town.lua:36": {total_time, max_time, count, db_info =
//   {name}} profiler.stop()
// The figures are of the calls that have ended since the last refresh, in milliseconds, with all that they
// called or waited for. It follows the main thread, the caller of `start`, and coroutines made afterwards,
// and takes the place of any other debug hook.
#pragma once

struct lua_State;

namespace platform {

void OfferFunctionProfiler(lua_State* L);
void HookProfiler(lua_State* L);  // into a thread that has had another hook; none while no profile is taken

}  // namespace platform
