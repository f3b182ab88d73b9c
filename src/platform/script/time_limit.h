// Ends a call into the scripts that uses too much processor time, with an error that names the script's line,
// also inside a pcall or a coroutine. Calls pay nothing for it: a timer looks once a second, and only then
// sets a debug hook, in the place of any other. The hook stays until the program has control again, or an
// outer loop with pcall would go on. Finalisers run without hooks, and a function of Lua's own libraries,
// such as string.rep, is stopped when it returns.
#pragma once

#include <atomic>

struct lua_State;

namespace platform {

// The main thread's processor time that one call may use, with all that it calls.
void SetScriptSeconds(int most);

// Begins the timer, and puts functions of our own in the place of xpcall and those that run coroutines.
void WatchTime(lua_State* L);

// Returns the coroutine of a function at `index` that coroutine.wrap has made; null for any other value. The
// wrapper's second upvalue is the function that the coroutine began with.
lua_State* CoroutineOf(lua_State* L, int index);

// Exists while scripts run on a Lua thread: the program has entered it, or another thread has resumed it.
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
  static inline std::atomic<int> seconds_ = 0;  // of processor time, since the call began
  static inline std::atomic<bool> isOver_ = false;
  lua_State* const outer_;
};

}  // namespace platform
