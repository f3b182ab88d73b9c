// Runs transfers in the background, at most `most` at once. The others wait in order and hold no thread. For
// any thread; the limit must outlive its transfers.
#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <stop_token>

namespace platform {

class ConnectionLimit {
 public:
  explicit ConnectionLimit(int most) : most_(most) {}

  // A transfer that is `aborted` will not connect, and so need not wait its turn.
  void Add(std::function<void()> transfer, std::stop_token aborted);
  void Admit();  // starts those that may run: call it after aborting one

 private:
  struct Waiting {
    std::function<void()> transfer;
    std::stop_token aborted;
  };
  void Run(std::function<void()> transfer);

  const int most_;
  std::mutex mutex_;
  int running_ = 0;
  std::deque<Waiting> waiting_;
};

}  // namespace platform
