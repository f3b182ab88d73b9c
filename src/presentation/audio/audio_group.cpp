/*
 * Runs voices from opening to closing, and lets a group steer its voices by play number, track or
 * path. Open gives a voice its number, PlayClip starts it once its clip is there, and Update
 * advances the fade, reports passes and closes it at the end. Every close goes through
 * CloseAudioState. Listeners are called in the middle of these steps and may close the voice or
 * change the group, so the code changes state before calling them and checks it again afterwards.
 */
#include "presentation/audio/audio_group.h"

#include <algorithm>

#include "base/log.h"
#include "base/methods.h"

namespace TolvekAmbrel::Audio {

using platform::Shared;

static float Number(float value) { return platform::IsFinite(value) ? value : 0; }

// ---- a voice ----

void AudioSourceState::Open(float fadeIn) {
  // An open voice keeps its number and its fade.
  if (std::exchange(_isValid, true)) return;
  // The counter is shared by all voices, so a reused voice gets a new number and an old number
  // doesn't reach it.
  _playNumber = ++_playNumberSize;
  _fadeInLength = Number(fadeIn);
}

void AudioSourceState::CloseAudioState(eAudioStateType type) {
  // Marking the voice closed first makes a second close do nothing, even one that the listener
  // asks for during the event below.
  if (!std::exchange(_isValid, false)) return;
  _playNumber = 0;
  // Gives back the voice's count on the cache entry.
  SetAudioClipAsset(nullptr);
  _fadeTime = _fadeInLength = _fadeOutLength = 0;
  _fadeOutAutoStop = awaitsClip_ = false;
  if (_audioSource) {
    _audioSource->clip = nullptr;
    _audioSource->Stop();
  }
  // The listener hears of the end when number, entry and fades are already reset, and is dropped
  // only after that. Pause, loop, mute and volumes stay as they were; SetSetting overwrites them
  // for the next play.
  DoStateChangeEvent(type);
  StateChangeEvent = nullptr;
}

void AudioSourceState::SetAudioClipAsset(Shared<AudioClipAsset> entry) {
  // Setting the same entry again leaves QueueRefCount as it was, but adds to UseCount.
  if (_audioClipAsset) --_audioClipAsset->QueueRefCount;
  _audioClipAsset = std::move(entry);
  if (!_audioClipAsset) return;
  ++_audioClipAsset->QueueRefCount;
  ++_audioClipAsset->UseCount;
}

void AudioSourceState::PlayClip() {
  if (!_isValid) return;
  awaitsClip_ = false;
  // The voice must have its cache entry by now.
  if (_audioSource) _audioSource->clip = _audioClipAsset->AudioClip;
  Play();
}

void AudioSourceState::Play() {
  // Stops all voices from starting, and no Started is reported.
  if (ForbiddenPlay) return;
  // Closing sets the number to 0 and reopening gives a new one, so comparing it detects both.
  const int number = _playNumber;
  DoStateChangeEvent(eAudioStateType::Started);
  if (_playNumber != number) return;  // the listener has closed the voice, and may have given away its source
  if (!_audioSource || !_audioSource->IsRunning()) return;  // a caller's source may be switched off
  // A paused voice is started in the paused state, so that a later UnPause has something to
  // resume.
  _isPause ? _audioSource->PlayPaused() : _audioSource->Play();
  _audioSource->GoRound(Loop);
  rounds_ = 0;
}

bool AudioSourceState::HasGoneRound() {
  const int rounds = _audioSource ? _audioSource->Rounds() : 0;
  // Remembers the new count, so several rounds since the last call give a single true.
  return rounds > std::exchange(rounds_, rounds);
}

void AudioSourceState::Update(float dt) {
  // Time spent paused or waiting for the clip doesn't count towards a fade.
  if (!_isValid || _isPause || awaitsClip_ || !_audioClipAsset || _audioClipAsset->BindId == 0) return;
  _fadeTime += dt;
  // A fade-out that isn't to stop the voice goes on past its end and holds the volume at 0.
  if (_fadeOutLength > 0 && _fadeTime > _fadeOutLength && _fadeOutAutoStop) return Stop();
  // A looping source goes round by itself, without a gap. Play restarts one that has stopped all the same.
  if (_audioSource) _audioSource->GoRound(Loop && !ForbiddenPlay);
  // A source that was destroyed counts as ended, and closes the voice even if it loops.
  const bool ended = !IsPlaying();
  // HasGoneRound comes first so that it runs, and updates its count, even when the source has
  // ended.
  if (HasGoneRound() || ended) {
    const bool again = Loop && _audioSource;
    // Play reports Started itself; a source still going round needs only the report.
    if (again) ended ? Play() : DoStateChangeEvent(eAudioStateType::Started);
    DoStateChangeEvent(eAudioStateType::Finish);
    // A voice that is fading out to a stop doesn't begin another pass, even if the fade has time
    // left. When the listener has already closed the voice, Stop does nothing.
    if (!again || _fadeOutAutoStop) return Stop();
  }
  if (_fadeInLength > 0 || _fadeOutLength > 0) UpdateAudioVolume();
}

void AudioSourceState::DoStateChangeEvent(eAudioStateType type) {
  if (StateChangeEvent && !platform::Guarded([&] { StateChangeEvent(type); })) StateChangeEvent = nullptr;
}

void AudioSourceState::SetVolume(float sourceVolume, float scaleVolume) {
  // A closed voice takes no volume, so it must be opened first.
  if (!_isValid) return;
  _sourceVolume = Number(sourceVolume);
  _scaleVolume = Number(scaleVolume);
  UpdateAudioVolume();
}

void AudioSourceState::UpdateAudioVolume() {
  if (!_isValid || !_audioSource) return;
  const auto partOf = [this](float length) { return std::clamp(_fadeTime / length, 0.f, 1.f); };
  // A fade-out takes precedence over a fade-in. With volumes 0.8 and 0.5, and 0.5 s into a
  // fade-out of 2 s, the result is 0.8 * 0.5 * 0.75 = 0.3.
  const float fade = _fadeOutLength > 0  ? 1 - partOf(_fadeOutLength)
                     : _fadeInLength > 0 ? partOf(_fadeInLength)
                                         : 1;
  _audioSource->volume = _sourceVolume * _scaleVolume * fade;
}

void AudioSourceState::FadeInAudio(float fadeIn) {
  if (!_isValid || _fadeOutAutoStop) return;
  // Also cancels a fade-out that wasn't going to stop the voice.
  _fadeTime = _fadeOutLength = 0;
  _fadeInLength = Number(fadeIn);
}

void AudioSourceState::FadeOutAudio(float fadeOut, bool fadeOutAutoStop) {
  if (!_isValid) return;
  fadeOut = Number(fadeOut);
  // Once a stop has been asked for, a later call can't take it back.
  _fadeOutAutoStop |= fadeOutAutoStop;
  // A running fade-out keeps its elapsed time and only changes length: 1 s into 4 s, a new length
  // of 2 s moves the fade from 0.75 to 0.5.
  if (_fadeOutLength == 0) _fadeTime = 0;
  _fadeOutLength = fadeOut;
  if (fadeOut > 0) return;
  if (_fadeOutAutoStop) return Stop();
  _fadeTime = fadeOut;
  UpdateAudioVolume();
}

void AudioSourceState::SetPause(bool pause) {
  // The flag changes even without a source, and on a closed voice; Play reads it later. Listeners
  // hear only of real changes.
  if (std::exchange(_isPause, pause) == pause) return;
  if (_audioSource) pause ? _audioSource->Pause() : _audioSource->UnPause();
  DoStateChangeEvent(pause ? eAudioStateType::Pause : eAudioStateType::Recover);
}

void AudioSourceState::SetMute(bool mute) {
  if (_audioSource) _audioSource->mute = mute;
}

void AudioSourceState::SetTime(float seconds) {
  if (!_audioSource) return;
  // A round finished but not yet reported must survive the jump. With the source's count back at
  // 0, `rounds_` becomes -1, and the next HasGoneRound still returns true.
  const bool untold = HasGoneRound();
  _audioSource->SetSeconds(seconds);
  rounds_ = _audioSource->Rounds() - untold;  // setting the time resets the source's count
}

// ---- a group's settings ----

void AudioGroup::SetVolume(float volume) {
  // Cleaned before the comparison, since NaN differs from itself and would count as a change every
  // time.
  volume = Number(volume);
  if (std::exchange(_volume, volume) != volume) Each([&](auto& voice) { voice.SetSourceVolume(volume); });
}

void AudioGroup::SetPause(bool pause) {  // a listener may change `_pause` meanwhile
  // Passing `_pause` gives the remaining voices the latest state: if a listener resumes the group
  // halfway, the rest of this loop doesn't pause them again.
  if (std::exchange(_pause, pause) != pause) Each([&](auto& voice) { voice.SetPause(_pause); });
}

void AudioGroup::SetMute(bool mute) {
  if (std::exchange(_mute, mute) != mute) Each([&](auto& voice) { voice.SetMute(mute); });
}

void AudioGroup::SetLoop(bool loop) {
  // A voice's own loop setting lasts until the group's value really changes.
  if (std::exchange(_loop, loop) != loop) Each([&](auto& voice) { voice.Loop = loop; });
}

// The voice must be open already, or SetVolume ignores the call.
void AudioGroup::SetSetting(AudioSourceState& audioSourceState, float scaleVolume) const {
  audioSourceState.SetPause(_pause);
  audioSourceState.Loop = _loop;
  audioSourceState.SetMute(_mute);
  audioSourceState.SetVolume(_volume, scaleVolume);
}

// ---- by play number ----

template <class F>
AudioGroup::Voice AudioGroup::Newest(F matches) const {
  // Searches from the back, where the newest voices are, and skips those closed but still listed.
  const auto found = std::find_if(_playingAudioStateList.rbegin(), _playingAudioStateList.rend(),
                                  [&](const Voice& voice) { return voice->IsValid() && matches(*voice); });
  return found == _playingAudioStateList.rend() ? nullptr : *found;
}

AudioGroup::Voice AudioGroup::GetAudioSourceStateByPlayerNumber(int playerNumber) const {
  // Open voices are numbered from 1, so 0 finds nothing.
  return Newest([&](const auto& voice) { return voice.PlayNumber() == playerNumber; });
}

bool AudioGroup::IsAudioPlaying(int playNumber) const {
  return bool(GetAudioSourceStateByPlayerNumber(playNumber));
}

void AudioGroup::SetStateChangeEvent(int playNumber, StateCallback stateChangeEvent) {
  if (const Voice voice = GetAudioSourceStateByPlayerNumber(playNumber))
    voice->StateChangeEvent = std::move(stateChangeEvent);
}

void AudioGroup::SetLoopByPlayerNumber(int playNumber, bool loop) {
  if (const Voice voice = GetAudioSourceStateByPlayerNumber(playNumber)) voice->Loop = loop;
}

void AudioGroup::FadeOutAudio(int playNumber, float fadeOut, bool fadeOutAutoStop) {
  if (const Voice voice = GetAudioSourceStateByPlayerNumber(playNumber))
    voice->FadeOutAudio(fadeOut, fadeOutAutoStop);
}

void AudioGroup::FadeOutAudioByPlayerNumber(int playNumber, float fadeOut, bool fadeOutAutoStop) {
  FadeOutAudio(playNumber, fadeOut, fadeOutAutoStop);
}

bool AudioGroup::FadeOutAudioPlaying(int playNumber, float fadeOut, bool fadeOutAutoStop) {
  FadeOutAudio(playNumber, fadeOut, fadeOutAutoStop);  // no two open voices share a number
  return false;
}

void AudioGroup::FadeInAudio(int playNumber, float fadeIn) {
  if (const Voice voice = GetAudioSourceStateByPlayerNumber(playNumber)) voice->FadeInAudio(fadeIn);
}

// ---- by track ----

AudioGroup::Voice AudioGroup::GetAudioSourceStateByPath(int audioTrack) const {
  return Newest([&](const auto& voice) { return voice.AudioTrack == audioTrack; });
}

int AudioGroup::PlayingAudioByTrackNumber(int audioTrack) const {
  int count = 0;
  // Asks the source itself, so an open voice that isn't sounding yet is left out, unlike in
  // IsAudioPlaying.
  Each([&](const auto& voice) { count += voice.AudioTrack == audioTrack && voice.IsPlaying(); });
  return count;
}

void AudioGroup::FadeOutBySoundTrack(int audioTrack, float fadeTime, bool fadeOutAutoStop) {
  // Each also visits closed voices, which ignore fades. A fade of 0 with a stop closes voices
  // during the loop.
  Each([&](auto& voice) {
    if (voice.AudioTrack == audioTrack) voice.FadeOutAudio(fadeTime, fadeOutAutoStop);
  });
}

void AudioGroup::FadeOutBySoundTrackIgnore0(int audioTrack, float fadeTime, bool fadeOutAutoStop) {
  // 0 is the track of a voice that was given none, so this spares voices without a track.
  if (audioTrack != 0) FadeOutBySoundTrack(audioTrack, fadeTime, fadeOutAutoStop);
}

void AudioGroup::FadeInBySoundTrack(int audioTrack, float fadeTime) {
  Each([&](auto& voice) {
    if (voice.AudioTrack == audioTrack) voice.FadeInAudio(fadeTime);
  });
}

// ---- by path, and all ----

static bool Plays(const AudioSourceState& voice, std::string_view clipPath) {
  // Closing clears the entry, so a closed voice matches no path. One whose clip is still loading
  // does match.
  return voice.GetAudioClipAsset() && voice.GetAudioClipAsset()->ClipPath == clipPath;
}

AudioGroup::Voice AudioGroup::GetAudioSourceStateByPath(std::string_view clipPath) const {
  return Newest([&](const auto& voice) { return Plays(voice, clipPath); });
}

void AudioGroup::FadeOutAudioByPath(std::string_view clipPath, float fadeOut, bool fadeOutAutoStop) {
  Each([&](auto& voice) {
    if (Plays(voice, clipPath)) voice.FadeOutAudio(fadeOut, fadeOutAutoStop);
  });
}

void AudioGroup::FadeInAudioByPath(std::string_view clipPath, float fadeIn) {
  Each([&](auto& voice) {
    if (Plays(voice, clipPath)) voice.FadeInAudio(fadeIn);
  });
}

void AudioGroup::FadeOutAllAudio(float fadeOut, bool fadeOutAutoStop) {
  Each([&](auto& voice) { voice.FadeOutAudio(fadeOut, fadeOutAutoStop); });
}

void AudioGroup::FadeInAllAudio(float fadeIn) {
  Each([&](auto& voice) { voice.FadeInAudio(fadeIn); });
}

DESCRIBE_ENUM(eAudioStateType, None, Stop, Finish, Pause, Recover, Started)

DESCRIBE(AudioClipAsset, platform::SharedObject) {
  READ_ONLY_LOCALS(ClipPath, QueueRefCount, OuterRefing, AudioClip, BindId, Time, UseCount);
}

DESCRIBE(AudioSourceState, platform::SharedObject) {
  LOCALS(StateChangeEvent, AudioTrack, Inner, Loop);
  READ_ONLY(Inner);
  STATICS(ForbiddenPlay);
  PROPERTY(PlayNumber, PlayNumber);
  PROPERTY(IsValid, IsValid);
  PROPERTY(IsPlaying, IsPlaying);
  PROPERTY(Volume, Volume);
  PROPERTY(SourceVolume, SourceVolume, SetSourceVolume);
  PROPERTY(ScaleVolume, ScaleVolume, SetScaleVolume);
  PROPERTY(IsPause, IsPause, SetPause);
  PROPERTY(Mute, Mute, SetMute);
  PROPERTY(Time, Time, SetTime);
  PROPERTY(AudioClipAsset, GetAudioClipAsset);
  METHODS(Stop, Play, PlayClip, SetVolume, FadeInAudio, FadeOutAudio);
}

DESCRIBE(AudioGroup, platform::SharedObject) {
  HIDDEN(_volume, _pause, _mute, _loop, _playingAudioStateList);
  PROPERTY(Volume, Volume, SetVolume);
  PROPERTY(Pause, Pause, SetPause);
  PROPERTY(Mute, Mute, SetMute);
  PROPERTY(Loop, Loop, SetLoop);
  PROPERTY(PlayingAudioStateList, PlayingAudioStateList);
  METHODS(SetSetting, GetAudioSourceStateByPlayerNumber, IsAudioPlaying, SetStateChangeEvent,
          SetLoopByPlayerNumber, FadeOutAudio, FadeOutAudioByPlayerNumber, FadeOutAudioPlaying, FadeInAudio,
          FadeInAudioByPlayerNumber, PlayingAudioByTrackNumber, FadeOutBySoundTrack,
          FadeOutBySoundTrackIgnore0, FadeInBySoundTrack, FadeOutAudioByPath, FadeInAudioByPath,
          FadeOutAllAudio, FadeInAllAudio);
  // Both overloads share one name here, and the lambdas' parameter types tell them apart.
  METHOD("GetAudioSourceStateByPath",
         [](AudioGroup& self, int audioTrack) { return self.GetAudioSourceStateByPath(audioTrack); });
  METHOD("GetAudioSourceStateByPath", [](AudioGroup& self, std::string_view clipPath) {
    return self.GetAudioSourceStateByPath(clipPath);
  });
}

}  // namespace TolvekAmbrel::Audio
