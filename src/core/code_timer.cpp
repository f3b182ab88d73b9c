/*
 * Runs an action repeatedly between two readings of a steady clock, logs the total in milliseconds
 * and, until Clear, keeps it under its name.
 */
#include "core/code_timer.h"

#include <sys/resource.h>

#include "base/clock.h"
#include "base/log.h"

std::map<std::string, std::vector<CodePerformance>> CodeTimer::performanceInfoL;
bool CodeTimer::keeping_ = true;

void CodeTimer::Time(std::string_view name, int iteration, const platform::Delegate<void()>& action) {
  // Without a name the action isn't run at all.
  if (name.empty()) return;
  // Where the system allows it.
  [[maybe_unused]] static const int priority = setpriority(PRIO_PROCESS, 0, -20);

  const double start = platform::SteadySeconds();
  for (int i = 0; i < iteration; ++i) action();
  const double end = platform::SteadySeconds();

  const std::string milliseconds = std::to_string(std::int64_t((end - start) * 1000));
  // Fractions are cut off, so a run under 1 ms isn't logged, though still kept as "0".
  if (milliseconds != "0") platform::LogInfo(std::string(name) + "耗时:" + milliseconds);
  if (keeping_) performanceInfoL[std::string(name)].push_back({float(end), std::string(name), milliseconds});
}

void CodeTimer::Clear() {
  Reset();
  keeping_ = false;
}
