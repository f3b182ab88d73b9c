// How values and objects travel between C++ and Lua. Inside the script environment, and for code that has to
// build tables by hand.
#pragma once

#include <lua.hpp>

#include "base/methods.h"

namespace platform {

lua_State* ScriptState();  // null while closed

// Objects keep their identity: the same object is the same userdata, as long as a script holds it.
void ToLua(lua_State* L, const Type& type, const void* value);  // pushes it
void FromLua(lua_State* L, int index, const Type& type, void* value);
void PushNone(lua_State* L);  // what every destroyed object equals
bool Fits(lua_State* L, int index, const Type& type);  // for choosing an overload

// Address of the object or boxed value at `index`, which must be a `want`; throws else, and for a destroyed
// one.
void* ObjectAt(lua_State* L, int index, const Type& want);

// What a userdata of ours holds: a reference to an object, whose keeper it keeps, or a value behind the box.
struct alignas(16) Box {
  const void* mark;
  const Type* type;
  void* value;
  Ref<Object> object;
  Shared<SharedObject> keeper;
};
Box* BoxAt(lua_State* L, int index);  // null for anything else

// Script functions held by the program: the same function gives the same object.
Kept<ScriptFunction> FunctionAt(lua_State* L, int index);
void ForgetFunction(ScriptFunction& function);
ScriptFunction* FirstFunction();

// classes.cpp
void PushMetatable(lua_State* L, const Type& type);
void AddClassTable(lua_State* L);  // the global CS

// Calls what is on the stack; a script error leaves as ScriptError, with the script's stack.
void CallLua(lua_State* L, int arguments, int results);

// Every entry from scripts goes through here: a C++ error ends inside, its destructors run, and only then
// does it become a script error.
template <class F>
int Guard(lua_State* L, F body) {
  const auto run = [&]() -> int {
    try {
      return body();
    } catch (const std::exception& error) {
      luaL_where(L, 1);
      lua_pushstring(L, error.what());
    }
    return -1;
  };
  const int results = run();
  if (results >= 0) return results;
  lua_concat(L, 2);
  return lua_error(L);
}

extern const char kObjects, kFunctions;  // their addresses are keys of the registry

}  // namespace platform
