#include "base/main_queue.h"

#include <utility>

namespace platform {

void MainQueue::Post(Action action) {
  std::lock_guard lock(mutex_);
  posted_.push_back(std::move(action));
}

void MainQueue::Run() {
  std::vector<Action> batch = std::exchange(running_, {});  // an action may call Run again
  {
    std::lock_guard lock(mutex_);
    batch.swap(posted_);
  }
  for (Action& action : batch) {
    try {
      std::exchange(action, {})();
    } catch (...) {
      report_();
    }
  }
  batch.clear();
  running_ = std::move(batch);
}

void MainQueue::Clear() {
  std::vector<Action> dropped;  // destroyed after the unlock: what the actions hold may post
  std::lock_guard lock(mutex_);
  dropped.swap(posted_);
}

}  // namespace platform
