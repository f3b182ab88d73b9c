#include "platform/audio/mixer.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "base/log.h"

namespace platform {
namespace {

constexpr float kGlide = 1 / 480.f;  // a full change of volume takes 10 ms

class Voice {
 public:
  Voice(int number, std::shared_ptr<const AudioData> sound, const VoiceSettings& wanted, double fromSeconds)
      : id(number), settings(wanted), sound_(sound), reader_(std::move(sound)) {
    left_ = settings.left;
    right_ = settings.right;
    played_ = fromSeconds * sound_->rate;
    reader_.Seek(std::int64_t(played_));
    ended_ = !Next();
  }

  const int id;
  VoiceSettings settings;

  double Seconds() const { return played_ / sound_->rate; }

  bool MixInto(std::span<float> stereo) {  // false once the sound has ended
    if (settings.paused) return true;
    const double step = double(sound_->rate) / Mixer::kRate * std::max(settings.pitch, 0.f);
    for (std::size_t i = 0; i + 1 < stereo.size() && !ended_; i += 2) {
      const float part = float(between_);
      stereo[i] += left_ * (before_[0] + part * (after_[0] - before_[0]));
      stereo[i + 1] += right_ * (before_[1] + part * (after_[1] - before_[1]));
      left_ += std::clamp(settings.left - left_, -kGlide, kGlide);
      right_ += std::clamp(settings.right - right_, -kGlide, kGlide);
      between_ += step;
      while (between_ >= 1 && !ended_) {
        between_ -= 1;
        ended_ = !Next();
      }
    }
    return !ended_;
  }

 private:
  bool Next() {  // moves on by one frame of the sound
    if (at_ == count_ && !Refill()) return false;
    before_[0] = after_[0];
    before_[1] = after_[1];
    after_[0] = block_[2 * at_];
    after_[1] = block_[2 * at_ + 1];
    ++at_;
    ++played_;
    return true;
  }
  bool Refill() {
    at_ = 0;
    count_ = reader_.Read(block_, kBlock);
    if (count_ == 0 && settings.loop && sound_->frames > 0) {
      reader_.Seek(0);
      played_ = 0;
      count_ = reader_.Read(block_, kBlock);
    }
    return count_ > 0;
  }

  static constexpr int kBlock = 256;
  std::shared_ptr<const AudioData> sound_;
  AudioReader reader_;
  float block_[2 * kBlock], before_[2] = {}, after_[2] = {};
  int at_ = 0, count_ = 0;
  double between_ = 0, played_ = 0;
  float left_, right_;
  bool ended_ = false;
};

std::mutex mutex;
std::vector<std::unique_ptr<Voice>> voices;
int lastVoice = 0;

Voice* Find(int id) {
  const auto found = std::ranges::find(voices, id, [](const auto& voice) { return voice->id; });
  return found == voices.end() ? nullptr : found->get();
}

}  // namespace

int Mixer::Play(std::shared_ptr<const AudioData> sound, const VoiceSettings& settings, double fromSeconds) {
  auto voice = std::make_unique<Voice>(++lastVoice, std::move(sound), settings, fromSeconds);
  std::lock_guard lock(mutex);
  voices.push_back(std::move(voice));
  return lastVoice;
}

void Mixer::Set(int id, const VoiceSettings& settings) {
  std::lock_guard lock(mutex);
  if (Voice* voice = Find(id)) voice->settings = settings;
}

void Mixer::Stop(int id) {
  std::lock_guard lock(mutex);
  std::erase_if(voices, [id](const auto& voice) { return voice->id == id; });
}

bool Mixer::IsPlaying(int id) {
  std::lock_guard lock(mutex);
  return Find(id);
}

double Mixer::Seconds(int id) {
  std::lock_guard lock(mutex);
  const Voice* voice = Find(id);
  return voice ? voice->Seconds() : 0;
}

int Mixer::VoiceCount() {
  std::lock_guard lock(mutex);
  return int(voices.size());
}

void Mixer::Mix(std::span<float> stereo) {
  std::ranges::fill(stereo, 0.f);
  std::lock_guard lock(mutex);
  std::erase_if(voices, [&](const auto& voice) { return !voice->MixInto(stereo); });
  for (float& value : stereo) value = std::clamp(value, -1.f, 1.f);
}

}  // namespace platform
