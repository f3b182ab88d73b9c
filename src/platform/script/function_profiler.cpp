#include "platform/script/function_profiler.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/clock.h"
#include "platform/script/lua_entry.h"

namespace platform {
namespace {

struct Figures {
  std::string name;  // empty when its first call gave none
  double total = 0, most = 0;
  int count = 0;
};

struct Call {
  const void* function;
  Figures* figures;  // null for C++ functions
  double began;
};

// The calls that are open in one Lua thread. Calls that an error has ended give no event: they end here when
// a function below them calls or returns.
struct Thread {
  std::vector<Call> calls;
  double lastEvent = 0;

  void EndTop(double now) {
    if (const Call& call = calls.back(); call.figures) {
      call.figures->total += now - call.began;
      call.figures->most = std::max(call.figures->most, now - call.began);
      ++call.figures->count;
    }
    calls.pop_back();
  }
  void UnwindTo(const void* function) {
    while (!calls.empty() && calls.back().function != function) EndTop(lastEvent);
  }
};

struct Profile {
  std::map<std::string, Figures> functions;
  std::unordered_map<lua_State*, Thread> threads;
};
std::optional<Profile> profile;

const void* FunctionAtLevel(lua_State* L, int level) {
  lua_Debug frame;
  if (!lua_getstack(L, level, &frame)) return nullptr;
  lua_getinfo(L, "f", &frame);
  const void* function = lua_topointer(L, -1);
  lua_pop(L, 1);
  return function;
}

Figures* FiguresOf(lua_State* L, lua_Debug* frame) {
  lua_getinfo(L, "S", frame);
  if (frame->linedefined < 0) return nullptr;
  const auto [entry, isNew] = profile->functions.try_emplace(std::string(frame->short_src) + ":" +
                                                             std::to_string(frame->linedefined));
  if (isNew && lua_getinfo(L, "n", frame) && frame->name) entry->second.name = frame->name;
  return &entry->second;
}

void Hook(lua_State* L, lua_Debug* frame) {
  if (!profile) return lua_sethook(L, nullptr, 0, 0);
  const double now = SteadySeconds() * 1000;
  Thread& thread = profile->threads[L];
  if (frame->event == LUA_HOOKRET) {
    thread.UnwindTo(FunctionAtLevel(L, 0));
    if (!thread.calls.empty()) thread.EndTop(now);
  } else {
    if (frame->event == LUA_HOOKTAILCALL && !thread.calls.empty()) thread.EndTop(now);
    thread.UnwindTo(FunctionAtLevel(L, 1));
    thread.calls.push_back({FunctionAtLevel(L, 0), FiguresOf(L, frame), now});
  }
  thread.lastEvent = now;
  if (thread.calls.empty()) profile->threads.erase(L);
}

int Start(lua_State* L) {
  profile.emplace();
  for (lua_State* thread : {L, ScriptState()})
    if (thread) HookProfiler(thread);
  return 0;
}

int Stop(lua_State*) {
  profile.reset();  // each thread drops the hook at its next event
  return 0;
}

void PushFigures(lua_State* L, const Figures& figures) {
  lua_createtable(L, 0, 4);
  lua_pushnumber(L, figures.total);
  lua_setfield(L, -2, "total_time");
  lua_pushnumber(L, figures.most);
  lua_setfield(L, -2, "max_time");
  lua_pushinteger(L, figures.count);
  lua_setfield(L, -2, "count");
  lua_createtable(L, 0, 1);
  lua_pushstring(L, figures.name.empty() ? nullptr : figures.name.c_str());
  lua_setfield(L, -2, "name");
  lua_setfield(L, -2, "db_info");
}

int Refresh(lua_State* L) {
  luaL_checktype(L, 1, LUA_TFUNCTION);
  std::vector<std::pair<std::string, Figures>> ended;  // copied, since making tables may run a finaliser
  if (profile) {
    for (auto& [key, figures] : profile->functions)
      if (figures.count) ended.emplace_back(key, std::exchange(figures, {figures.name}));
  }
  lua_settop(L, 1);
  lua_createtable(L, 0, int(ended.size()));
  for (const auto& [key, figures] : ended) {
    PushFigures(L, figures);
    lua_setfield(L, -2, key.c_str());
  }
  lua_call(L, 1, 0);
  return 0;
}

int Open(lua_State* L) {
  static constexpr luaL_Reg kFunctions[] = {{"start", Start}, {"stop", Stop}, {"refresh", Refresh}, {}};
  luaL_newlib(L, kFunctions);
  return 1;
}

}  // namespace

void HookProfiler(lua_State* L) {
  lua_sethook(L, profile ? Hook : nullptr, profile ? LUA_MASKCALL | LUA_MASKRET : 0, 0);
}

void OfferFunctionProfiler(lua_State* L) {
  profile.reset();  // may be left from a closed environment
  luaL_getsubtable(L, LUA_REGISTRYINDEX, LUA_PRELOAD_TABLE);
  lua_pushcfunction(L, Open);
  lua_setfield(L, -2, "lumo.function_profiler");
  lua_pop(L, 1);
}

}  // namespace platform
