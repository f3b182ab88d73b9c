// Converts values and objects between C++ and Lua. For platform/script, and for code that builds tables by
// hand.
#pragma once

#include <memory>
#include <vector>

#include "base/methods.h"
#include "platform/script/lua_entry.h"

namespace platform {

// Thrown for a value of the wrong kind. Callers add where it was to go, from the inside outward:
// "QirText.text: a string expected, got a table".
struct WrongValue : ScriptError {
  WrongValue(std::string where, std::string what)
      : ScriptError(where + (where.empty() ? "" : ": ") + what),
        place(std::move(where)),
        reason(std::move(what)) {}
  [[noreturn]] void RethrowFrom(std::string_view outer) const {
    throw WrongValue(std::string(outer) + place, reason);
  }
  std::string place, reason;
};
[[noreturn]] void Mismatch(lua_State* L, int index, const Type& want);  // throws WrongValue, without a place
std::string ValueInWords(lua_State* L, int index);  // "a table", "nil", "7", "platform.Camera"

// Objects keep their identity: the same object is the same userdata, as long as a script holds it.
void ToLua(lua_State* L, const Type& type, const void* value);  // pushes it
void FromLua(lua_State* L, int index, const Type& type, void* value);
void ResultFromLua(lua_State* L, Argument result);  // from the top; a string_view stays valid after the pop
void PushNone(lua_State* L);  // pushes `none`, which equals every destroyed object
bool Fits(lua_State* L, int index, const Type& type);  // for choosing an overload

// Returns the address of the object or boxed value at `index`. Throws when it isn't a `want` or is destroyed.
void* ObjectAt(lua_State* L, int index, const Type& want);

// The content of our userdata: a reference to an object, whose keeper it holds, or a value that lies after
// the box.
struct LuaBox {
  struct Link {
    Ref<Object> object;
    Shared<SharedObject> keeper;
  };
  static constexpr int kHome = 1, kHomeKey = 2;  // user values of a list: it was read as home[key]
  const void* mark;
  const Type* type;
  void* value;
  Ref<Object> object;
  Shared<SharedObject> keeper;
  std::unique_ptr<std::vector<Link>> links;  // one for each plain pointer in the value

  void Relink();  // call after changing a value with plain pointers
  void CheckLinks() const;  // throws NullReference when an object that one points to is gone
};
LuaBox* BoxAt(lua_State* L, int index);  // null for anything else

// Functions and tables held by the program: the same one always gives the same ScriptFunction.
Kept<ScriptFunction> FunctionAt(lua_State* L, int index);
void ForgetFunction(ScriptFunction& function);
ScriptFunction* FirstFunction();

// In classes.cpp:
void PushMetatable(lua_State* L, const Type& type);
void ForgetMetatables(lua_State* L);  // from now on all objects and values get new ones
void AddClassTables(lua_State* L);  // the globals CS and lumo

extern const char kObjects, kFunctions;  // their addresses are keys of the registry

}  // namespace platform
