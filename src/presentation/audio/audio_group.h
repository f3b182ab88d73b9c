// Voices, and the groups that hold them. A voice is one playing of one clip: open from its start, through the
// wait for its clip, to its end; then closed and reused. Callers know it by its play number. Its listener may
// do anything; one that throws is logged and dropped. Volumes and fades that aren't finite count as 0.
#pragma once

#include <string>
#include <vector>

#include "base/delegate.h"
#include "platform/audio/audio.h"

namespace TolvekAmbrel::Audio {

enum class eAudioStateType { None, Stop, Finish, Pause, Recover, Started };
using StateCallback = platform::Delegate<void(eAudioStateType type)>;

// One path in the manager's cache, and the holder for which the asset system keeps the clip.
struct AudioClipAsset : platform::SharedObject {
  std::string ClipPath;
  int QueueRefCount = 0;  // voices that use it
  bool OuterRefing = false;  // pinned by LoadAudioClip
  platform::Shared<platform::AudioClip> AudioClip;
  std::int64_t BindId = 0;  // 0: still loading. -1 is loaded, with nothing to release
  float Time = 0;  // for inspection, as is UseCount
  int UseCount = 0;
};

class AudioSourceState : public platform::SharedObject {
 public:
  static inline bool ForbiddenPlay = false;

  StateCallback StateChangeEvent;  // also called when the voice closes, then cleared
  int AudioTrack = 0;
  bool Inner = true;  // the source is the manager's, not a caller's
  bool Loop = false;  // each pass reports Started, then Finish; several in one frame report once

  explicit AudioSourceState(platform::Ref<platform::AudioSource> source) : _audioSource(source) {}

  int PlayNumber() const { return _playNumber; }  // 0 when closed
  bool IsValid() const { return _isValid; }  // open
  bool IsPlaying() const { return _audioSource && _audioSource->IsPlaying(); }

  void Open(float fadeIn);
  void CloseAudioState(eAudioStateType type);
  void Stop() { CloseAudioState(eAudioStateType::Stop); }
  void Play();
  void PlayClip();  // the clip of its cache entry
  void Update(float dt);
  void DoStateChangeEvent(eAudioStateType type);

  const platform::Shared<AudioClipAsset>& GetAudioClipAsset() const { return _audioClipAsset; }
  void SetAudioClipAsset(platform::Shared<AudioClipAsset> entry);

  // Volume is the group's volume (SourceVolume) times the play's own (ScaleVolume), times the fade.
  float Volume() const { return _audioSource ? _audioSource->volume : 0; }
  float SourceVolume() const { return _sourceVolume; }
  float ScaleVolume() const { return _scaleVolume; }
  void SetSourceVolume(float volume) { SetVolume(volume, _scaleVolume); }
  void SetScaleVolume(float volume) { SetVolume(_sourceVolume, volume); }
  void SetVolume(float sourceVolume, float scaleVolume);
  void UpdateAudioVolume();

  void FadeInAudio(float fadeIn);  // ignored once a fade-out is to stop the voice
  void FadeOutAudio(float fadeOut, bool fadeOutAutoStop);  // doesn't restart a running fade-out

  bool IsPause() const { return _isPause; }
  void SetPause(bool pause);
  bool Mute() const { return _audioSource && _audioSource->mute; }
  void SetMute(bool mute);
  float Time() const { return _audioSource ? float(_audioSource->Seconds()) : 0; }
  void SetTime(float seconds);

 private:
  friend class AudioManager;
  friend void Describe(platform::Describer<AudioSourceState>);
  static inline int _playNumberSize = 0;
  bool HasGoneRound();  // since the last call

  int _playNumber = 0;
  platform::Ref<platform::AudioSource> _audioSource;  // a caller's may be destroyed at any time
  bool _isValid = false, _isPause = false, _fadeOutAutoStop = false;
  bool awaitsClip_ = false;  // its own load request is unanswered, though the entry may have its clip
  int rounds_ = 0;
  float _sourceVolume = 1, _scaleVolume = 1;
  float _fadeTime = 0, _fadeInLength = 0, _fadeOutLength = 0;
  platform::Shared<AudioClipAsset> _audioClipAsset;
};

// Calls go from the newest voice to the oldest; look-ups return the newest match. Unknown numbers, tracks and
// paths do nothing.
class AudioGroup : public platform::SharedObject {
 public:
  using Voice = platform::Shared<AudioSourceState>;

  float Volume() const { return _volume; }
  bool Pause() const { return _pause; }
  bool Mute() const { return _mute; }
  bool Loop() const { return _loop; }
  void SetVolume(float volume);
  void SetPause(bool pause);
  void SetMute(bool mute);
  void SetLoop(bool loop);
  // Applies the group's settings to a new voice.
  void SetSetting(AudioSourceState& audioSourceState, float scaleVolume) const;

  // Includes voices closed since the manager's last OnFrame.
  const std::vector<Voice>& PlayingAudioStateList() const { return _playingAudioStateList; }

  Voice GetAudioSourceStateByPlayerNumber(int playerNumber) const;  // may be null
  bool IsAudioPlaying(int playNumber) const;  // also true while its clip loads
  void SetStateChangeEvent(int playNumber, StateCallback stateChangeEvent);
  void SetLoopByPlayerNumber(int playNumber, bool loop);
  void FadeOutAudio(int playNumber, float fadeOut, bool fadeOutAutoStop);
  void FadeOutAudioByPlayerNumber(int playNumber, float fadeOut, bool fadeOutAutoStop);
  bool FadeOutAudioPlaying(int playNumber, float fadeOut, bool fadeOutAutoStop);  // always false
  void FadeInAudio(int playNumber, float fadeIn);
  void FadeInAudioByPlayerNumber(int playNumber, float fadeIn) { FadeInAudio(playNumber, fadeIn); }

  Voice GetAudioSourceStateByPath(int audioTrack) const;
  int PlayingAudioByTrackNumber(int audioTrack) const;  // how many are sounding
  void FadeOutBySoundTrack(int audioTrack, float fadeTime, bool fadeOutAutoStop);
  void FadeOutBySoundTrackIgnore0(int audioTrack, float fadeTime, bool fadeOutAutoStop);
  void FadeInBySoundTrack(int audioTrack, float fadeTime);

  Voice GetAudioSourceStateByPath(std::string_view clipPath) const;
  void FadeOutAudioByPath(std::string_view clipPath, float fadeOut, bool fadeOutAutoStop);
  void FadeInAudioByPath(std::string_view clipPath, float fadeIn);

  void FadeOutAllAudio(float fadeOut, bool fadeOutAutoStop);
  void FadeInAllAudio(float fadeIn);

 private:
  friend class AudioManager;
  friend void Describe(platform::Describer<AudioGroup>);
  template <class F>
  void Each(F act) const {  // listeners may add voices, or empty the list
    for (auto i = _playingAudioStateList.size(); i-- > 0;)
      if (i < _playingAudioStateList.size()) act(*Voice(_playingAudioStateList[i]));
  }
  template <class F>
  Voice Newest(F matches) const;

  float _volume = 1;
  bool _pause = false, _mute = false, _loop = false;
  std::vector<Voice> _playingAudioStateList;
};

}  // namespace TolvekAmbrel::Audio
