#include "sdk/client/tools/audio_player.h"

#include <fmt/core.h>

#include <utility>

#include "platform/audio/audio.h"
#include "platform/device/http.h"
#include "sdk/client/log.h"
#include "sdk/client/net/exchange.h"

using namespace platform;

namespace VandSpace {

static void WarnOfLoad(std::string_view error) { Log::w(fmt::format("Load Audio Error: {}", error)); }

void VandAudioPlayer::OnCreate() { audioSource = object->Add<AudioSource>(); }

void VandAudioPlayer::StartAudio(std::string url, OnPlay onPlay) {
  Log::i("准备播放...");
  if (_IsLoaded) return Play(onPlay);
  Log::i("加载音频资源...");
  try {
    const auto onBody = [this, onPlay](std::string_view file) { OnLoaded(file, onPlay); };
    StartRoutine(AwaitAnswer(SendToWeb({.url = std::move(url)}), onBody, WarnOfLoad));
  } catch (const std::exception& error) {
    WarnOfLoad(error.what());
  }
}

void VandAudioPlayer::OnLoaded(std::string_view file, const OnPlay& onPlay) {
  try {
    audioSource->clip = Make<AudioClip>(file);
  } catch (const std::exception& error) {
    return WarnOfLoad(error.what());
  }
  _IsLoaded = true;
  if (!std::exchange(_IsStop, false) && !audioSource->IsPlaying()) Play(onPlay);
}

void VandAudioPlayer::Play(const OnPlay& onPlay) {
  audioSource->Play();
  if (onPlay) onPlay();
}

void VandAudioPlayer::StopAudio(OnStop onStop) {
  if (!_IsLoaded || !audioSource->IsPlaying()) return;
  Log::i("停止播放...");
  _IsStop = true;
  audioSource->Stop();
  if (onStop) onStop();
}

}  // namespace VandSpace
