#include "platform/audio/mixer.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <vector>

namespace platform {
namespace {

constexpr float kGlide = 1 / 480.f;  // a full change of volume takes 10 ms
constexpr float kFastest = 100;  // pitch

class Voice {
 public:
  Voice(int number, std::shared_ptr<const AudioData> sound, const VoiceSettings& wanted, double fromSeconds)
      : id(number), settings(wanted), sound_(sound), reader_(std::move(sound)) {
    left_ = settings.left;
    right_ = settings.right;
    start_ = std::int64_t(fromSeconds * sound_->rate);
    reader_.Seek(start_);
  }

  const int id;
  VoiceSettings settings;

  double Seconds() const { return (double(start_) + at_) / sound_->rate; }

  bool MixInto(std::span<float> stereo) {  // false once the sound has ended
    if (settings.paused) return true;
    const float pitch = settings.pitch > 0 ? std::min(settings.pitch, kFastest) : 0;
    const double step = double(sound_->rate) / Mixer::kRate * pitch;
    int wanted = int(stereo.size() / 2);
    for (float* out = stereo.data(); wanted > 0;) {
      if (at_ >= count_ && !Refill()) return false;
      const double ready = step > 0 ? std::ceil((count_ - at_) / step) : wanted;
      const int run = int(std::min<double>(wanted, ready));
      MixRun(out, run, step);
      out += 2 * run;
      wanted -= run;
    }
    return true;
  }

 private:
  static float Glide(float from, float to, int run) {  // change for each frame
    const float most = kGlide * float(run);
    return std::clamp(to - from, -most, most) / float(run);
  }

  void MixRun(float* out, int run, double step) {
    const float moreLeft = Glide(left_, settings.left, run), moreRight = Glide(right_, settings.right, run);
    float left = left_, right = right_;
    double at = at_;
    for (const float* end = out + 2 * run; out != end; out += 2) {
      const int whole = int(at);
      const auto part = float(at - whole);
      const float* from = block_ + 2 * whole;
      out[0] += left * (from[0] + part * (from[2] - from[0]));
      out[1] += right * (from[1] + part * (from[3] - from[1]));
      left += moreLeft;
      right += moreRight;
      at += step;
    }
    left_ = left;
    right_ = right;
    at_ = at;
  }

  bool Refill() {
    do {
      std::copy_n(block_ + 2 * count_, 2, block_);
      start_ += count_;
      at_ -= count_;
      count_ = reader_.Read(block_ + 2, kBlock);
      if (count_ == 0 && settings.loop && sound_->frames > 0) {
        reader_.Seek(start_ = 0);
        count_ = reader_.Read(block_ + 2, kBlock);
      }
    } while (count_ > 0 && at_ >= count_);  // a high pitch leaps over whole blocks
    return count_ > 0;
  }

  static constexpr int kBlock = 256;
  std::shared_ptr<const AudioData> sound_;
  AudioReader reader_;
  // Begins with the last frame of the block before. Behind it one more, for what rounding moves too far.
  float block_[2 * (kBlock + 2)] = {};
  int count_ = 0;  // frames behind that one
  double at_ = 0;  // place in the block
  std::int64_t start_ = 0;  // of the block, in the sound
  float left_, right_;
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
