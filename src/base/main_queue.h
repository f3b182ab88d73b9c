// Brings work from other threads to the main thread. Post from anywhere; the owner runs it once a frame.
#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "base/log.h"

namespace platform {

class MainQueue {
 public:
  using Action = std::function<void()>;

  // `report` logs the exception being handled.
  explicit MainQueue(void (*report)() = [] { LogException(); }) : report_(report) {}

  void Post(Action action);

  // Runs what was posted before the call, in order. What these actions post waits for the next run. An
  // exception is logged and ends only its own action.
  void Run();

  void Clear();

 private:
  void (*const report_)();
  std::mutex mutex_;
  std::vector<Action> posted_;
  std::vector<Action> running_;  // kept between runs for its memory
};

}  // namespace platform
