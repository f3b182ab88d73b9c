// Guesses where a target will be from where it has been. Give it one position in every step; it allocates
// only when first filled, and when its smoothing changes.
#pragma once

#include <vector>

#include "base/vector.h"

namespace TolvekAmbrel::Graphic::Utility {

std::vector<float> GaussianKernel(float sigma, int maxKernelRadius);

// The mean of the latest values, weighted most in the middle of their history.
template <class T>
class GaussianWindow1d {
 public:
  GaussianWindow1d(float sigma, int maxKernelRadius)
      : mKernel(GaussianKernel(sigma, maxKernelRadius)), sigma_(sigma) {
    for (const float weight : mKernel) mKernelSum += weight;
  }

  float Sigma() const { return sigma_; }
  int KernelSize() const { return int(mKernel.size()); }
  bool IsEmpty() const { return mData.empty(); }
  void Reset() { mData.clear(); }

  void AddValue(T v) {
    if (IsEmpty()) mData.assign(mKernel.size(), v);  // as if `v` had always been the value
    mData[mCurrentPos] = v;
    if (++mCurrentPos == mData.size()) mCurrentPos = 0;
  }
  T Value() const { return Compute(mCurrentPos); }  // zero while it is empty
  T Filter(T v) {
    if (KernelSize() < 3) return v;
    AddValue(v);
    return Value();
  }

 private:
  T Compute(std::size_t windowPos) const {
    T sum{};
    for (std::size_t i = 0; i < mData.size(); ++i) {
      sum = sum + mData[windowPos] * mKernel[i];
      if (++windowPos == mData.size()) windowPos = 0;
    }
    return sum * (1 / mKernelSum);
  }

  std::vector<T> mData;
  std::vector<float> mKernel;
  float mKernelSum = 0;
  std::size_t mCurrentPos = 0;  // the oldest value, which is the next to go
  float sigma_;
};
using GaussianWindow1D_Vector3 = GaussianWindow1d<platform::Vec3>;

class PositionPredictor {
 public:
  static constexpr float kSmoothingDefault = 10;

  float Smoothing() const { return mSmoothing; }
  void SetSmoothing(float value);  // a change loses the history
  bool IsEmpty() const { return m_Velocity.IsEmpty(); }
  void Reset();

  void AddPosition(platform::Vec3 pos);
  platform::Vec3 PredictPosition(float lookaheadTime) const;

 private:
  static constexpr int kLeastRadius = 10;
  platform::Vec3 m_Position;
  float mSmoothing = kSmoothingDefault;
  GaussianWindow1D_Vector3 m_Velocity{kSmoothingDefault, kLeastRadius},
      m_Accel{kSmoothingDefault, kLeastRadius};
};

}  // namespace TolvekAmbrel::Graphic::Utility
