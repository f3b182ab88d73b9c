#include "platform/script/environment.h"

#include <clocale>
#include <string>

#include "base/log.h"
#include "platform/script/function_profiler.h"
#include "platform/script/lua_values.h"

namespace platform {
namespace {

int Print(lua_State* L) {
  std::string line;
  for (int i = 1, count = lua_gettop(L); i <= count; ++i) {
    std::size_t size;
    const char* text = luaL_tolstring(L, i, &size);
    if (i > 1) line += '\t';
    line.append(text, size);
    lua_pop(L, 1);
  }
  return Guard(L, [&] {
    LogInfo(line);
    return 0;
  });
}

// Logs what scripts pass to `warn`, and Lua's warnings of errors in finalisers. A message comes in parts.
void Warn(void*, const char* part, int continues) {
  static auto& message = *new std::string;
  message += part;
  if (continues) return;
  const std::string whole = std::exchange(message, {});
  if (!whole.starts_with('@')) LogWarning(whole);  // switches such as "@on" are no warnings
}

// Replaces `load` and `loadfile`, for text only: a compiled chunk can do anything to the program. The second
// upvalue is the position of the argument `mode`; the environment follows it.
int Load(lua_State* L) {
  const int mode = int(lua_tointeger(L, lua_upvalueindex(2)));
  lua_settop(L, lua_isnoneornil(L, mode + 1) ? mode : mode + 1);
  lua_pushliteral(L, "t");
  lua_replace(L, mode);
  lua_pushvalue(L, lua_upvalueindex(1));
  lua_insert(L, 1);
  lua_call(L, lua_gettop(L) - 1, LUA_MULTRET);
  return lua_gettop(L);
}

int DoFile(lua_State* L) {
  lua_settop(L, 1);
  if (luaL_loadfilex(L, luaL_checkstring(L, 1), "t") != LUA_OK) return lua_error(L);
  lua_call(L, 0, LUA_MULTRET);
  return lua_gettop(L) - 1;
}

// Modules come from the program alone: no search in the file system, no native libraries.
void RestrictModules(lua_State* L, lua_CFunction searchModule) {
  lua_getglobal(L, "package");
  lua_getfield(L, -1, "searchers");
  lua_pushcfunction(L, searchModule);
  lua_rawseti(L, -2, 2);  // after the searcher of preloaded modules
  for (int i = 3; i <= 4; ++i) {
    lua_pushnil(L);
    lua_rawseti(L, -2, i);
  }
  lua_pop(L, 1);
  lua_pushnil(L);
  lua_setfield(L, -2, "loadlib");
  lua_pop(L, 1);

  for (const auto& [name, mode] : {std::pair{"load", 3}, {"loadfile", 2}}) {
    lua_getglobal(L, name);
    lua_pushinteger(L, mode);
    lua_pushcclosure(L, Load, 2);
    lua_setglobal(L, name);
  }
  lua_register(L, "dofile", DoFile);
}

// ---- what scripts may have changed ----

void Empty(lua_State* L) {  // the table on top
  lua_pushnil(L);
  lua_setmetatable(L, -2);
  for (lua_pushnil(L); lua_next(L, -2);) {
    lua_pop(L, 1);
    lua_pushvalue(L, -1);
    lua_pushnil(L);
    lua_rawset(L, -4);
  }
}

void EmptyGlobals(lua_State* L) {
  lua_pushglobaltable(L);
  Empty(L);
  lua_pop(L, 1);
  for (const char* table : {LUA_LOADED_TABLE, LUA_PRELOAD_TABLE}) {
    lua_pushnil(L);
    lua_setfield(L, LUA_REGISTRYINDEX, table);
  }
  if (luaL_getmetatable(L, LUA_FILEHANDLE) == LUA_TTABLE) {  // kept for files that are still open
    Empty(L);
    lua_pushliteral(L, LUA_FILEHANDLE);
    lua_setfield(L, -2, "__name");
  }
  lua_pop(L, 1);
}

// All numbers share a metatable, and so do booleans, functions and others. That of strings comes with their
// library.
void DropSharedMetatables(lua_State* L) {
  const int top = lua_gettop(L);
  lua_pushnil(L);
  lua_pushboolean(L, true);
  lua_pushinteger(L, 0);
  lua_pushcfunction(L, Print);
  lua_pushlightuserdata(L, L);
  lua_pushthread(L);
  for (int value = lua_gettop(L); value > top; --value) {
    lua_pushnil(L);
    lua_setmetatable(L, value);
  }
  lua_settop(L, top);
}

void ResetSwitches(lua_State* L) {
  for (lua_State* thread : {L, ScriptState()}) lua_sethook(thread, nullptr, 0, 0);
  constexpr int kPause = 200, kStepFactor = 100, kStepSize = 13;  // Lua's defaults
  lua_gc(L, LUA_GCINC, kPause, kStepFactor, kStepSize);
  std::setlocale(LC_ALL, "C");  // undoes os.setlocale
}

}  // namespace

void FurnishEnvironment(lua_State* L, lua_CFunction searchModule) {
  lua_gc(L, LUA_GCSTOP);  // while the metatable of files is empty
  EmptyGlobals(L);
  DropSharedMetatables(L);
  ResetSwitches(L);
  luaL_openlibs(L);
  lua_gc(L, LUA_GCRESTART);
  RestrictModules(L, searchModule);
  OfferFunctionProfiler(L);
  WatchTime(L);
  lua_setwarnf(L, Warn, nullptr);
  lua_register(L, "print", Print);
  ForgetMetatables(L);
  AddClassTables(L);
  PushNone(L);
  lua_setglobal(L, "none");
}

}  // namespace platform
