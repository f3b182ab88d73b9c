/*
 * Extrapolates a target's motion from its smoothed velocity and acceleration. Once there is an
 * earlier position to compare with, an added one feeds the differences into two Gaussian windows.
 * A prediction reads both means and steps forward from the latest position.
 */
#include "presentation/rig/position_predictor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/rotation.h"
#include "platform/scene/time.h"

namespace TolvekAmbrel::Graphic::Utility {

using namespace platform;

std::vector<float> GaussianKernel(float sigma, int maxKernelRadius) {
  const double width = std::abs(sigma);
  const int radius = int(std::min<double>(maxKernelRadius, width * 2.5));
  if (radius <= 0) return {1};
  std::vector<float> weights;
  for (int i = -radius; i <= radius; ++i)
    weights.push_back(
        float(std::exp(-i * i / (2 * width * width)) / std::sqrt(2 * std::numbers::pi * width)));
  return weights;
}

void PositionPredictor::SetSmoothing(float value) {
  if (value == mSmoothing) return;
  mSmoothing = value;
  m_Velocity = m_Accel = {value, int(std::max<float>(kLeastRadius, value * 1.5f))};
}

void PositionPredictor::Reset() {
  m_Velocity.Reset();
  m_Accel.Reset();
}

void PositionPredictor::AddPosition(Vec3 pos) {
  if (IsEmpty()) {
    m_Velocity.AddValue({});
  } else if (Time::Delta() > 0) {  // while time stands still there is no speed to measure
    const Vec3 velocity = (pos - m_Position) * (1 / Time::Delta());
    // The change is taken against the mean before this velocity joins it, so the two calls can't
    // be swapped.
    m_Accel.AddValue(velocity - m_Velocity.Value());
    m_Velocity.AddValue(velocity);
  }
  m_Position = pos;
}

Vec3 PositionPredictor::PredictPosition(float lookaheadTime) const {
  constexpr float kMostSteps = 6;
  const float steps = std::min(std::nearbyint(lookaheadTime / Time::Delta()), kMostSteps);
  // Written as a negation so that NaN, from 0 / 0 while time stands still, also returns the last
  // position.
  if (!(steps >= 1)) return m_Position;

  // Looking .5 s ahead at 60 frames a second would take 30 steps; it gets 6 of about .083 s.
  const float step = lookaheadTime / steps;
  Vec3 position = m_Position, velocity = m_Velocity.Value(), acceleration = m_Accel.Value();
  for (int i = 0; i < int(steps); ++i) {
    position = position + velocity * step;
    const Vec3 next = velocity + acceleration * step;
    acceleration = FromToRotation(velocity, next) * acceleration;  // turned along: a curve stays a curve
    velocity = next;
  }
  return position;
}

}  // namespace TolvekAmbrel::Graphic::Utility
