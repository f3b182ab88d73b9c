#include "update/remotepackages/download/speed_limiter.h"

#include <gtest/gtest.h>

#include "base/error_of.h"

namespace {

constexpr int kAll = ISpeedRestricted::kUnlimited;

struct Member : ISpeedRestricted {
  explicit Member(SpeedLimiter& of) : limiter(of) { limiter.AddSpeedRestricted(this); }
  ~Member() override { limiter.RemveSpeedRestricted(this); }
  int Ask(int most = kAll) { return limiter.GetQuota(this, most); }

  int Speed() const override { return kAll; }
  int BufferLength() const override { return 1000; }
  std::shared_ptr<SpeedLimiter> SpeedLimit() const override { return nullptr; }
  void SetSpeedLimit(std::shared_ptr<SpeedLimiter>) override {}
  SpeedLimiter& limiter;
};

TEST(SpeedLimiter, SharesEachSecondsBudget) {
  SpeedLimiter limiter;
  limiter.SetSpeed(100);
  Member a(limiter), b(limiter);
  EXPECT_EQ((std::vector{a.Ask(), a.Ask(), a.Ask(30), a.Ask(-5), a.Ask(), a.Ask()}),
            (std::vector{0, 50, 30, 0, 20, 0}));
  limiter.Tick(.6f);
  EXPECT_EQ(a.Ask(), 0);
  limiter.Tick(.6f);
  EXPECT_EQ((std::vector{a.Ask(), b.Ask(), b.Ask()}), (std::vector{50, 0, 50})) << "b had not asked";
  Member(limiter).Ask();  // ends at once: nobody waits for it, or shares with it
  limiter.Tick(1);
  EXPECT_EQ(Member(limiter).Ask(), 33) << "all had asked: a newcomer is served at once";

  limiter.SetSpeed(1);
  limiter.Tick(1);
  EXPECT_EQ((std::vector{a.Ask(), a.Ask(), a.Ask()}), (std::vector{0, 1, 0})) << "a share of 0 still moves";
  limiter.SetSpeed(0);
  EXPECT_EQ(a.Ask(), 1000);
}

TEST(SpeedLimiter, ChildrenDrawTogetherWhatTheirParentHas) {
  const auto root = std::make_shared<SpeedLimiter>();
  root->SetSpeed(100);
  SpeedLimiter slow, fast;
  slow.SetSpeed(10);
  for (SpeedLimiter* child : {&slow, &fast}) child->SetSpeedLimit(root);
  EXPECT_FALSE(root->AddChild(slow));
  Member a(slow), b(fast);
  for (int second = 0; second < 3; ++second, root->Tick(1)) {
    int toA = 0, toB = 0;
    for (int i = 0; i < 9; ++i) toA += a.Ask(), toB += b.Ask();
    EXPECT_EQ(std::pair(toA, toB), std::pair(10, 90));
  }
  fast.SetSpeedLimit(nullptr);
  EXPECT_EQ(b.Ask(), 1000);
  SpeedLimiter().SetSpeedLimit(root);  // leaves `root` when it is destroyed
  EXPECT_EQ(root->StandardQuotaPerSecond(), 100);
  EXPECT_EQ(ErrorOf([&] { root->GetQuota(&fast, 1); }), "限速器未管理的对象在获取限速");
}

}  // namespace
