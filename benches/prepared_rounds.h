// For figures of acts that change what they work on.
#pragma once

#include <algorithm>
#include <memory>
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

// Leaves so much freed memory for the next allocations. New pages from the system cost more than used ones,
// which would make early acts look slower than late ones.
inline void LeaveUsedMemory(int megabytes) {
  std::vector<std::unique_ptr<char[]>> pieces;
  for (int i = 0; i < megabytes << 10; ++i) pieces.push_back(std::make_unique<char[]>(1000));
  static std::vector<std::unique_ptr<char[]>>
      kept;  // the last piece, or the rest would go back to the system
  kept.push_back(std::move(pieces.back()));
}
