#include "platform/script/scripts.h"

#include <algorithm>

#include "base/log.h"
#include "platform/script/function_profiler.h"
#include "platform/script/lua_values.h"

namespace platform {
namespace {

FindModule findModule;
RestartStep* firstStep = nullptr;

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

// `load` and `loadfile` for text only: a compiled chunk can do anything to the program. The place of the mode
// among their arguments is the second upvalue; the environment follows it.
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

void LoadText(lua_State* L, std::string_view text, std::string_view name) {
  const std::string chunk = "@" + std::string(name);
  if (luaL_loadbufferx(L, text.data(), text.size(), chunk.c_str(), "t") == LUA_OK) return;
  const std::string error = lua_tostring(L, -1);
  lua_pop(L, 1);
  throw ScriptError(error);
}

int SearchModule(lua_State* L) {
  return Guard(L, [&] {
    std::string path = luaL_checkstring(L, 1);
    std::ranges::replace(path, '.', '/');
    path += ".lua";
    const std::optional<std::string> text = findModule ? findModule(path) : std::nullopt;
    if (text) {
      LoadText(L, *text, path);
    } else {
      lua_pushfstring(L, "no script '%s'", path.c_str());
    }
    return 1;
  });
}

// Modules come from the program alone: no search in the file system, no native libraries.
void RestrictModules(lua_State* L) {
  lua_getglobal(L, "package");
  lua_getfield(L, -1, "searchers");
  lua_pushcfunction(L, SearchModule);
  lua_rawseti(L, -2, 2);  // after the preloaded ones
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

void Call(ScriptFunction& function, std::span<const Argument> arguments, Argument result) {
  const LuaEntry lua(int(arguments.size()));
  lua_rawgeti(lua, LUA_REGISTRYINDEX, function.key);
  for (const Argument& argument : arguments) ToLua(lua, *argument.type, argument.address);
  lua.Call(int(arguments.size()), result.type ? 1 : 0);
  if (result.type) ResultFromLua(lua, result);
}

}  // namespace

void OpenScripts(FindModule find) {
  OpenLua();
  findModule = std::move(find);
  const LuaEntry state;
  luaL_openlibs(state);
  for (const auto& [key, mode] : {std::pair{&kObjects, "v"}, {&kFunctions, ""}}) {  // objects are held weakly
    lua_newtable(state);
    lua_newtable(state);
    lua_pushstring(state, mode);
    lua_setfield(state, -2, "__mode");
    lua_setmetatable(state, -2);
    lua_rawsetp(state, LUA_REGISTRYINDEX, key);
  }
  RestrictModules(state);
  OfferFunctionProfiler(state);
  lua_register(state, "print", Print);
  AddClassTables(state);
  PushNone(state);
  lua_setglobal(state, "none");
  scriptHost = {Call, ForgetFunction};
}

void CloseScripts() {
  if (!ScriptsAreOpen()) return;
  ReleaseScriptFunctions();
  CloseLua();
  scriptHost = {};
  findModule = {};
}

bool ScriptsAreOpen() { return ScriptState(); }

void RunScript(std::string_view text, std::string_view name) {
  const LuaEntry lua;
  LoadText(lua, text, name);
  lua.Call(0, 0);
}

Delegate<void()> CompileScript(std::string_view text, std::string_view name) {
  Kept<ScriptFunction> chunk;
  LuaEntry().Protected([&](lua_State* L) {
    LoadText(L, text, name);
    chunk = FunctionAt(L, -1);
  });
  return Delegate<void()>(chunk.Get());
}

Kept<ScriptFunction> FindScriptFunction(std::string_view path) {
  Kept<ScriptFunction> function;
  LuaEntry().Protected([&](lua_State* L) {
    lua_pushglobaltable(L);
    for (std::size_t at = 0; at <= path.size();) {
      if (!lua_istable(L, -1)) return;
      const std::size_t end = std::min(path.find('.', at), path.size());
      lua_pushlstring(L, path.data() + at, end - at);
      lua_gettable(L, -2);
      lua_remove(L, -2);
      at = end + 1;
    }
    if (lua_isfunction(L, -1)) function = FunctionAt(L, -1);
  });
  return function;
}

RestartStep::RestartStep(int order, void (*body)()) : rank(order), run(body) {
  RestartStep** at = &firstStep;
  while (*at && (*at)->rank <= rank) at = &(*at)->next;
  next = *at;
  *at = this;
}

void ReleaseScriptFunctions() {
  for (const RestartStep* step = firstStep; step; step = step->next) Guarded(step->run, "restart");
  while (ScriptFunction* function = FirstFunction()) ForgetFunction(*function);
}

std::size_t ScriptMemory() {
  const LuaEntry lua;
  return std::size_t(lua_gc(lua, LUA_GCCOUNT)) * 1024 + std::size_t(lua_gc(lua, LUA_GCCOUNTB));
}
void CollectScriptGarbage() { lua_gc(LuaEntry(), LUA_GCCOLLECT); }
void StepScriptGarbage() { lua_gc(LuaEntry(), LUA_GCSTEP, 0); }

}  // namespace platform
