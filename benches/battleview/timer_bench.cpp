/*
 * Registers a thousand timers with a delay of 1e9, far too long to run out here, then times the
 * manager's OnUpdate and divides by 1000 to get the cost of one waiting timer.
 */
#include "base/log.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/timer.h"
#include "benches/bench.h"
#include "platform/scene/app.h"
#include "presentation/pool/pool_manager.h"

// For each of a thousand waiting timers, in a tick.
FIGURE("battleview.timer", "ns") {
  platform::App app;
  PoolManager::Instance().Create("Battle");
  const auto manager = platform::Make<BattleNew::BattleManager>();
  const auto timer = platform::Make<BattleNew::Timer>(manager);
  timer->Initalize();
  for (int i = 0; i < 1000; ++i) timer->Delay(1e9f, true, [] {});
  app.Step(1 / 60.0);
  return Nanoseconds([&] { manager->OnUpdate(); }, 1000);
}
