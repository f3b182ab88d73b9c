// All that scripts find before their first line has run. Inside the script environment.
#pragma once

#include "platform/script/lua_entry.h"

namespace platform {

// At the start, and again for a clean one: whatever scripts have changed gives way, down to metatables, debug
// hooks and the collector's mode. Only the global table itself stays the same.
void FurnishEnvironment(lua_State* L, lua_CFunction searchModule);

}  // namespace platform
