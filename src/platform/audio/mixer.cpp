#include "platform/audio/mixer.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <utility>
#include <vector>

#include "base/vector.h"

namespace platform {
namespace {

constexpr int kGlide = Mixer::kRate / 100;  // frames: every change of volume takes 10 ms
constexpr float kLoudest = 100;
constexpr float kFastest = 100;  // frames of a sound for each that is heard

float Bounded(float value, float most) { return IsFinite(value) ? std::clamp(value, 0.f, most) : 0; }

class Voice {
 public:
  Voice(int number, std::shared_ptr<const AudioData> sound, const VoiceSettings& wanted, double fromSeconds)
      : id(number), sound_(sound), reader_(std::move(sound)) {
    start_ = std::int64_t(fromSeconds * sound_->rate);
    untouched_ = start_ == 0;
    reader_.Seek(start_);
    Set(wanted);
  }

  const int id;
  int rounds = 0;

  double Seconds() const { return (double(start_) + at_) / sound_->rate; }

  void Set(const VoiceSettings& wanted) {
    paused_ = wanted.paused;
    loops_ = wanted.loop;
    pitch_ = Bounded(wanted.pitch, kFastest);
    GlideTo({Bounded(wanted.left, kLoudest), Bounded(wanted.right, kLoudest)});
  }

  bool Stop() {  // false: there is nothing to be heard any more
    stopped_ = true;
    GlideTo({});
    return !untouched_ && glide_ > 0;
  }
  bool IsStopped() const { return stopped_; }

  bool MixInto(std::span<float> stereo) {  // false once the sound has ended
    const double step = std::min<double>(double(sound_->rate) / Mixer::kRate * pitch_, kFastest);
    int wanted = int(stereo.size() / 2);
    for (float* out = stereo.data(); wanted > 0;) {
      if (IsSilenced() && glide_ == 0) return !stopped_;
      untouched_ = false;
      if (at_ >= count_ && !Refill()) return false;
      const double ready = step > 0 ? std::ceil((count_ - at_) / step) : wanted;
      const int run = int(std::min<double>(glide_ ? std::min(wanted, glide_) : wanted, ready));
      MixRun(out, run, step);
      out += 2 * run;
      wanted -= run;
    }
    return true;
  }

 private:
  bool IsSilenced() const { return paused_ || stopped_; }

  void GlideTo(Vec2 volume) {
    if (IsSilenced()) volume = {};
    if (untouched_) volume_ = volume;
    if (std::exchange(goal_, volume) != volume) glide_ = volume_ == volume ? 0 : kGlide;
  }

  void MixRun(float* out, int run, double step) {
    const Vec2 more = glide_ ? (goal_ - volume_) * (1 / float(glide_)) : Vec2{};
    float left = volume_.x, right = volume_.y;
    double at = at_;
    for (const float* end = out + 2 * run; out != end; out += 2) {
      const int whole = int(at);
      const auto part = float(at - whole);
      const float* from = block_ + 2 * whole;
      out[0] += left * (from[0] + part * (from[2] - from[0]));
      out[1] += right * (from[1] + part * (from[3] - from[1]));
      left += more.x;
      right += more.y;
      at += step;
    }
    at_ = at;
    glide_ = std::max(glide_ - run, 0);
    volume_ = glide_ ? Vec2{left, right} : goal_;
  }

  bool Refill() {
    do {
      std::copy_n(block_ + 2 * count_, 2, block_);
      start_ += count_;
      at_ -= count_;
      count_ = reader_.Read(block_ + 2, kBlock);
      if (count_ == 0 && loops_ && sound_->frames > 0) {
        ++rounds;
        at_ = std::fmod(at_, double(sound_->frames));  // skips whole rounds at once
        reader_.Seek(start_ = 0);
        count_ = reader_.Read(block_ + 2, kBlock);
      }
    } while (count_ > 0 && at_ >= count_);  // a high pitch leaps over whole blocks
    return count_ > 0;
  }

  static constexpr int kBlock = 256;
  std::shared_ptr<const AudioData> sound_;
  AudioReader reader_;
  // The last frame of the block before, then this block, then a spare frame, which rounding may reach.
  float block_[2 * (kBlock + 2)] = {};
  int count_ = 0;  // frames of this block
  double at_ = 0;  // place in the block
  std::int64_t start_ = 0;  // where the block begins in the sound

  Vec2 volume_, goal_;  // left, right: as heard now, and what it glides to
  int glide_ = 0;  // frames until `volume_` is `goal_`
  float pitch_ = 1;
  bool loops_ = false, paused_ = false, stopped_ = false;
  bool untouched_;  // not heard yet, and begins at the sound's beginning
};

std::mutex mutex;
auto& voices = *new std::vector<std::unique_ptr<Voice>>;  // outlives the device's thread, also in exit()
int lastVoice = 0;

Voice* Find(int id) {
  const auto found = std::ranges::find(voices, id, [](const auto& voice) { return voice->id; });
  return found == voices.end() || (*found)->IsStopped() ? nullptr : found->get();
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
  if (Voice* voice = Find(id)) voice->Set(settings);
}

void Mixer::Stop(int id) {
  std::lock_guard lock(mutex);
  std::erase_if(voices, [id](const auto& voice) { return voice->id == id && !voice->Stop(); });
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

int Mixer::Rounds(int id) {
  std::lock_guard lock(mutex);
  const Voice* voice = Find(id);
  return voice ? voice->rounds : 0;
}

int Mixer::VoiceCount() {
  std::lock_guard lock(mutex);
  return int(std::ranges::count(voices, false, [](const auto& voice) { return voice->IsStopped(); }));
}

void Mixer::Mix(std::span<float> stereo) {
  std::ranges::fill(stereo, 0.f);
  std::lock_guard lock(mutex);
  std::erase_if(voices, [&](const auto& voice) { return !voice->MixInto(stereo); });
  for (float& value : stereo) value = std::clamp(value, -1.f, 1.f);
}

}  // namespace platform
