#include "platform/device/ordered_work.h"

#include <deque>
#include <mutex>
#include <utility>

#include "platform/device/background.h"

namespace platform {

struct OrderedWork::Queue {
  std::mutex turn;  // held while a piece of work runs; locked before `mutex`
  std::mutex mutex;
  std::deque<std::function<void()>> waiting;
  bool hasWorker = false;

  bool DoNext() {  // false when there is nothing left
    const std::lock_guard inTurn(turn);
    std::unique_lock lock(mutex);
    if (waiting.empty()) return hasWorker = false;
    const std::function<void()> work = std::move(waiting.front());
    waiting.pop_front();
    lock.unlock();
    work();
    return true;
  }
};

OrderedWork::OrderedWork() : queue_(std::make_shared<Queue>()) {}

void OrderedWork::Add(std::function<void()> work) {
  const std::lock_guard lock(queue_->mutex);
  queue_->waiting.push_back(std::move(work));
  if (std::exchange(queue_->hasWorker, true)) return;
  AddBackgroundWork([queue = queue_] {
    while (!BackgroundEnds().stop_requested() && queue->DoNext()) {
    }
  });
}

void OrderedWork::AddInPlace(std::function<void()> work) {
  {
    const std::lock_guard lock(queue_->mutex);
    queue_->waiting.clear();
  }
  Add(std::move(work));
}

void OrderedWork::Finish() {
  while (queue_->DoNext()) {
  }
}

}  // namespace platform
