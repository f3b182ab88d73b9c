// Runs work that would hold up the frame on other threads: files, archives, transfers, lookups. The work must
// touch no Object, since references are for the main thread; its result waits in a Request.
//   auto opening = RunInBackground([path] { return Archive::Open(path); });
//   co_await opening;
//   opening->Result()->Load("Castle");
#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <stop_token>
#include <type_traits>

#include "base/object.h"

namespace platform {

template <class T>
class Request : public SharedObject {
 public:
  explicit Request(std::shared_future<T> result) : result_(std::move(result)) {}

  bool IsDone() const { return result_.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
  decltype(auto) Result() const { return result_.get(); }  // waits for it; throws what the work threw

 private:
  std::shared_future<T> result_;
};

// For work that keeps the processor or the disk busy. At most 32 pieces run at once; the rest wait in order.
void AddBackgroundWork(std::function<void()> work);
// For work that mostly waits, above all for the network. It takes none of those 32 places, so silent servers
// never keep assets from loading; its callers limit how much there is.
void AddWaitingWork(std::function<void()> work);

// Called at the program's end: drops work that hasn't begun, stops the rest through BackgroundEnds(), and
// waits for it.
void EndBackground();
std::stop_token BackgroundEnds();

template <class F>
auto RunInBackground(F work, void (*add)(std::function<void()>) = AddBackgroundWork) {
  using T = std::invoke_result_t<F&>;
  auto task = std::make_shared<std::packaged_task<T()>>(std::move(work));
  auto request = Make<Request<T>>(task->get_future().share());
  add([task = std::move(task)] { (*task)(); });
  return request;
}

}  // namespace platform
