#include "presentation/rig/stages/heading.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/log.h"
#include "platform/input/input.h"
#include "platform/scene/time.h"
#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;
using Utility::AmbrelVectorExtensions::AlmostZero;

// ---- the axis ----

AxisState::AxisState(float maxSpeed, float accelTime, float decelTime, float value, std::string name,
                     bool invert)
    : Value(value),
      m_MaxSpeed(maxSpeed),
      m_AccelTime(accelTime),
      m_DecelTime(decelTime),
      m_InputAxisName(std::move(name)),
      m_InvertAxis(invert) {}

void AxisState::SetThresholds(float min, float max, bool wrap) {
  mMinValue = min;
  mMaxValue = max;
  mWrapAround = wrap;
}

void AxisState::Validate() {
  for (float* setting : {&m_MaxSpeed, &m_AccelTime, &m_DecelTime}) *setting = std::max(0.f, *setting);
}

bool AxisState::Update(float deltaTime) {
  ReadInput();
  const float input = m_InvertAxis ? -m_InputAxisValue : m_InputAxisValue;
  if (m_MaxSpeed > Epsilon) Accelerate(m_MaxSpeed * input, deltaTime);
  const float most = GetMaxSpeed();
  mCurrentSpeed = std::min(std::max(mCurrentSpeed, -most), most);
  if (!IsFinite(mCurrentSpeed)) mCurrentSpeed = 0;  // NaN would stay for ever
  Value += mCurrentSpeed * deltaTime;
  KeepInRange();
  return std::abs(input) > Epsilon;
}

void AxisState::ReadInput() {
  if (m_InputAxisName.empty()) return;
  try {
    m_InputAxisValue = Input::Axis(m_InputAxisName);
  } catch (const std::invalid_argument& error) {
    LogError(error.what());
  }
}

void AxisState::Accelerate(float wanted, float deltaTime) {
  float& speed = mCurrentSpeed;
  const auto sign = [](float x) { return x >= 0 ? 1.f : -1.f; };
  const auto tooFast = [&] { return sign(speed) == sign(wanted) && std::abs(speed) > std::abs(wanted); };
  const auto change = [&](float seconds) {
    return std::abs(wanted - speed) / std::max(Epsilon, seconds) * deltaTime;
  };
  if (std::abs(wanted) < Epsilon || tooFast()) {
    speed -= sign(speed) * std::min(change(m_DecelTime), std::abs(speed));
  } else {
    speed += sign(wanted) * change(m_AccelTime);
    if (tooFast()) speed = wanted;
  }
}

void AxisState::KeepInRange() {
  if (!IsFinite(Value)) Value = mMinValue;
  const float excess = Utility::Excess(Value, mMinValue, mMaxValue), range = mMaxValue - mMinValue;
  if (excess == 0) return;
  if (mWrapAround) {
    Value = (excess > 0 ? mMinValue : mMaxValue) + (range > 0 ? std::fmod(excess, range) : 0);
  } else {
    Value = excess > 0 ? mMaxValue : mMinValue;
    mCurrentSpeed = 0;
  }
}

float AxisState::GetMaxSpeed() const {
  const float brakingWay = (mMaxValue - mMinValue) / 10;
  if (mWrapAround || brakingWay <= 0 || mCurrentSpeed == 0) return m_MaxSpeed;
  const float room = mCurrentSpeed > 0 ? mMaxValue - Value : Value - mMinValue;
  return m_MaxSpeed * std::clamp(room / brakingWay, 0.f, 1.f);
}

DESCRIBE(AxisState) {
  FIELDS(Value, m_MaxSpeed, m_AccelTime, m_DecelTime, m_InputAxisName, m_InputAxisValue, m_InvertAxis);
  HIDDEN(mCurrentSpeed, mMinValue, mMaxValue, mWrapAround);
}

// ---- the tracker ----

HeadingTracker::HeadingTracker(int filterSize)
    : mHistory(std::size_t(std::max(filterSize, 0))),
      mDecayExponent(filterSize > 0 ? -std::numbers::ln2_v<float> / (float(filterSize) / 5) : 0) {}

float HeadingTracker::Decay(double time) const { return std::exp(float(time) * mDecayExponent); }

void HeadingTracker::ClearHistory() {
  mTop = mBottom = mCount = 0;
  mWeightSum = 0;
  mHeadingSum = {};
}

void HeadingTracker::Add(Vec3 velocity) {
  if (mHistory.empty()) {
    mLastGoodHeading = velocity;
    return;
  }
  const float weight = Length(velocity);
  if (!(weight > Utility::AmbrelVectorExtensions::Epsilon) || !IsFinite(weight)) return;
  if (mCount == mHistory.size()) PopBottom();

  const double now = Time::Now();
  mHistory[mTop] = {velocity, weight, now};
  mTop = (mTop + 1) % mHistory.size();
  ++mCount;
  mWeightSum = mWeightSum * Decay(now - mWeightTime) + weight;
  mWeightTime = now;
  mHeadingSum = mHeadingSum + velocity;
}

void HeadingTracker::PopBottom() {
  if (mCount == 0) return;
  const Item& oldest = mHistory[mBottom];
  mBottom = (mBottom + 1) % mHistory.size();
  --mCount;
  const float left = Decay(Time::Now() - oldest.time);
  mWeightSum -= oldest.weight * left;
  mHeadingSum = mHeadingSum - oldest.velocity * left;
  if (mWeightSum <= 0 || mCount == 0) ClearHistory();
}

void HeadingTracker::DecayHistory() {
  const float left = Decay(Time::Now() - mWeightTime);
  mWeightTime = Time::Now();
  mWeightSum *= left;
  mHeadingSum = mHeadingSum * left;
  if (mWeightSum <= 0) ClearHistory();
}

Vec3 HeadingTracker::GetReliableHeading() {
  if (mWeightSum > 0 && (mCount == mHistory.size() || AlmostZero(mLastGoodHeading))) {
    const Vec3 mean{mHeadingSum.x / mWeightSum, mHeadingSum.y / mWeightSum, mHeadingSum.z / mWeightSum};
    if (!AlmostZero(mean)) mLastGoodHeading = Normalized(mean);
  }
  return mLastGoodHeading;
}

}  // namespace TolvekAmbrel::Graphic
