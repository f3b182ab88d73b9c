/*
 * Checks when AsyncCombiner runs its completion calls. Each handle stands for one job, and the
 * calls run once the last open job finishes. Calls may add calls, finish jobs, throw or destroy
 * the combiner while they run.
 */
#include "core/callback.h"

#include <gtest/gtest.h>

namespace TolvekCore {
namespace {

TEST(AsyncCombiner, CallsOnceAllHaveReported) {
  AsyncCombiner all;
  std::string called;
  all.AddCompletionCall([&] { called += 'a'; });
  const auto one = all.CreateAsyncHandle(), two = all.CreateAsyncHandle();
  one.Finish();
  EXPECT_EQ(called, "");
  two.Finish();
  one.Finish();
  EXPECT_EQ(called, "a");

  // No job is open at this point, so the call waits for the next one to finish. The call it adds
  // in turn still runs in the same round.
  all.AddCompletionCall([&] {
    called += 'b';
    all.AddCompletionCall([&] { called += 'c'; });
    one.Finish();
  });
  EXPECT_EQ(called, "a") << "waits for a job";
  all.CreateAsyncHandle().Finish();
  EXPECT_EQ(called, "abc") << "a call that finishes a job does not start them again";
}

TEST(AsyncCombiner, OutlivesWhatThrowsAndItsOwner) {
  auto owner = std::make_unique<AsyncCombiner>();
  const auto job = owner->CreateAsyncHandle();
  int calls = 0;
  owner->AddCompletionCall([&] {
    // Destroys the combiner from inside its own call. The job's handle must keep the state alive,
    // as the call that threw runs again on the second Finish; the third finds nothing left.
    owner.reset();
    if (++calls == 1) throw std::runtime_error("first");
  });
  EXPECT_THROW(job.Finish(), std::runtime_error);
  job.Finish();
  job.Finish();
  EXPECT_EQ(calls, 2);
}

TEST(AsyncCombiner, PassesOverAWaiterThatIsGone) {
  struct Waiter : platform::SharedObject {
    void Done() { done = true; }
    bool done = false;
  };
  const auto gone = platform::Make<Waiter>(), waiting = platform::Make<Waiter>();
  const AsyncCombiner all;
  all.AddCompletionCall({gone.Get(), &Waiter::Done});
  all.AddCompletionCall({waiting.Get(), &Waiter::Done});
  // The object is destroyed while a pointer still holds it, so its call is skipped and the next
  // waiter's still runs.
  gone->Destroy();
  all.CreateAsyncHandle().Finish();
  EXPECT_TRUE(waiting->done);
}

}  // namespace
}  // namespace TolvekCore
