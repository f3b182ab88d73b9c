#include "core/callback.h"

#include <algorithm>

#include "base/scoped_value.h"

namespace TolvekCore {

AsyncCombiner::AsyncHandle AsyncCombiner::CreateAsyncHandle() const {
  state_->_asyncHandles.push_back(false);
  return {*this, state_->_asyncHandles.size() - 1};
}

void AsyncCombiner::AddCompletionCall(CallBack<> call) const {
  state_->_completionCallBacks.push_back(std::move(call));
}

void AsyncCombiner::RefreshAsyncHandles() const {
  const platform::Kept<State> state = state_;  // a call may end whoever holds this combiner
  const bool open = std::ranges::find(state->_asyncHandles, false) != state->_asyncHandles.end();
  if (open || state->calling) return;  // a call that finishes a job must not start the calls again

  const platform::ScopedValue calling(state->calling, true);
  std::vector<CallBack<>>& calls = state->_completionCallBacks;
  for (std::size_t i = 0; i < calls.size(); ++i)  // a call may add more
    if (const CallBack<> call = calls[i]) call();  // empty when its target is gone
  calls.clear();
}

void AsyncCombiner::AsyncHandle::Finish() const {
  const AsyncCombiner combiner = _combiner;
  combiner.state_->_asyncHandles[_handle] = true;
  combiner.RefreshAsyncHandles();
}

}  // namespace TolvekCore
