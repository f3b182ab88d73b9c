/*
 * Keeps three script functions and calls each from its engine callback. Restart looks them up by
 * name, and OnDispose lets them go, so nothing is called between the two.
 */
#include "application/script/lua_updater.h"

#include "application/script/lumo_manager.h"
#include "base/methods.h"
#include "platform/scene/time.h"

using platform::FindScript, platform::Time;

template <class... A>
static void Call(std::string_view lead, const platform::Delegate<void(A...)>& function, A... arguments) {
  try {
    // Empty after OnDispose or when a global is missing; such a frame passes quietly.
    if (function) function(arguments...);
  } catch (const std::exception& error) {
    LuaEnv::Report(lead, error, "\n");
  }
}

void LuaUpdater::Restart(LuaEnv&) {
  luaUpdate = FindScript<void(float, float)>("Update");
  luaLateUpdate = FindScript<void()>("LateUpdate");
  luaFixedUpdate = FindScript<void(float)>("FixedUpdate");
  // All three are looked up before the first check, so a missing Update still leaves LateUpdate
  // and FixedUpdate in place.
  if (!luaUpdate) throw std::invalid_argument("lumo Update is null");
  if (!luaLateUpdate) throw std::invalid_argument("lumo LateUpdate is null");
  if (!luaFixedUpdate) throw std::invalid_argument("lumo luaFixedUpdate is null");
}

void LuaUpdater::OnDispose() {
  luaUpdate = nullptr;
  luaLateUpdate = nullptr;
  luaFixedUpdate = nullptr;
}

void LuaUpdater::OnFrame() { Call("luaUpdate err : ", luaUpdate, Time::Delta(), Time::UnscaledDelta()); }
void LuaUpdater::OnLateFrame() { Call("luaLateUpdate err : ", luaLateUpdate); }
void LuaUpdater::OnFixedStep() { Call("luaFixedUpdate err : ", luaFixedUpdate, Time::kFixedDelta); }

DESCRIBE(LuaUpdater, platform::Component) { METHODS(OnInit, Restart, OnDispose); }
