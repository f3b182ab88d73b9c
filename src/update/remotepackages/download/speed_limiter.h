// A budget of bytes for each second, shared by downloads and by other limiters: they form a tree, and a child
// grants only what its parent grants it. Its owner ticks the root; members call GetQuota on any thread. A
// child's lock is held while it calls its parent, never the other way round.
#pragma once

#include <atomic>
#include <limits>
#include <memory>
#include <mutex>
#include <vector>

class SpeedLimiter;

// A member of a limiter.
class ISpeedRestricted {
 public:
  static constexpr int kUnlimited = std::numeric_limits<int>::max();

  virtual ~ISpeedRestricted() = default;
  virtual int Speed() const = 0;  // bytes a second
  virtual int BufferLength() const = 0;  // the most bytes to grant at once; called under the limiter's lock
  virtual std::shared_ptr<SpeedLimiter> SpeedLimit() const = 0;
  virtual void SetSpeedLimit(std::shared_ptr<SpeedLimiter> limiter) = 0;
};

class SpeedLimiter final : public ISpeedRestricted {
 public:
  ~SpeedLimiter() override { SetSpeedLimit(nullptr); }

  int Speed() const override { return totalSpeed; }
  void SetSpeed(int speed);  // below 1: unlimited
  int BufferLength() const override { return totalSpeed - nowUsedQuota; }
  std::shared_ptr<SpeedLimiter> SpeedLimit() const override;  // the parent
  void SetSpeedLimit(std::shared_ptr<SpeedLimiter> parent) override;

  int StandardQuotaPerSecond() const;  // each member's share, and the most in one grant

  // Returns how many bytes may be loaded: 0 when this second's budget is spent. A member's first request,
  // also after a pause, may get 0 too. Throws for a non-member.
  int GetQuota(const ISpeedRestricted* speedRestricted, int everyMax);
  void Tick(float delay);  // and its children

  // Members and children must be removed before they are destroyed.
  void AddSpeedRestricted(const ISpeedRestricted* speedRestricted);
  void RemveSpeedRestricted(const ISpeedRestricted* speedRestricted);
  bool AddChild(SpeedLimiter& limiter);  // false when it already is a child
  bool RemoveChild(SpeedLimiter& limiter);  // false when it was no child

 private:
  using Members = std::vector<const ISpeedRestricted*>;
  int Share() const;

  float useTick = 0;
  std::atomic<int> totalSpeed = kUnlimited, nowUsedQuota = 0;

  mutable std::mutex locker;
  Members speedRestrictedList;
  Members canTrafficList;  // members that have called GetQuota since the list was cleared
  bool isFirstUseAfterEmpty = false;  // the last Tick has cleared that list
  std::shared_ptr<SpeedLimiter> speedLimit;

  std::mutex childrenLocker_;  // not `locker`, which a child may wait for while it holds its own
  std::vector<SpeedLimiter*> children;
};
