/*
 * Gathers Lua function timings and adds them up by function Id. StartSample loads a script that
 * defines LuaProfilerRefresh and creates a proxy object, whose OnLateFrame calls Refresh. That
 * runs the script function, which calls back into AddFuncInfo for functions with a total time
 * above 0, and then the listener gets the sums. All state is static, and LuaProfilerMgr::env must
 * be set before the start.
 */
#include "devtools/remote/tools/function_sampler.h"

#include <algorithm>
#include <unordered_map>

#include "application/script/lumo_manager.h"
#include "base/clock.h"
#include "base/methods.h"
#include "platform/scene/scene.h"

namespace LumoProfiler {
namespace {

constexpr std::string_view kStart = R"lua(
local profiler = require "lumo.function_profiler"
local add = CS.LumoProfiler.FunctionSampler.AddFuncInfo
local function report(functions)
  for id, rp in pairs(functions) do
    if rp.total_time > 0 then add(id, rp.db_info.name, rp.total_time, rp.max_time, rp.count) end
  end
end
profiler.start()
function LuaProfilerRefresh() profiler.refresh(report) end
)lua";
constexpr std::string_view kStop = R"lua(require("lumo.function_profiler").stop())lua";

FunctionSampler::Functions totalDatas;
// Holds indices because a growing vector moves its elements. Both containers must be cleared
// together, or the indices would point at wrong or missing entries.
std::unordered_map<std::string, std::size_t> allCacheDatas;  // Id to index in totalDatas
bool isWatching = false;
platform::Ref<platform::SceneObject> updateProxy;
platform::Delegate<void()> refresh;

}  // namespace

const FunctionSampler::Functions& FunctionSampler::TotalDatas() { return totalDatas; }
bool FunctionSampler::IsWatching() { return isWatching; }

bool FunctionSampler::StartSample() {
  if (isWatching) return true;
  ClearCaches();
  updateProxy = platform::SceneObject::Create("FunctionSampler");
  updateProxy->Add<FunctionSampleUpdateProxy>();
  updateProxy->KeepAcrossLoads();
  // Set before the script runs: if that throws, StopSample still finds sampling on and can clean
  // up.
  isWatching = true;
  LuaProfilerMgr::env->DoString(kStart);
  // Can be looked up only now, as the start script defines this global.
  refresh = platform::FindScript<void()>("LuaProfilerRefresh");
  return true;
}

void FunctionSampler::StopSample() {
  if (!isWatching) return;
  ClearCaches();
  // Comes before the stop script, so that the state here is already reset if the script throws.
  Release();
  if (LuaProfilerMgr::env) LuaProfilerMgr::env->DoString(kStop);
}

void FunctionSampler::Release() {
  refresh = nullptr;
  isWatching = false;
  platform::Destroy(updateProxy);
}

void FunctionSampler::Refresh() {
  if (!refresh) return;
  refresh();
  if (OnSampleUpdated) OnSampleUpdated(totalDatas);
}

void FunctionSampler::ClearCaches() {
  totalDatas.clear();
  allCacheDatas.clear();
}

void FunctionSampler::AddFuncInfo(const std::string& id, const platform::Text& name, float totalTime,
                                  float maxTime, int count) {
  // The size before the insertion is the index of the entry about to be added: the third new Id
  // gets 2. For a known Id the stored index stays.
  const auto [place, isNew] = allCacheDatas.try_emplace(id, totalDatas.size());
  if (isNew) totalDatas.push_back({.Id = id, .Name = std::string(name.View()), .MaxTime = maxTime});
  FunctionEntity& function = totalDatas[place->second];
  // Added in 64 bits, since an overflow of int would be undefined.
  function.Count = int(std::int64_t(function.Count) + count);
  function.TotalTime += totalTime;
  function.MaxTime = std::max(function.MaxTime, maxTime);
  // The mean over all reports, not a mean of means: 6 ms in 3 calls and then 2 ms in 1 call give 8
  // / 4 = 2.
  function.AvgTime = function.TotalTime / float(function.Count);
  function.CurTime = (isNew ? maxTime : totalTime) / float(count);
}

void FunctionSampler::FunctionSampleUpdateProxy::OnLateFrame() {
  // With nextTime at its default of 0, this refreshes every frame.
  if (nextTime < platform::UnixMilliseconds()) Refresh();
}

DESCRIBE(LuaProfilerMgr) { STATICS(env); }
DESCRIBE(FunctionEntity) { FIELDS(Id, Name, TotalTime, MaxTime, AvgTime, CurTime, Count); }
DESCRIBE(FunctionSampler) {
  STATICS(OnSampleUpdated);
  PROPERTY(TotalDatas, TotalDatas);
  PROPERTY(IsWatching, IsWatching);
  METHODS(StartSample, StopSample, Refresh, ClearCaches, AddFuncInfo);
}
DESCRIBE(FunctionSampler::FunctionSampleUpdateProxy, platform::Component) { LOCALS(nextTime); }

}  // namespace LumoProfiler
