// Mixes the playing voices into one stereo stream at 48,000 Hz. The sound device pulls it from its own
// thread; without a device, a test or the frame loop pulls instead. Everything else is called on the main
// thread. Nothing clicks: changed volumes, pauses and stops glide, as does a start in the middle of a sound;
// one from its beginning sounds as it was recorded.
#pragma once

#include <memory>
#include <span>

#include "platform/audio/audio_clip.h"

namespace platform {

struct VoiceSettings {  // NaN and infinity count as 0
  float left = 1, right = 1;  // volume of each side
  float pitch = 1;  // speed: 2 is an octave up
  bool loop = false, paused = false;
};

class Mixer {
 public:
  static constexpr int kRate = 48000;

  static int Play(std::shared_ptr<const AudioData> sound, const VoiceSettings& settings,
                  double fromSeconds = 0);
  static void Set(int voice, const VoiceSettings& settings);  // unknown and ended voices are ignored
  static void Stop(int voice);  // from here on it is unknown, though it still glides out
  static bool IsPlaying(int voice);  // also while paused
  static double Seconds(int voice);  // place in the sound
  static int Rounds(int voice);  // how often a loop has gone back to the beginning
  static int VoiceCount();

  static void Mix(std::span<float> stereo);
};

}  // namespace platform
