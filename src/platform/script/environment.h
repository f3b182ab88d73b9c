// Makes everything that scripts find before their first line runs. For platform/script alone.
#pragma once

#include "platform/script/lua_entry.h"

namespace platform {

// Called at the start and at each restart, where it undoes whatever scripts have changed, down to metatables,
// debug hooks and the collector's mode. Only the global table itself stays the same.
void FurnishEnvironment(lua_State* L, lua_CFunction searchModule);

}  // namespace platform
