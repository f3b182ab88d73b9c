/*
 * Lists the named tables and functions that one script value refers to. A walker can start at
 * ScriptGlobals and hand each link's value back to ContentsOf, which fetches the value from the
 * registry by its key and reads it as a table or as a function. Both readers put the children on
 * top of the stack one at a time, where LinkTop keeps those that can be followed further.
 */
#include "platform/script/script_contents.h"

#include "platform/script/lua_values.h"

namespace platform {
namespace {

void LinkTop(lua_State* L, std::string_view name, ScriptContents& contents) {
  if (lua_istable(L, -1) || lua_isfunction(L, -1))
    contents.links.push_back({std::string(name), FunctionAt(L, -1)});
}

void ReadTable(lua_State* L, ScriptContents& contents) {
  for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1)) {
    // This test must precede lua_tostring, which would turn a number key into a string in place
    // and confuse lua_next.
    if (lua_type(L, -2) != LUA_TSTRING) continue;
    ++contents.named;
    LinkTop(L, {lua_tostring(L, -2), std::size_t(lua_rawlen(L, -2))}, contents);
  }
}

void ReadFunction(lua_State* L, ScriptContents& contents) {
  for (int i = 1; const char* name = lua_getupvalue(L, -1, i); ++i) {
    LinkTop(L, name, contents);
    lua_pop(L, 1);
  }
  lua_Debug function;
  // The ">" takes the function from the top of the stack, so it must come after the upvalues are
  // read.
  lua_getinfo(L, ">S", &function);
  contents.source = function.short_src;
  contents.line = function.linedefined;
}

}  // namespace

ScriptValue ScriptGlobals() {
  const LuaEntry lua;
  lua_pushglobaltable(lua);
  return FunctionAt(lua, -1);
}

ScriptContents ContentsOf(const ScriptFunction& value) {
  if (value.released) throw NullReference("null reference: value of a script");
  ScriptContents contents;
  LuaEntry().Protected([&](lua_State* L) {
    contents.isTable = lua_rawgeti(L, LUA_REGISTRYINDEX, value.key) == LUA_TTABLE;
    contents.identity = reinterpret_cast<std::uintptr_t>(lua_topointer(L, -1));
    contents.isTable ? ReadTable(L, contents) : ReadFunction(L, contents);
  });
  return contents;
}

}  // namespace platform
