#include "platform/video/video_player.h"

#include <cmath>

#include "base/methods.h"
#include "platform/audio/audio.h"
#include "platform/audio/mixer.h"
#include "platform/gpu/commands.h"
#include "platform/gpu/screen.h"
#include "platform/scene/time.h"

namespace platform {

// ---- playing ----

void VideoPlayer::Prepare() { preparing_ = true; }

// An image without a texture is white, and would flash before the first picture.
static void Darken(RawImage& image) {
  const auto black = Make<Texture>(1, 1);
  black->Write(0, 0, 1, 1, "\0\0\0\xff");
  image.SetTexture(black);
}

void VideoPlayer::Play() {
  if (image && !image->texture) Darken(*image);
  playing_ = true;
  if (!IsPrepared()) preparing_ = true;
  FollowSound();
}

void VideoPlayer::Pause() {
  playing_ = false;
  FollowSound();
}

void VideoPlayer::Stop() {
  playing_ = preparing_ = false;
  reader_ = nullptr;
  opened_ = nullptr;
  time_ = 0;
  if (voice_) Mixer::Stop(std::exchange(voice_, 0));
}

void VideoPlayer::StepForward() {
  if (!IsPrepared() || !reader_->Next()) return;
  time_ = reader_->FrameIndex() / reader_->frameRate;
  Show();
}

void VideoPlayer::SetDirectAudioVolume(int track, float volume) {
  if (track == 0) volume_ = volume;
  FollowSound();
}

void VideoPlayer::OnEnable() {
  if (playOnAwake && clip) Play();
}
void VideoPlayer::OnDisable() { Stop(); }

void VideoPlayer::OnFrame() {
  const bool prepares = std::exchange(preparing_, false) && clip;
  bool ended = false;
  std::string error;
  try {
    if (prepares)
      Open();
    else if (playing_ && IsPrepared())
      ended = Advance();
  } catch (const std::runtime_error& fault) {
    error = fault.what();
    Stop();
  }
  if (!error.empty()) {
    if (errorReceived) errorReceived(*this, error);
  } else if (prepares) {
    if (prepareCompleted) prepareCompleted(*this);
  } else if (ended) {
    if (loopPointReached) loopPointReached(*this);
  }
}

void VideoPlayer::Open() {
  if (!IsPrepared() || opened_ != clip) {
    const bool playing = playing_;
    Stop();
    playing_ = playing;
    opened_ = clip;
    Restart();
  }
  Show();
}

void VideoPlayer::Restart() {
  reader_ = std::make_unique<FilmReader>(opened_->file);
  if (!reader_->Next()) throw std::runtime_error("the film is empty");
  time_ = 0;
  if (voice_) Mixer::Stop(voice_);
  voice_ = opened_->sound ? Mixer::Play(opened_->sound, {.left = 0, .right = 0, .paused = true}) : 0;
  FollowSound();
}

bool VideoPlayer::Advance() {
  constexpr double kApart = .1;  // seconds by which picture and sound may differ
  if (IsFinite(playbackSpeed)) time_ += double(Time::UnscaledDelta()) * playbackSpeed;
  const double heard = Mixer::IsPlaying(voice_) ? Mixer::Seconds(voice_) : 0;
  if (heard > 0 && std::fabs(heard - time_) > kApart) time_ = heard;
  FollowSound();

  const int before = reader_->FrameIndex();
  bool ended = false;
  while (!ended && (reader_->FrameIndex() + 1) / reader_->frameRate <= time_) ended = !reader_->Next();
  if (ended && loop) {
    Restart();
  } else if (ended) {
    Stop();  // the last picture stays
    return true;
  }
  if (reader_->FrameIndex() != before || shownIn_ != (targetTexture ? targetTexture : own_)) Show();
  return ended;
}

void VideoPlayer::FollowSound() {
  if (!voice_) return;
  const float heard = volume_ * AudioListener::volume;
  Mixer::Set(voice_, {.left = heard, .right = heard, .pitch = playbackSpeed, .paused = !playing_});
}

// ---- pictures ----

// Sends brightness and colours as they are; a shader makes the picture.
void VideoPlayer::Show() {
  if (!HasScreen()) return;
  static constexpr const char* kNames[] = {"_MainTex", "_BlueTex", "_RedTex"};
  if (!material_) {
    material_ = Make<Material>("Video/Frame");
    material_->Set("_MainTex_ST", Vec4{1, -1, 0, 1});  // films go from the top down
  }
  for (int i = 0; i < 3; ++i) {
    const FilmPlane plane = reader_->Plane(i);
    Shared<Texture>& texture = planes_[i];
    if (!texture || texture->Size() != Vec2{float(plane.width), float(plane.height)}) {
      texture = Make<Texture>(plane.width, plane.height, Format::Alpha8);
      texture->name = "film";
      texture->keep = true;
      material_->Set(kNames[i], texture);
    }
    for (int row = 0; row < plane.height; ++row)
      texture->Write(0, row, plane.width, 1, plane.pixels + row * plane.stride);
  }
  if (!targetTexture) {
    if (!own_ || own_->Width() != reader_->width || own_->Height() != reader_->height)
      own_ = Make<Texture>(reader_->width, reader_->height);
    if (image && image->texture != own_) image->SetTexture(own_);
  }
  const Shared<Texture>& target = targetTexture ? targetTexture : own_;
  Blit(planes_[0], target, material_);
  shownIn_ = target;
}

DESCRIBE(VideoPlayer, Component) {
  FIELDS(clip, targetTexture, image, playbackSpeed, loop, playOnAwake);
  LOCALS(prepareCompleted, loopPointReached, errorReceived);
  METHODS(Prepare, Play, Pause, Stop, StepForward, IsPlaying, IsPrepared, Seconds, Length,
          SetDirectAudioVolume, GetDirectAudioVolume);
}

}  // namespace platform
