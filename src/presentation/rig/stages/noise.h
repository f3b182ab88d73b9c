// The noise that makes a camera seem held in a hand: sums of Perlin noise on its place and turn, in its own
// axes. A profile is an asset that many cameras share; each shakes differently by it.
#pragma once

#include <span>
#include <vector>

#include "platform/assets/data_assets.h"
#include "presentation/rig/rig.h"

namespace TolvekAmbrel::Graphic {

class NoiseSettings : public platform::DataAsset {
 public:
  struct NoiseParams {
    float Amplitude = 0, Frequency = 0;
  };
  struct TransformNoiseParams {
    NoiseParams X, Y, Z;
  };
  using Channels = std::vector<TransformNoiseParams>;

  Channels m_Position, m_Orientation;  // the latter in degrees

  const Channels& PositionNoise() const { return m_Position; }
  const Channels& OrientationNoise() const { return m_Orientation; }
  void CopyFrom(const NoiseSettings& other);
};

class BasicNoisePerlin : public VisualCameraComponentBase, public IVisualCameraNoiseComponent {
 public:
  platform::Shared<NoiseSettings> m_NoiseProfile;
  float m_AmplitudeGain = 1;
  float m_FrequencyGain = 1;  // the camera does not jump when this changes

  bool IsValid() override { return Enabled() && m_NoiseProfile; }
  void MutateCameraState(float deltaTime) override;
  void Initialize();  // starts anew, somewhere else in the noise

  static platform::Vec3 GetCombinedFilterResults(
      std::span<const NoiseSettings::TransformNoiseParams> noiseParams, double time,
      platform::Vec3 noiseOffsets);

 private:
  bool mInitialized = false;
  double mNoiseTime = 0;
  platform::Vec3 mNoiseOffsets;
};

}  // namespace TolvekAmbrel::Graphic
