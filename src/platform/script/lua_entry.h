// The border between the program and Lua: LuaEntry is the only way in, Guard the only way out. Each turns the
// errors of one side into those of the other.
#pragma once

#include <exception>
#include <lua.hpp>
#include <string>
#include <utility>

#include "platform/script/time_limit.h"

namespace platform {

void OpenLua();
void CloseLua();  // at once for the program; the state itself goes when no script runs any more
lua_State* ScriptState();  // null while closed
bool IsOpen(lua_State* L);  // false for the threads of a state that is closing

namespace detail {
inline lua_State* runningThread = nullptr;  // the thread that called the program last, while that call lasts
}

// Enters the running Lua thread, with room on its stack; restores the top at its end. Throws ScriptError when
// scripts are closed, or when they and the program have called each other too deeply.
class LuaEntry {
 public:
  explicit LuaEntry(int slots = 0);  // beyond a few that are always free
  ~LuaEntry();
  LuaEntry(const LuaEntry&) = delete;
  LuaEntry& operator=(const LuaEntry&) = delete;
  operator lua_State*() const { return L_; }

  // Calls the function on the stack. Throws its error as ScriptError, with the script's stack.
  void Call(int arguments, int results) const;

  // Runs body(L), on a stack of its own: for all else that may run a script's code, such as indexing a table.
  template <class F>
  void Protected(F body) const {
    Protected([](lua_State* L, void* function) { (*static_cast<F*>(function))(L); }, &body);
  }

 private:
  void Protected(void (*run)(lua_State*, void*), void* body) const;
  struct Closer {  // the last entry to end frees the states that were closed while scripts ran
    Closer();
    ~Closer();
  };
  lua_State* L_;
  [[no_unique_address]] Closer closer_;  // ends after running_: until then the timer may use the state
  RunningThread running_;
  int top_;  // above it lies the handler of errors
};

// "Town.lua:36": the nearest script at or above that level of the stack. Empty when there is none.
std::string PlaceOnStack(lua_State* L, int level);
void PushError(lua_State* L, const std::exception& error);  // pushes its text, with the script's place

// Every call from scripts goes through here: a C++ exception is caught, and becomes a script error only once
// all destructors have run.
template <class F>
int Guard(lua_State* L, F body) {
  struct Running {
    lua_State* outer;
    ~Running() { detail::runningThread = outer; }
  };
  try {
    const Running running{std::exchange(detail::runningThread, L)};
    return body();
  } catch (const std::exception& error) {
    lua_settop(L, 0);
    PushError(L, error);
  }
  return lua_error(L);
}

}  // namespace platform
