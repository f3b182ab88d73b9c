#include "core/callback.h"

#include <gtest/gtest.h>

#include "core/variable.h"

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
  gone->Destroy();
  all.CreateAsyncHandle().Finish();
  EXPECT_TRUE(waiting->done);
}

TEST(Variable, TakesItsOwnTypeOnly) {
  Variable<int> number(5);
  Variable<>& any = number;
  any.SetValue(7);
  EXPECT_EQ(any.GetValue().Get<int>(), 7);
  EXPECT_THROW(any.SetValue("seven"), std::exception);
  EXPECT_EQ(number.ToString(), "7");
  any.SetValue(nullptr);
  EXPECT_EQ(number.Value, 0);
  EXPECT_THROW(any.SetValue(std::int64_t(5000000000)), std::bad_cast);

  const auto object = platform::Make<platform::SharedObject>();
  Variable<platform::Ref<platform::SharedObject>> reference;
  reference.SetValue(object);
  EXPECT_EQ(reference.Value.Get(), object.Get());
  EXPECT_THROW(reference.SetValue(1), std::bad_cast);
  reference.Reset();
  EXPECT_EQ(reference.ToString(), "<Null>");

  Variable<std::vector<int>> list;
  list.SetValue(std::vector{1, 2});
  EXPECT_EQ(list.Value, (std::vector{1, 2}));

  VarString text("hello");
  EXPECT_EQ(text.ToString(), "hello");
  text.Reset();
  EXPECT_EQ(text.ToString(), "<Null>");
  text.SetValue("");
  EXPECT_EQ(text.ToString(), "");
}

}  // namespace
}  // namespace TolvekCore
