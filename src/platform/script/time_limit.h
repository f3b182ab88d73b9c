// A call into the scripts that has used up its share of the processor becomes an error that names the
// script's line: `while true do end` ends, also inside a pcall or a coroutine. Calls pay nothing for it: a
// timer looks once a second, and only then a debug hook is set, in the place of any other. It stays until the
// program has the control back, or an outer loop with pcall would go on. Finalisers run without hooks, and a
// function of Lua's own libraries, as string.rep, is stopped when it returns.
#pragma once

#include <atomic>

struct lua_State;

namespace platform {

// Of the main thread's processor time, for one call with all that it calls.
void SetScriptSeconds(int most);

// Begins the timer, and puts functions of our own in the place of xpcall and those that run coroutines.
void WatchTime(lua_State* L);

// What runs in the function at `index`, if that is one of coroutine.wrap's; its second upvalue is the
// function that the coroutine began with. Null for any other.
lua_State* CoroutineOf(lua_State* L, int index);

// Stands while scripts run on a thread: the program has entered it, or another one resumes it.
class RunningThread {
 public:
  explicit RunningThread(lua_State* L) : outer_(current_.load(std::memory_order_relaxed)) {
    if (!outer_) seconds_.store(0, std::memory_order_relaxed);  // a new call
    Enter(L);
  }
  ~RunningThread() { Enter(outer_); }
  RunningThread(const RunningThread&) = delete;
  RunningThread& operator=(const RunningThread&) = delete;
  static bool IsOver() { return isOver_.load(std::memory_order_relaxed); }

 private:
  friend struct TimeWatch;
  static void Enter(lua_State* L) {
    current_.store(L, std::memory_order_relaxed);
    if (IsOver()) [[unlikely]]
      Stop(L);
  }
  static void Stop(lua_State* L);

  // Read by the timer's signal, on the same thread.
  static inline std::atomic<lua_State*> current_ = nullptr;
  static inline std::atomic<int> seconds_ = 0;  // begun by the call, of the processor's time
  static inline std::atomic<bool> isOver_ = false;
  lua_State* const outer_;
};

}  // namespace platform
