// Measures how long a piece of code takes, and how often Lua collects its garbage meanwhile, and keeps the
// results. For developers; main thread only.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"

struct GCInfo {
  int generation = 0;  // always 0: Lua's garbage has one generation
  int time = 0;  // how often it was collected
};

struct CodePerformance {
  float gameTime = 0;  // seconds since the program started
  std::string name;
  std::string costTime;  // whole milliseconds
  int GCTime = 0;  // collections, of all generations

  CodePerformance() = default;
  CodePerformance(std::string_view name, std::string costTime, const std::vector<GCInfo>& collections);
};

class CodeTimer {
 public:
  // Runs the action `iteration` times, keeps the time, and logs it from a millisecond on. An empty name does
  // nothing.
  static void Time(std::string_view name, int iteration, const platform::Delegate<void()>& action);

  static const std::map<std::string, std::vector<CodePerformance>>& Results() { return performanceInfoL; }
  static void Reset() { performanceInfoL.clear(); }
  static void Clear();  // and keeps no results from now on

 private:
  static std::map<std::string, std::vector<CodePerformance>> performanceInfoL;
  static bool keeping_;
};
