#include "game/script/audio_manager_help.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "presentation/audio/audio_manager.h"

using namespace TolvekAmbrel::Audio;

static StateCallback ReportOf(int playNumber) {
  return [playNumber](eAudioStateType state) {
    if (AudioManagerHelp::_playStateEvent) AudioManagerHelp::_playStateEvent(playNumber, int(state));
  };
}

void AudioManagerHelp::SetMusicStateChangeEvent(int playNumber) {
  HOTFIX(playNumber);
  AudioManager::Instance()->SetMusicStateChangeEvent(playNumber, ReportOf(playNumber));
}

void AudioManagerHelp::SetSoundStateChangeEvent(int playNumber) {
  HOTFIX(playNumber);
  AudioManager::Instance()->SetSoundStateChangeEvent(playNumber, ReportOf(playNumber));
}

DESCRIBE(AudioManagerHelp) {
  STATICS(_playStateEvent);
  METHODS(SetMusicStateChangeEvent, SetSoundStateChangeEvent);
}
