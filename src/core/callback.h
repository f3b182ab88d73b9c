// The callbacks by which the system reports completion: CallBack<> takes nothing, CallBack<int, Text> two
// things. All are delegates; test for an empty one before calling it.
#pragma once

#include <vector>

#include "base/any.h"

namespace TolvekCore {

template <class... A>
using CallBack = platform::Delegate<void(A...)>;
template <class... A>
using CallbackBool = platform::Delegate<bool(A...)>;
template <class... A>
using CallbackObj = platform::Delegate<platform::Any(A...)>;

// Calls back once all of a number of jobs have reported. Copies are the same combiner; main thread only.
//   AsyncCombiner all;
//   for (const auto& path : paths) Load(path, [job = all.CreateAsyncHandle()](auto&&) { job.Finish(); });
//   all.AddCompletionCall(ShowScreen);
class AsyncCombiner {
 public:
  class AsyncHandle;
  AsyncCombiner() = default;

  AsyncHandle CreateAsyncHandle() const;

  // Called when a job finishes and none is left open: added after the last job, it waits for another.
  void AddCompletionCall(CallBack<> call) const;

  // Calls back unless a job is open; Finish does so, too. If a call throws, the next completion repeats all.
  void RefreshAsyncHandles() const;

 private:
  struct State : platform::Counted {
    std::vector<CallBack<>> _completionCallBacks;
    std::vector<bool> _asyncHandles;  // whether each job has finished
    bool calling = false;
  };
  platform::Kept<State> state_ = new State;
};

class AsyncCombiner::AsyncHandle {
 public:
  void Finish() const;  // harmless when repeated
  AsyncCombiner Combiner() const { return _combiner; }

 private:
  friend class AsyncCombiner;
  AsyncHandle(const AsyncCombiner& combiner, std::size_t handle) : _combiner(combiner), _handle(handle) {}
  AsyncCombiner _combiner;
  std::size_t _handle;
};

}  // namespace TolvekCore

template <class... A>
using Callback = platform::Delegate<void(A...)>;
