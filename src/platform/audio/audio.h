// Sound in the scene: sources play clips, the listener hears those near it.
#pragma once

#include <optional>

#include "platform/audio/audio_clip.h"
#include "platform/scene/scene.h"

namespace platform {

// Opens the sound device. Without one, or with `heard` false, sounds still take their time.
class AudioDevice {
 public:
  explicit AudioDevice(bool heard = true);
  ~AudioDevice();
  AudioDevice(const AudioDevice&) = delete;
  bool IsOpen() const { return device_ != 0; }
  void Update(double seconds);  // each frame

 private:
  unsigned device_ = 0;
};

// The scene's ears: the newest enabled one. Without any, nothing is attenuated.
class AudioListener : public Component {
 public:
  static Ref<AudioListener> Current();
  static float volume;  // of everything
  void OnEnable() override;
  void OnDisable() override;
};

class AudioSource : public Component {
 public:
  Shared<AudioClip> clip;
  float volume = 1, pitch = 1;
  bool loop = false, mute = false, playOnStart = false;
  float spatial = 0;  // 0: everywhere the same; 1: by place and distance
  float minDistance = 1, maxDistance = 50;  // full volume within the first, silence beyond the second

  void Play();  // from the beginning
  void PlayPaused();  // from the beginning, once it is unpaused
  void PlayOneShot(Shared<AudioClip> sound, float scale = 1);  // beside what is playing; cannot be stopped
  static void PlayClipAtPoint(Shared<AudioClip> sound, Vec3 position);  // once, without a source of one's own
  void Stop();
  void Pause();
  void UnPause();
  bool IsPlaying() const;  // false while paused
  double Seconds() const;
  void SetSeconds(double seconds);

  // Replaces `loop` until the sound stops, for callers that decide at each round whether it goes on.
  void GoRound(bool on) { goesRound_ = on; }
  int Rounds() const;  // how often it has gone back to the beginning

  void OnStart() override;
  void OnLateFrame() override;  // changed settings are heard from the next frame on
  void OnDisable() override;

 private:
  struct VoiceSettings Settings() const;
  void Start(bool paused);
  int voice_ = 0;
  bool paused_ = false;
  std::optional<bool> goesRound_;
};

}  // namespace platform
