// Background work for files whose order counts: one piece at a time, in the order of asking, on whichever
// worker is free. For any thread. Its owners are static, or call Finish before they go. With a result:
//   RunInBackground(read, [](std::function<void()> work) { order.Add(std::move(work)); });
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

namespace platform {

class OrderedWork {
 public:
  void Add(std::function<void()> work);  // which doesn't throw
  // Waits for all that was asked for. The program's end drops what hasn't begun: call this before, where that
  // must not be.
  void Finish();

 private:
  void Work();

  std::mutex mutex_;
  std::condition_variable_any rests_;
  std::deque<std::function<void()>> waiting_;
  bool isAtWork_ = false;
};

}  // namespace platform
