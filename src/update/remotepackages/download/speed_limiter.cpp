#include "update/remotepackages/download/speed_limiter.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace {

bool Has(const auto& list, const auto* one) { return std::ranges::find(list, one) != list.end(); }

}  // namespace

void SpeedLimiter::SetSpeed(int speed) { totalSpeed = speed < 1 ? kUnlimited : speed; }

std::shared_ptr<SpeedLimiter> SpeedLimiter::SpeedLimit() const {
  std::lock_guard lock(locker);
  return speedLimit;
}

// Joins the new parent before it leaves the old one: a request in between finds it a member of either.
void SpeedLimiter::SetSpeedLimit(std::shared_ptr<SpeedLimiter> parent) {
  const std::shared_ptr<SpeedLimiter> old = SpeedLimit();
  if (parent == old) return;
  if (parent) parent->AddChild(*this);
  {
    std::lock_guard lock(locker);
    speedLimit = std::move(parent);
  }
  if (old) old->RemoveChild(*this);
}

int SpeedLimiter::StandardQuotaPerSecond() const {
  std::lock_guard lock(locker);
  return Share();
}

int SpeedLimiter::Share() const { return totalSpeed / std::max(int(speedRestrictedList.size()), 1); }

int SpeedLimiter::GetQuota(const ISpeedRestricted* speedRestricted, int everyMax) {
  if (!speedRestricted) throw std::invalid_argument("不存在的下载器在获取限速");
  std::lock_guard lock(locker);
  if (!Has(speedRestrictedList, speedRestricted)) throw std::logic_error("限速器未管理的对象在获取限速");
  if (!Has(canTrafficList, speedRestricted)) {
    canTrafficList.push_back(speedRestricted);
    if (!isFirstUseAfterEmpty) return 0;
  }
  const int remainder = BufferLength();
  if (remainder < 1) return 0;
  const int cap = std::clamp(Share(), 1, remainder);
  int grant = std::clamp(std::min(speedRestricted->BufferLength(), everyMax), 0, cap);
  if (speedLimit) grant = speedLimit->GetQuota(this, grant);
  nowUsedQuota += grant;
  return grant;
}

void SpeedLimiter::Tick(float delay) {
  {
    std::lock_guard lock(childrenLocker_);
    for (SpeedLimiter* child : children) child->Tick(delay);
  }
  useTick += delay;
  if (useTick < 1) return;
  useTick = 0;

  std::lock_guard lock(locker);
  isFirstUseAfterEmpty = canTrafficList.size() == speedRestrictedList.size();
  if (isFirstUseAfterEmpty) canTrafficList.clear();
  nowUsedQuota = 0;
}

void SpeedLimiter::AddSpeedRestricted(const ISpeedRestricted* speedRestricted) {
  if (!speedRestricted) throw std::invalid_argument("不存在的下载器添加到限速器中");
  std::lock_guard lock(locker);
  if (!Has(speedRestrictedList, speedRestricted)) speedRestrictedList.push_back(speedRestricted);
}

void SpeedLimiter::RemveSpeedRestricted(const ISpeedRestricted* speedRestricted) {
  if (!speedRestricted) throw std::invalid_argument("不存在的下载器从限速器中移除");
  std::lock_guard lock(locker);
  std::erase(speedRestrictedList, speedRestricted);
  std::erase(canTrafficList, speedRestricted);
}

bool SpeedLimiter::AddChild(SpeedLimiter& limiter) {
  std::lock_guard lock(childrenLocker_);
  if (Has(children, &limiter)) return false;
  AddSpeedRestricted(&limiter);
  children.push_back(&limiter);
  return true;
}

bool SpeedLimiter::RemoveChild(SpeedLimiter& limiter) {
  std::lock_guard lock(childrenLocker_);
  RemveSpeedRestricted(&limiter);
  return std::erase(children, &limiter) > 0;
}
