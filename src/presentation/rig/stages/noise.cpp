#include "presentation/rig/stages/noise.h"

#include "base/methods.h"
#include "base/perlin.h"
#include "base/random.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;

void NoiseSettings::CopyFrom(const NoiseSettings& other) {
  m_Position = other.m_Position;
  m_Orientation = other.m_Orientation;
}

void BasicNoisePerlin::Initialize() {
  mInitialized = true;
  mNoiseTime = 0;
  for (float* offset : {&mNoiseOffsets.x, &mNoiseOffsets.y, &mNoiseOffsets.z})
    *offset = platform::Random::Between(-10000, 10000);
}

void BasicNoisePerlin::MutateCameraState(float deltaTime) {
  if (!IsValid() || deltaTime < 0) return;
  if (!mInitialized) Initialize();
  if (platform::IsFinite(m_FrequencyGain)) mNoiseTime += m_FrequencyGain * deltaTime;

  const auto shake = [&](const NoiseSettings::Channels& channels) {
    return GetCombinedFilterResults(channels, mNoiseTime, mNoiseOffsets) * m_AmplitudeGain;
  };
  VisualCameraExtension& rig = *extension();
  rig.PositionCorrection =
      rig.PositionCorrection + rig.CorrectedOrientation() * shake(m_NoiseProfile->m_Position);
  rig.OrientationCorrection = rig.OrientationCorrection * FromEuler(shake(m_NoiseProfile->m_Orientation));
}

Vec3 BasicNoisePerlin::GetCombinedFilterResults(
    std::span<const NoiseSettings::TransformNoiseParams> noiseParams, double time, Vec3 noiseOffsets) {
  const auto wave = [time](NoiseSettings::NoiseParams axis, float offset) {
    return axis.Amplitude == 0 ? 0 : axis.Amplitude * (PerlinNoise(axis.Frequency * time + offset, 0) - .5f);
  };
  Vec3 sum;
  for (const auto& [x, y, z] : noiseParams)
    sum = sum + Vec3{wave(x, noiseOffsets.x), wave(y, noiseOffsets.y), wave(z, noiseOffsets.z)};
  return sum;
}

DESCRIBE(NoiseSettings::NoiseParams) { FIELDS(Amplitude, Frequency); }
DESCRIBE(NoiseSettings::TransformNoiseParams) { FIELDS(X, Y, Z); }
DESCRIBE(NoiseSettings, DataAsset) {
  FIELDS(m_Position, m_Orientation);
  PROPERTY(PositionNoise, PositionNoise);
  PROPERTY(OrientationNoise, OrientationNoise);
  METHODS(CopyFrom);
}
DESCRIBE(BasicNoisePerlin, VisualCameraComponentBase) {
  FIELDS(m_NoiseProfile, m_AmplitudeGain, m_FrequencyGain);
}

}  // namespace TolvekAmbrel::Graphic
