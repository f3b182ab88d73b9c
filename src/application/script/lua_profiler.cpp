#include "application/script/lua_profiler.h"

#include "application/script/lumo_manager.h"
#include "base/methods.h"

constexpr std::string_view kSampler = R"lua(
local BeginSample, EndSample = CS.LuaRuntimeProfiler.BeginSample, CS.LuaRuntimeProfiler.EndSample
local ids, lastId, skipped = setmetatable({}, {__mode = "k"}), 0, 0

local function leave()
  if skipped == 0 then EndSample() else skipped = skipped - 1 end
end

debug.sethook(function(event)
  if event ~= "call" then leave() end -- a tail call ends its caller, which never returns
  if event == "return" then return end
  local called = debug.getinfo(2, "f").func
  if ids[called] then return BeginSample(ids[called]) end
  local info = debug.getinfo(2, "Sn")
  if info.linedefined == -1 and (info.name or "__index") == "__index" then
    skipped = skipped + 1
    return
  end
  lastId = lastId + 1
  ids[called] = lastId
  local file = info.source:match("[^/\\]*$"):gsub("^@", "")
  BeginSample(lastId, ("[lua]%s:%s %d"):format(file, info.name or "[unknown]", info.linedefined))
end, "cr", 0)
)lua";

void LuaRuntimeProfiler::ExecuteAttach() { GetLuaEnv()->DoString(kSampler); }

void LuaRuntimeProfiler::ExecuteDetach() {
  if (const auto luaEnv = GetLuaEnv()) luaEnv->DoString("debug.sethook (nil)");
}

void LuaRuntimeProfiler::BeginSample(int id, std::string_view name) {
  _showNames[id] = name;
  BeginSample();
}

void LuaRuntimeProfiler::EndSample() {
  if (_sampleDepth > 0) --_sampleDepth;
}

platform::Ref<LuaEnv> LuaRuntimeProfiler::GetLuaEnv() {
  return LumoManager::Exists() ? LumoManager::Instance()->GetLuaEnv() : nullptr;
}

DESCRIBE(LuaRuntimeProfiler) {
  METHODS(TryAutoAttach, ExecuteAttach, ExecuteDetach, EndSample, GetLuaEnv);
  METHOD("BeginSample", [](std::string_view /*name*/) { LuaRuntimeProfiler::BeginSample(); });
  METHOD("BeginSample", [](int /*id*/) { LuaRuntimeProfiler::BeginSample(); });
  METHOD("BeginSample", [](int id, platform::Text name) { LuaRuntimeProfiler::BeginSample(id, name); });
}
