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

  void Add(std::function<void()> work);  // which doesn't throw
  void AddInPlace(std::function<void()> work);  // of all that hasn't begun
  // Ends when nothing is left to do, also when the program ends: it does itself what no worker has begun. The
  // work must not call it.
  void Finish();

 private:
  struct Queue;
  const std::shared_ptr<Queue> queue_;
};

}  // namespace platform
