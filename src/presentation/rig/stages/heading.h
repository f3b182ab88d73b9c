// The two sources of an orbiting camera's heading: the player's input, and the way its target has been going.
#pragma once

#include <string>
#include <vector>

#include "base/type.h"
#include "base/vector.h"

namespace TolvekAmbrel::Graphic {

// A value that an input axis moves, with inertia.
struct AxisState {
  static constexpr float Epsilon = .0001f;

  AxisState() = default;
  AxisState(float maxSpeed, float accelTime, float decelTime, float value, std::string name, bool invert);

  float Value = 0;
  float m_MaxSpeed = 0;  // units a second
  float m_AccelTime = 0, m_DecelTime = 0;  // seconds
  std::string m_InputAxisName;  // empty: callers set m_InputAxisValue
  float m_InputAxisValue = 0;
  bool m_InvertAxis = false;

  bool Update(float deltaTime);  // returns whether there is input
  void SetThresholds(float min, float max, bool wrap);
  float GetMaxSpeed() const;  // less near an end that it can't pass
  void Validate();

 private:
  friend void Describe(platform::Describer<AxisState>);
  void ReadInput();
  void Accelerate(float wanted, float deltaTime);
  void KeepInRange();

  float mCurrentSpeed = 0, mMinValue = 0, mMaxValue = 0;
  bool mWrapAround = false;
};

// The mean of the latest directions, in which fast and recent ones count most.
class HeadingTracker {
 public:
  explicit HeadingTracker(int filterSize);  // half-life: filterSize / 5 seconds; 0 keeps only the last

  int FilterSize() const { return int(mHistory.size()); }
  void ClearHistory();
  void Add(platform::Vec3 velocity);
  void PopBottom();
  void DecayHistory();
  platform::Vec3 GetReliableHeading();  // after the first, changes only while the history is full
  float Decay(double time) const;  // the share that is left after `time` seconds

 private:
  struct Item {
    platform::Vec3 velocity;
    float weight = 0;
    double time = 0;
  };
  std::vector<Item> mHistory;  // a ring
  std::size_t mTop = 0, mBottom = 0, mCount = 0;
  platform::Vec3 mHeadingSum;
  float mWeightSum = 0;
  double mWeightTime = 0;
  platform::Vec3 mLastGoodHeading;
  float mDecayExponent;
};

}  // namespace TolvekAmbrel::Graphic
