// The demo's start and restart, with frames stepped without sleep or picture; and what scripts pay for a
// frame.
#include "application/script/lua_updater.h"
#include "benches/bench.h"
#include "platform/assets/object_archive.h"
#include "support/played_game.h"

// `measure` gives the seconds of one attempt.
template <class F>
static double MedianMilliseconds(F measure) {
  std::vector<double> times(9);
  for (double& time : times) time = measure() * 1e3;
  std::ranges::sort(times);
  return times[times.size() / 2];
}

FIGURE("boot.start", "ms") {  // until GameMain.Start has run
  return MedianMilliseconds([] {
    PlayedGame played;
    platform::BuiltInResources().Unload(true);
    const double begun = platform::SteadySeconds();
    played.Launch();
    played.RunUntil([] { return LumoManager::Exists(); });
    return platform::SteadySeconds() - begun;
  });
}

FIGURE("boot.restart", "ms") {  // until the loading screen has gone
  PlayedGame played;
  played.Boot();
  return MedianMilliseconds([&] {
    played.Step(180);
    const double begun = platform::SteadySeconds();
    played.Restart();
    return platform::SteadySeconds() - begun;
  });
}

FIGURE("boot.script_frame", "ns") {  // Update, LateUpdate and FixedUpdate, all empty
  PlayedGame played;
  played.Boot();
  LuaUpdater& updater = *LumoManager::Instance()->object->Get<LuaUpdater>();
  played.Lua("function Update() end function LateUpdate() end function FixedUpdate() end");
  updater.Restart(*LumoManager::Instance()->GetLuaEnv());
  return Nanoseconds([&] {
    updater.OnFixedStep();
    updater.OnFrame();
    updater.OnLateFrame();
  });
}
