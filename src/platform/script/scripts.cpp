/*
 * Opens, restarts and closes the one Lua environment, loads text into it and carries calls from
 * C++ to script functions. OpenScripts comes first: it starts Lua, stores the module finder and
 * fills the hooks scriptHost and askCoroutine. A call then fetches its function from the registry
 * by key, converts the arguments, runs it and converts the results. Restarting and closing both
 * release the script functions before they touch the environment itself.
 */
#include "platform/script/scripts.h"

#include <algorithm>
#include <memory>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/script_coroutine.h"
#include "platform/script/environment.h"
#include "platform/script/lua_values.h"
#include "platform/script/time_limit.h"

namespace platform {
namespace {

FindModule findModule;

void LoadText(lua_State* L, std::string_view text, std::string_view name) {
  // The "@" tells Lua that the name is a file's, so errors read "name:line" and don't quote the
  // text.
  const std::string chunk = "@" + std::string(name);
  if (luaL_loadbufferx(L, text.data(), text.size(), chunk.c_str(), "t") == LUA_OK) return;
  // The message is copied before the pop, because Lua may collect the string once it has left the
  // stack.
  const std::string error = lua_tostring(L, -1);
  lua_pop(L, 1);
  throw ScriptError(error);
}

std::string Replaced(std::string name, char from, char to) {
  std::ranges::replace(name, from, to);
  return name;
}

// `require` keeps a module under each name that it is called with: "a.b" and "a/b" load the file twice.
void WarnOfSecond(lua_State* L, const std::string& module, const std::string& path) {
  lua_getfield(L, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
  // For "a.b" the two forms are "a/b" and "a.b", and the second is skipped as the name now being
  // loaded. A name without separators equals both forms and never warns.
  for (const std::string& other : {Replaced(module, '.', '/'), Replaced(module, '/', '.')}) {
    if (lua_getfield(L, -1, other.c_str()) != LUA_TNIL && other != module)
      LogWarning(PlaceOnStack(L, 1) + ": " + path + " is loaded a second time, as '" + module +
                 "': it is there as '" + other + "'");
    lua_pop(L, 1);
  }
  lua_pop(L, 1);
}

// A searcher for `require`. It returns the loaded chunk, not yet run, or a string that says what
// was missing, which `require` adds to its own error if no other searcher finds the module.
int SearchModule(lua_State* L) {
  return Guard(L, [&] {
    const std::string module = luaL_checkstring(L, 1), path = Replaced(module, '.', '/') + ".lua";
    const std::optional<std::string> text = findModule ? findModule(path) : std::nullopt;
    if (text) {
      WarnOfSecond(L, module, path);
      LoadText(L, *text, path);
    } else {
      lua_pushfstring(L, "no script '%s'", path.c_str());
    }
    return 1;
  });
}

// "the result of the function at Fixes.lua:12", "what is yielded at Town.lua:36"
std::string PlaceOfResult(lua_State* L, int function) {
  if (lua_State* coroutine = CoroutineOf(L, function)) {
    if (lua_status(coroutine) == LUA_YIELD) return "what is yielded at " + PlaceOnStack(coroutine, 0);
    // The wrapper is a C function and has no line of its own, so the function its coroutine began
    // with is asked instead.
    lua_getupvalue(L, function, 2);
  } else {
    lua_pushvalue(L, function);
  }
  lua_Debug about;
  lua_getinfo(L, ">S", &about);
  if (about.linedefined < 0) return "the script's result";  // of a function of Lua's own
  return std::string("the result of the function at ") + about.short_src + ":" +
         std::to_string(about.linedefined);
}

// Stores the results above `index` in `more`, as many as there are.
void TakeMore(lua_State* L, int index, std::span<const Argument> more) {
  const int given = lua_gettop(L);
  // A call that returns any number of results may leave no room for the pushes below.
  if (!lua_checkstack(L, LUA_MINSTACK)) throw ScriptError("too many results");
  for (const Argument& result : more) {
    // Where the function returned fewer results, the remaining targets keep the values they had.
    if (++index > given) return;
    lua_pushvalue(L, index);
    ResultFromLua(L, result);
    lua_pop(L, 1);
  }
}

// With `called` at 5, the function kept for errors stays at 5, while its copy and the arguments
// are used up by the call. The result proper then lands at 6 and those for `more` from 7 on.
// Without a result proper, `more` begins at 6.
void Call(ScriptFunction& function, std::span<const Argument> arguments, Argument result,
          std::span<const Argument> more) {
  const LuaEntry lua(int(arguments.size()));
  const int own = result.type ? 1 : 0;
  lua_rawgeti(lua, LUA_REGISTRYINDEX, function.key);
  const int called = lua_gettop(lua);
  lua_pushvalue(lua, called);  // kept for errors about its results
  for (const Argument& argument : arguments) ToLua(lua, *argument.type, argument.address);
  // All results are requested only when `more` wants them. Otherwise Lua itself cuts or fills them
  // with nil to the number in `own`.
  lua.Call(int(arguments.size()), more.empty() ? own : LUA_MULTRET);
  try {
    if (!more.empty()) TakeMore(lua, called + own, more);
    // Drops the surplus, or adds a nil when nothing was returned, so that the result proper is on
    // top for ResultFromLua.
    lua_settop(lua, called + own);
    if (own) ResultFromLua(lua, result);
  } catch (const WrongValue& wrong) {
    wrong.RethrowFrom(PlaceOfResult(lua, called));
  }
}

CoroutineState StateOfWrapped(const ScriptFunction& function) {
  const LuaEntry lua;
  lua_rawgeti(lua, LUA_REGISTRYINDEX, function.key);
  lua_State* coroutine = CoroutineOf(lua, -1);
  if (!coroutine) return CoroutineState::None;
  lua_Debug frame;
  // LUA_OK alone is ambiguous. Values on the coroutine's stack mean that it hasn't begun, and a
  // frame means that it is running or has resumed another. With neither it has finished, and an
  // error status also counts as ended.
  const bool isLiving =
      lua_status(coroutine) == LUA_YIELD ||
      (lua_status(coroutine) == LUA_OK && (lua_gettop(coroutine) || lua_getstack(coroutine, 0, &frame)));
  return isLiving ? CoroutineState::Living : CoroutineState::Ended;
}

}  // namespace

void OpenScripts(FindModule find) {
  OpenLua();
  findModule = std::move(find);
  LuaEntry().Protected([](lua_State* L) {
    lua_newtable(L);
    // The address of kFunctions is the key, so it can't clash with a name that other code puts
    // into the registry.
    lua_rawsetp(L, LUA_REGISTRYINDEX, &kFunctions);
    FurnishEnvironment(L, SearchModule);
  });
  scriptHost = {Call, ForgetFunction};
  askCoroutine = StateOfWrapped;
}

void RestartScripts() {
  for (int pass = 1; pass <= 2; ++pass) {  // the second clears what finalisers have left in the first
    ReleaseScriptFunctions();
    LuaEntry().Protected([](lua_State* L) { FurnishEnvironment(L, SearchModule); });
    CollectScriptGarbage();
  }
}

void CloseScripts() {
  if (!ScriptsAreOpen()) return;
  // Must come before CloseLua, since releaseForScripts and replaced methods may still run scripts.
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

void CheckScript(std::string_view text, std::string_view name) {
  // A state of its own keeps the check apart from the running environment, and it works before
  // OpenScripts too. The text is compiled but never run, and the state is closed even when
  // LoadText throws.
  const std::unique_ptr<lua_State, decltype(&lua_close)> state(luaL_newstate(), lua_close);
  LoadText(state.get(), text, name);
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
    // For "GameMain.Start" the parts are 0 to 8 and 9 to 14, and `at` then becomes 15 and ends the
    // loop. The "<=" lets an empty last part, as in "A.", be looked up as an empty key, so it
    // doesn't pass for "A".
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

void ReleaseScriptFunctions() {
  ClearHotfixes();  // first: releaseForScripts may call replaced methods
  if (releaseForScripts) Guarded(releaseForScripts, "restart");
  ClearHotfixes();  // again: a script may have run meanwhile and set one
  while (ScriptFunction* function = FirstFunction()) ForgetFunction(*function);
}

std::size_t ScriptMemory() {
  const LuaEntry lua;
  // Lua gives whole kilobytes and the remaining bytes apart: 3 and 100 make 3172.
  return std::size_t(lua_gc(lua, LUA_GCCOUNT)) * 1024 + std::size_t(lua_gc(lua, LUA_GCCOUNTB));
}
void CollectScriptGarbage() { lua_gc(LuaEntry(), LUA_GCCOLLECT); }
void StepScriptGarbage() { lua_gc(LuaEntry(), LUA_GCSTEP, 0); }

}  // namespace platform
