/*
 * Times one call of Mix over 32 voices of a one-second stereo sound, which loop so that none ends
 * during the rounds.
 */
#include "benches/bench.h"
#include "platform/audio/mixer.h"

using namespace platform;

FIGURE("audio.mix_32_voices_23ms", "us") {
  auto sound = std::make_shared<AudioData>();
  sound->rate = 44100;
  sound->channels = 2;
  sound->frames = 44100;
  sound->samples.resize(88200, 1000);
  for (int i = 0; i < 32; ++i) Mixer::Play(sound, {.left = 0.1f, .right = 0.1f, .loop = true});
  std::vector<float> stereo(1104 * 2);
  return Nanoseconds([&] { Mixer::Mix(stereo); }) / 1000;
}
