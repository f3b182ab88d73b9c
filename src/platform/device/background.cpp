#include "platform/device/background.h"

#include <malloc.h>

#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace platform {
namespace {

// Left alone, the C library gives each thread a heap of its own, which stays as large as the largest file
// that was ever unpacked in it: hundreds of megabytes in a long session.
void ShareHeaps() {
#ifdef M_ARENA_MAX
  mallopt(M_ARENA_MAX, 2);
#endif
}

// Starts a thread only when none is idle.
class Workers {
 public:
  Workers() {
    ShareHeaps();
    std::atexit(EndBackground);
  }

  void End() {
    std::vector<std::thread> threads;
    {
      std::lock_guard lock(mutex_);
      ends_.request_stop();
      waiting_.clear();
      threads.swap(threads_);
    }
    wake_.notify_all();
    for (std::thread& thread : threads) thread.join();
  }

  void Add(std::function<void()> work) {
    std::lock_guard lock(mutex_);
    if (ends_.stop_requested()) return;
    waiting_.push_back(std::move(work));
    if (waiting_.size() > idle_ && threads_.size() < kMost) {
      threads_.emplace_back([this] { Work(); });
    } else {
      wake_.notify_one();
    }
  }

  std::stop_token Ends() const { return ends_.get_token(); }

 private:
  static constexpr std::size_t kMost = 32;

  void Work() {
    std::unique_lock lock(mutex_);
    for (;;) {
      ++idle_;
      wake_.wait(lock, [this] { return !waiting_.empty() || ends_.stop_requested(); });
      --idle_;
      if (waiting_.empty()) return;
      std::function<void()> work = std::move(waiting_.front());
      waiting_.pop_front();
      lock.unlock();
      work();
      work = nullptr;  // what it holds goes before the lock comes back
      lock.lock();
    }
  }

  std::mutex mutex_;
  std::condition_variable wake_;
  std::deque<std::function<void()>> waiting_;
  std::size_t idle_ = 0;
  std::stop_source ends_;
  std::vector<std::thread> threads_;
};

Workers& TheWorkers() {
  static Workers& workers = *new Workers;  // never destroyed: others may end them at exit, in any order
  return workers;
}

}  // namespace

void AddBackgroundWork(std::function<void()> work) { TheWorkers().Add(std::move(work)); }
void EndBackground() { TheWorkers().End(); }
std::stop_token BackgroundEnds() { return TheWorkers().Ends(); }

}  // namespace platform
