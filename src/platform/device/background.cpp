#include "platform/device/background.h"

#include <malloc.h>
#include <openssl/crypto.h>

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

std::stop_source& TheEnd() {
  static std::stop_source& end = *new std::stop_source;  // like the workers, never destroyed
  return end;
}

// Starts a thread only when none is idle.
class Workers {
 public:
  explicit Workers(std::size_t most) : most_(most) {
    ShareHeaps();
    OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);  // else it may end before the threads that use it
    std::atexit(EndBackground);
  }

  void End() {  // call after TheEnd().request_stop()
    std::vector<std::thread> threads;
    {
      std::lock_guard lock(mutex_);
      waiting_.clear();
      threads.swap(threads_);
    }
    wake_.notify_all();
    for (std::thread& thread : threads) thread.join();
  }

  void Add(std::function<void()> work) {
    std::lock_guard lock(mutex_);
    if (TheEnd().stop_requested()) return;
    waiting_.push_back(std::move(work));
    if (waiting_.size() > idle_ && threads_.size() < most_)
      threads_.emplace_back([this] { Work(); });
    else
      wake_.notify_one();
  }

 private:
  void Work() {
    std::unique_lock lock(mutex_);
    for (;;) {
      ++idle_;
      wake_.wait(lock, [this] { return !waiting_.empty() || TheEnd().stop_requested(); });
      --idle_;
      if (waiting_.empty()) return;
      std::function<void()> work = std::move(waiting_.front());
      waiting_.pop_front();
      lock.unlock();
      work();
      work = nullptr;  // frees what the work holds before the lock comes back
      lock.lock();
    }
  }

  const std::size_t most_;
  std::mutex mutex_;
  std::condition_variable wake_;
  std::deque<std::function<void()>> waiting_;
  std::size_t idle_ = 0;
  std::vector<std::thread> threads_;
};

// Neither pool is ever destroyed: others may end them at exit, in any order.
Workers& TheWorkers() {
  static Workers& workers = *new Workers(32);
  return workers;
}
Workers& TheWaiters() {
  static Workers& waiters = *new Workers(1024);
  return waiters;
}

}  // namespace

void AddBackgroundWork(std::function<void()> work) { TheWorkers().Add(std::move(work)); }
void AddWaitingWork(std::function<void()> work) { TheWaiters().Add(std::move(work)); }

void EndBackground() {
  TheEnd().request_stop();  // first: work in one pool may wait for the other
  TheWaiters().End();
  TheWorkers().End();
}
std::stop_token BackgroundEnds() { return TheEnd().get_token(); }

}  // namespace platform
