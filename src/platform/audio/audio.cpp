#include "platform/audio/audio.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <vector>

#include "base/log.h"
#include "base/methods.h"
#include "platform/audio/mixer.h"

namespace platform {
namespace {

std::vector<Ref<AudioListener>> listeners;

void Fill(void*, Uint8* bytes, int size) {
  Mixer::Mix({reinterpret_cast<float*>(bytes), std::size_t(size) / sizeof(float)});
}

}  // namespace

AudioDevice::AudioDevice(bool heard) {
  if (!heard) return;
  SDL_AudioSpec wanted{};
  wanted.freq = Mixer::kRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = 1024;
  wanted.callback = Fill;
  // Looks first: some drivers print errors when there is nothing to open.
  const bool any = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && SDL_GetNumAudioDevices(0) != 0;
  if (any) device_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (device_)
    SDL_PauseAudioDevice(device_, 0);
  else
    LogWarning(any ? std::string("no sound: ") + SDL_GetError() : "no sound: there is no device");
}

AudioDevice::~AudioDevice() {
  if (!device_) return;
  SDL_CloseAudioDevice(device_);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void AudioDevice::Update(double seconds) {
  if (device_) return;
  std::vector<float> unheard(std::size_t(seconds * Mixer::kRate) * 2);
  Mixer::Mix(unheard);
}

// ---- listener ----

float AudioListener::volume = 1;

Ref<AudioListener> AudioListener::Current() { return listeners.empty() ? nullptr : listeners.back(); }
void AudioListener::OnEnable() { listeners.push_back(this); }
void AudioListener::OnDisable() { std::erase(listeners, Ref<AudioListener>(this)); }

// ---- source ----

VoiceSettings AudioSource::Settings() const {
  const float heard = mute ? 0 : volume * AudioListener::volume;
  VoiceSettings settings{heard, heard, pitch, goesRound_.value_or(loop), paused_};
  const Ref<AudioListener> listener = AudioListener::Current();
  if (!(spatial > 0) || !listener) return settings;

  const Vec3 apart = object->Position() - listener->object->Position();
  const float distance = Length(apart);
  const float span = std::max(maxDistance - minDistance, 1e-6f);
  const float near = std::clamp(1 - (distance - minDistance) / span, 0.f, 1.f);
  const float side = distance > 0 ? (Inverse(listener->object->Rotation()) * apart).x / distance : 0;
  const auto blend = [&](float spread) { return heard * (1 - spatial + spatial * near * spread); };
  settings.left = blend(std::min(1 - side, 1.f));
  settings.right = blend(std::min(1 + side, 1.f));
  return settings;
}

void AudioSource::Start(bool paused) {
  Stop();
  paused_ = paused;
  if (clip) voice_ = Mixer::Play(clip->data, Settings());
}
void AudioSource::Play() { Start(false); }
void AudioSource::PlayPaused() { Start(true); }

void AudioSource::PlayOneShot(Shared<AudioClip> sound, float scale) {
  if (!sound) return;
  VoiceSettings settings = Settings();
  settings.left *= scale;
  settings.right *= scale;
  settings.loop = settings.paused = false;
  Mixer::Play(sound->data, settings);
}

void AudioSource::PlayClipAtPoint(Shared<AudioClip> sound, Vec3 position) {
  const Ref<AudioSource> source = SceneObject::Create("Sound")->Add<AudioSource>();
  source->object->SetPosition(position);
  source->spatial = 1;
  source->PlayOneShot(std::move(sound));
  DestroyNow(source->object);  // the sound needs it no longer
}

void AudioSource::Stop() {
  if (voice_) Mixer::Stop(std::exchange(voice_, 0));
  paused_ = false;
  goesRound_.reset();
}

void AudioSource::Pause() {
  paused_ = true;
  Mixer::Set(voice_, Settings());
}

void AudioSource::UnPause() {
  paused_ = false;
  Mixer::Set(voice_, Settings());
}

bool AudioSource::IsPlaying() const { return voice_ && !paused_ && Mixer::IsPlaying(voice_); }

double AudioSource::Seconds() const { return Mixer::Seconds(voice_); }
int AudioSource::Rounds() const { return Mixer::Rounds(voice_); }

void AudioSource::SetSeconds(double seconds) {
  if (!clip || !Mixer::IsPlaying(voice_)) return;
  Mixer::Stop(voice_);
  voice_ = Mixer::Play(clip->data, Settings(), seconds > 0 ? std::min(seconds, clip->Seconds()) : 0);
}

void AudioSource::OnStart() {
  if (playOnStart) Play();
}
void AudioSource::OnLateFrame() {
  if (voice_) Mixer::Set(voice_, Settings());
}
void AudioSource::OnDisable() { Stop(); }

DESCRIBE(AudioListener, Component) { STATICS(volume); }
DESCRIBE(AudioSource, Component) {
  FIELDS(clip, volume, pitch, loop, mute, playOnStart, spatial, minDistance, maxDistance);
  METHODS(Play, PlayOneShot, PlayClipAtPoint, Stop, Pause, UnPause, IsPlaying, Seconds, SetSeconds);
  METHOD("PlayOneShot", [](AudioSource& self, Shared<AudioClip> sound) { self.PlayOneShot(sound); });
}

}  // namespace platform
