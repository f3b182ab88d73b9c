// Plays a film into a texture, with its sound, by the clock of the real world.
#pragma once

#include "base/delegate.h"
#include "platform/canvas/image.h"
#include "platform/scene/scene.h"
#include "platform/video/film.h"

namespace platform {

class VideoPlayer : public Component {
 public:
  Shared<VideoClip> clip;
  Shared<Texture> targetTexture;  // where the film is drawn; null: into one of its own
  Ref<RawImage> image;  // shows the player's own texture
  float playbackSpeed = 1;
  bool loop = false;
  bool playOnAwake = true;  // whenever its object is shown

  // Called in later frames, never within a call: when the first picture is there; at the end of the film and
  // of each loop; when an error has stopped the player.
  Delegate<void(VideoPlayer&)> prepareCompleted, loopPointReached;
  Delegate<void(VideoPlayer&, const std::string&)> errorReceived;

  void Prepare();
  void Play();  // prepares first
  void Pause();
  void Stop();  // back to the beginning
  void StepForward();  // by one picture
  bool IsPlaying() const { return playing_; }
  bool IsPrepared() const { return reader_ && reader_->FrameIndex() >= 0; }
  double Seconds() const { return time_; }
  double Length() const { return clip ? clip->Seconds() : 0; }
  void SetDirectAudioVolume(int track, float volume);  // there is one track: 0
  float GetDirectAudioVolume(int track) const { return track == 0 ? volume_ : 0; }

  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;

 private:
  void Open();
  bool Advance();  // whether the end was reached
  void Restart();
  void Show();
  void FollowSound();

  std::unique_ptr<FilmReader> reader_;
  Shared<VideoClip> opened_;  // the clip that `reader_` reads
  Shared<Texture> planes_[3], own_;
  Ref<Texture> shownIn_;
  Shared<Material> material_;
  bool playing_ = false, preparing_ = false;
  double time_ = 0;
  float volume_ = 1;
  int voice_ = 0;
};

}  // namespace platform
