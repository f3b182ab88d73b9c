#include "platform/device/connection_limit.h"

#include <utility>

#include "base/log.h"
#include "platform/device/background.h"

namespace platform {

void ConnectionLimit::Add(std::function<void()> transfer, std::stop_token aborted) {
  {
    std::lock_guard lock(mutex_);
    waiting_.push_back({std::move(transfer), std::move(aborted)});
  }
  Admit();
}

void ConnectionLimit::Admit() {
  std::lock_guard lock(mutex_);
  for (auto next = waiting_.begin(); next != waiting_.end();) {
    if (running_ < most_ || next->aborted.stop_requested()) {
      Run(std::move(next->transfer));
      next = waiting_.erase(next);
    } else {
      ++next;
    }
  }
}

void ConnectionLimit::Run(std::function<void()> transfer) {
  ++running_;
  AddWaitingWork([this, transfer = std::move(transfer)] {
    Guarded(transfer);
    {
      std::lock_guard lock(mutex_);
      --running_;
    }
    Admit();
  });
}

}  // namespace platform
