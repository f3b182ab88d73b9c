// For figures of acts that change what they are measured on.
#pragma once

#include <algorithm>
#include <vector>

#include "base/clock.h"

// Median time of one act, from rounds that `reset` prepares without being timed.
template <class Reset, class Act>
double NanosecondsAfter(Reset reset, int acts, Act act) {
  std::vector<double> times(15);
  for (double& time : times) {
    reset();
    const double start = platform::SteadySeconds();
    for (int i = 0; i < acts; ++i) act();
    time = (platform::SteadySeconds() - start) * 1e9 / acts;
  }
  std::ranges::nth_element(times, times.begin() + 7);
  return times[7];
}
