// Background work on files whose order counts: one piece at a time, in the order of asking, on whichever
// worker is free. For any thread. With a result:
//   RunInBackground(read, [](std::function<void()> work) { order.Add(std::move(work)); });
#pragma once

#include <functional>
#include <memory>

namespace platform {

class OrderedWork {
 public:
  OrderedWork();
  ~OrderedWork() { Finish(); }
  OrderedWork(const OrderedWork&) = delete;
  OrderedWork& operator=(const OrderedWork&) = delete;

  void Add(std::function<void()> work);  // `work` must not throw
  void AddInPlace(std::function<void()> work);  // replaces all work that hasn't begun
  // Returns when nothing is left to do, also when the program ends: the caller does what no worker has begun.
  // The work must not call it.
  void Finish();

 private:
  struct Queue;
  const std::shared_ptr<Queue> queue_;
};

}  // namespace platform
