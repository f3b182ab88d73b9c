#include "platform/script/time_limit.h"

#include <unistd.h>
#include <csignal>
#include <ctime>
#include <string>

#include "platform/script/function_profiler.h"
#include "platform/script/lua_entry.h"

namespace platform {

struct TimeWatch {
  static inline std::atomic<int> most = 10;

  // A signal handler: it may interrupt the main thread anywhere, and Lua allows setting a hook there.
  static void OnSecond(int) {
    lua_State* L = RunningThread::current_;
    if (!L || ++RunningThread::seconds_ <= most) return;
    RunningThread::isOver_ = true;
    lua_sethook(L, Raise, LUA_MASKCOUNT, 1);
  }

  static void Raise(lua_State* L, lua_Debug*) {
    if (!RunningThread::isOver_) return HookProfiler(L);
    {
      const std::string seconds = std::to_string(RunningThread::seconds_ - 1);
      const std::string text =
          PlaceOnStack(L, 0) + ": the call has used " + seconds + " seconds of the processor, and is ended";
      lua_pushlstring(L, text.data(), text.size());
    }
    lua_error(L);
  }

  static void Start() {
    struct sigaction action{};
    action.sa_handler = OnSecond;
    action.sa_flags = SA_RESTART;
    sigaction(SIGVTALRM, &action, nullptr);
    sigevent event{};
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = SIGVTALRM;
    event._sigev_un._tid = gettid();
    timer_t timer;
    if (timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &timer)) return;  // then nothing ends a script
    const itimerspec everySecond{{1, 0}, {1, 0}};
    timer_settime(timer, 0, &everySecond, nullptr);
  }
};

void RunningThread::Stop(lua_State* L) {
  if (L) return lua_sethook(L, TimeWatch::Raise, LUA_MASKCOUNT, 1);
  isOver_ = false;  // the program has control again: Raise drops the hooks that are left
}

void SetScriptSeconds(int most) { TimeWatch::most = most; }

namespace {

// Leaves the results on L's stack and returns their number; after an error, its message and -1.
int Resume(lua_State* L, lua_State* coroutine, int arguments) {
  const auto fail = [L](const char* why) {
    lua_pushstring(L, why);
    return -1;
  };
  if (!lua_checkstack(coroutine, arguments)) return fail("too many arguments to resume");
  const RunningThread running(coroutine);
  lua_xmove(L, coroutine, arguments);
  int results = 0;
  const int status = lua_resume(coroutine, L, arguments, &results);
  if (status != LUA_OK && status != LUA_YIELD) {
    lua_xmove(coroutine, L, 1);
    return -1;
  }
  if (!lua_checkstack(L, results + 1)) {
    lua_pop(coroutine, results);
    return fail("too many results to resume");
  }
  lua_xmove(coroutine, L, results);
  return results;
}

lua_State* CoroutineAt(lua_State* L, int index) {
  lua_State* coroutine = lua_tothread(L, index);
  luaL_argexpected(L, coroutine, index, "coroutine");
  return coroutine;
}

int ResumeSafely(lua_State* L) {  // coroutine.resume
  const int results = Resume(L, CoroutineAt(L, 1), lua_gettop(L) - 1);
  lua_pushboolean(L, results >= 0);
  lua_insert(L, results >= 0 ? -results - 1 : -2);
  return results >= 0 ? results + 1 : 2;
}

int ResumeWrapped(lua_State* L) {
  lua_State* coroutine = lua_tothread(L, lua_upvalueindex(1));
  if (!coroutine) return luaL_error(L, "no coroutine");  // debug.setupvalue has replaced it
  const int results = Resume(L, coroutine, lua_gettop(L));
  if (results >= 0) return results;
  const int status = lua_status(coroutine);
  const bool hasFailed = status != LUA_OK && status != LUA_YIELD;
  if (hasFailed && !RunningThread::IsOver()) {  // closing after a time-out would run scripts without hooks
    const RunningThread running(coroutine);
    lua_pop(L, 1);
    lua_resetthread(coroutine);  // closes its variables, which may change the error
    lua_xmove(coroutine, L, 1);
  }
  if (lua_type(L, -1) == LUA_TSTRING) {
    luaL_where(L, 1);
    lua_insert(L, -2);
    lua_concat(L, 2);
  }
  return lua_error(L);
}

int Wrap(lua_State* L) {  // coroutine.wrap
  luaL_checktype(L, 1, LUA_TFUNCTION);
  lua_State* coroutine = lua_newthread(L);
  lua_pushvalue(L, 1);
  lua_xmove(L, coroutine, 1);
  lua_pushvalue(L, 1);
  lua_pushcclosure(L, ResumeWrapped, 2);
  return 1;
}

int Close(lua_State* L) {  // coroutine.close; the upvalue is Lua's own version
  const RunningThread running(CoroutineAt(L, 1));
  lua_pushvalue(L, lua_upvalueindex(1));
  lua_insert(L, 1);
  lua_call(L, lua_gettop(L) - 1, LUA_MULTRET);
  return lua_gettop(L);
}

// Calls a script's handler of errors. It would run without hooks, so the error of a time-out skips it.
int HandleError(lua_State* L) {
  if (RunningThread::IsOver()) return 1;
  lua_pushvalue(L, lua_upvalueindex(1));
  lua_insert(L, 1);
  lua_call(L, 1, 1);
  return 1;
}

int CallWithHandler(lua_State* L) {  // xpcall; the upvalue is Lua's own version
  const lua_KFunction finish = [](lua_State* thread, int, lua_KContext) { return lua_gettop(thread); };
  if (lua_isfunction(L, 2) && !lua_iscfunction(L, 2)) {
    lua_pushvalue(L, 2);
    lua_pushcclosure(L, HandleError, 1);
    lua_replace(L, 2);
  }
  lua_pushvalue(L, lua_upvalueindex(1));
  lua_insert(L, 1);
  lua_callk(L, lua_gettop(L) - 1, LUA_MULTRET, 0, finish);
  return finish(L, LUA_OK, 0);
}

}  // namespace

lua_State* CoroutineOf(lua_State* L, int index) {
  if (lua_tocfunction(L, index) != ResumeWrapped) return nullptr;
  lua_getupvalue(L, index, 1);
  lua_State* coroutine = lua_tothread(L, -1);
  lua_pop(L, 1);
  return coroutine;
}

void WatchTime(lua_State* L) {
  static const bool started = (TimeWatch::Start(), true);
  static_cast<void>(started);
  lua_getglobal(L, LUA_COLIBNAME);
  lua_pushcfunction(L, ResumeSafely);
  lua_setfield(L, -2, "resume");
  lua_pushcfunction(L, Wrap);
  lua_setfield(L, -2, "wrap");
  lua_getfield(L, -1, "close");
  lua_pushcclosure(L, Close, 1);
  lua_setfield(L, -2, "close");
  lua_pop(L, 1);
  lua_getglobal(L, "xpcall");
  lua_pushcclosure(L, CallWithHandler, 1);
  lua_setglobal(L, "xpcall");
}

}  // namespace platform
