#include "platform/device/ordered_work.h"

#include <utility>

#include "platform/device/background.h"

namespace platform {

void OrderedWork::Add(std::function<void()> work) {
  const std::lock_guard lock(mutex_);
  waiting_.push_back(std::move(work));
  if (!std::exchange(isAtWork_, true)) AddBackgroundWork([this] { Work(); });
}

void OrderedWork::Work() {
  const std::stop_token end = BackgroundEnds();
  std::unique_lock lock(mutex_);
  while (!waiting_.empty() && !end.stop_requested()) {
    std::function<void()> work = std::move(waiting_.front());
    waiting_.pop_front();
    lock.unlock();
    work();
    work = nullptr;  // what it holds goes before the next begins
    lock.lock();
  }
  isAtWork_ = false;
  rests_.notify_all();
}

void OrderedWork::Finish() {
  std::unique_lock lock(mutex_);
  rests_.wait(lock, BackgroundEnds(), [this] { return !isAtWork_; });
}

}  // namespace platform
