#include "platform/script/code_timer.h"

#include <sys/resource.h>

#include "base/clock.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/script/lua_entry.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"

namespace {

// Counts Lua's garbage collections while it lives. Each destroys a value that nobody holds, whose finaliser
// counts and leaves another value for the next one.
class Collections {
 public:
  Collections() {
    if (!depth_ && platform::ScriptsAreOpen()) {
      platform::CollectScriptGarbage();  // also ends the value of an earlier count
      platform::LuaEntry().Protected(LeaveValue);
    }
    ++depth_;
  }
  ~Collections() { --depth_; }
  Collections(const Collections&) = delete;
  Collections& operator=(const Collections&) = delete;

  int Count() const { return count_ - before_; }

 private:
  static void LeaveValue(lua_State* L) {
    lua_newuserdatauv(L, 0, 0);
    lua_createtable(L, 0, 1);
    lua_pushcfunction(L, End);
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    lua_pop(L, 1);
  }
  static int End(lua_State* L) {
    if (!depth_) return 0;
    ++count_;
    LeaveValue(L);
    return 0;
  }

  static inline int depth_ = 0, count_ = 0;
  const int before_ = count_;
};

}  // namespace

std::map<std::string, std::vector<CodePerformance>> CodeTimer::performanceInfoL;
bool CodeTimer::keeping_ = true;

CodePerformance::CodePerformance(std::string_view name, std::string costTime,
                                 const std::vector<GCInfo>& collections)
    : gameTime(float(platform::SteadySeconds())), name(name), costTime(std::move(costTime)) {
  for (const GCInfo& generation : collections) GCTime += generation.time;
}

void CodeTimer::Time(std::string_view name, int iteration, const platform::Delegate<void()>& action) {
  if (name.empty()) return;
  // Raises the thread's priority, where allowed.
  [[maybe_unused]] static const int priority = setpriority(PRIO_PROCESS, 0, -20);

  const Collections collections;
  const double start = platform::SteadySeconds();
  for (int i = 0; i < iteration; ++i) action();
  const double end = platform::SteadySeconds();

  const std::string milliseconds = std::to_string(std::int64_t((end - start) * 1000));
  if (milliseconds != "0") platform::LogInfo(std::string(name) + "耗时:" + milliseconds);
  if (keeping_) {
    performanceInfoL[std::string(name)].push_back(
        {name, milliseconds, {{.generation = 0, .time = collections.Count()}}});
  }
}

void CodeTimer::Clear() {
  Reset();
  keeping_ = false;
}

static platform::ScriptTable ResultsByName() {
  const auto table = platform::ScriptTable::Create();
  for (const auto& [name, results] : CodeTimer::Results()) table.Set(name, results);
  return table;
}

DESCRIBE(GCInfo) { FIELDS(generation, time); }
DESCRIBE(CodePerformance) { FIELDS(gameTime, name, costTime, GCTime); }
DESCRIBE(CodeTimer) {
  METHODS(Time, Reset, Clear);
  PROPERTY(performanceInfoL, (ResultsByName));
}
