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

TEST(Variable, TakesItsOwnTypeOnly) {
  Variable<int> number(5);
  Variable<>& any = number;
  any.SetValue(7);
  EXPECT_EQ(any.GetValue().Get<int>(), 7);
  EXPECT_THROW(any.SetValue("seven"), std::exception);
  EXPECT_EQ(number.ToString(), "7");
  any.SetValue(nullptr);
  EXPECT_EQ(number.Value, 0);

  VarString text("hello");
  EXPECT_EQ(text.ToString(), "hello");
  text.Reset();
  EXPECT_EQ(text.ToString(), "<Null>");
  text.SetValue("");
  EXPECT_EQ(text.ToString(), "");
}

}  // namespace
}  // namespace TolvekCore
