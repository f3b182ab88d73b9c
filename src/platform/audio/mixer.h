// Mixes the playing voices into one stereo stream at 48,000 Hz. The sound device pulls it from its own
// thread; without a device, a test or the frame loop pulls instead. Everything else is called on the main
// thread.
#pragma once

#include <memory>
#include <span>

#include "platform/audio/audio_clip.h"

namespace platform {

struct VoiceSettings {
  float left = 1, right = 1;  // volume of each side; changes glide, without clicks
  float pitch = 1;  // speed: 2 is an octave up
  bool loop = false, paused = false;
};

class Mixer {
 public:
  static constexpr int kRate = 48000;

  static int Play(std::shared_ptr<const AudioData> sound, const VoiceSettings& settings,
                  double fromSeconds = 0);
  static void Set(int voice, const VoiceSettings& settings);  // unknown and ended voices are ignored
  static void Stop(int voice);
  static bool IsPlaying(int voice);  // also while paused
  static double Seconds(int voice);  // played so far, counted in the sound
  static int VoiceCount();

  static void Mix(std::span<float> stereo);
};

}  // namespace platform
