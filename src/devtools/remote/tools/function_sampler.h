// A sampler for a developer's tool: how long each Lua function takes, gathered once a frame. Main thread
// only.
//   LuaProfilerMgr::env = LumoManager::Instance()->GetLuaEnv();
//   FunctionSampler::OnSampleUpdated = [](const auto& functions) { Show(functions); };
//   FunctionSampler::StartSample();
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/delegate.h"
#include "platform/scene/component.h"

class LuaEnv;

namespace LumoProfiler {

struct LuaProfilerMgr {
  static inline platform::Ref<LuaEnv> env;  // for the sampler and the table snapshots; the tool sets it
};

struct FunctionEntity {  // times in milliseconds
  std::string Id, Name;
  float TotalTime = 0, MaxTime = 0, AvgTime = 0;
  float CurTime = 0;  // per call in the latest report
  int Count = 0;
};

class FunctionSampler {
 public:
  using Functions = std::vector<FunctionEntity>;
  static inline platform::Delegate<void(const Functions&)> OnSampleUpdated;  // after each refresh

  static const Functions& TotalDatas();  // in the order of their first report
  static bool IsWatching();

  static bool StartSample();  // if scripts throw, sampling is on all the same: call StopSample
  static void StopSample();
  static void Release();  // for soft restarts: ends sampling, but keeps the figures until the next start
  static void Refresh();
  static void ClearCaches();
  static void AddFuncInfo(const std::string& id, const platform::Text& name, float totalTime, float maxTime,
                          int count);  // scripts call it during a refresh

  class FunctionSampleUpdateProxy : public platform::Component {
   public:
    std::int64_t nextTime = 0;  // milliseconds since 1970 in UTC; no refresh until then
    void OnLateFrame() override;
  };
};

}  // namespace LumoProfiler
