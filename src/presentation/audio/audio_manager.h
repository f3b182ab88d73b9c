// Plays music and sounds by asset path. Music loops, and a new piece replaces the old; a sound plays once,
// and replaces others on its track, unless that is 0. Every start returns a play number at once, even before
// the clip is loaded; -1 when sounds are paused. Clips are cached while they are used. Fades go by game time.
#pragma once

#include <map>

#include "core/object_pool.h"
#include "platform/scene/singleton.h"
#include "presentation/audio/audio_group.h"

namespace TolvekAmbrel::Audio {

class AudioGroupView : public platform::Component {  // shows a group to whoever inspects the scene
 public:
  std::string _groupName;
  platform::Shared<AudioGroup> _audioGroup;

  void Init(std::string name, platform::Shared<AudioGroup> group);
};

class AudioManager : public Misc::SingletonManager<AudioManager> {
 public:
  using Path = std::string_view;
  using Delivery = platform::Delegate<void(platform::Shared<platform::AudioClip> clip, std::int64_t bindId)>;
  static constexpr int OneCheckUnloadNumber = 2;  // cached clips checked for unloading at each new one
  static constexpr int MusicSoundTrack = -1;

  // Set by the game's LoadRegister. While LoadAudioClipEvent is empty, requests for uncached clips throw.
  static inline platform::Delegate<void(Path clipPath, platform::Ref<platform::Object> holder, Delivery done)>
      LoadAudioClipEvent;
  static inline platform::Delegate<bool(std::int64_t bindId)> UnLoadAudioClipEvent;
  static void Release();

  int AudioClipMaxNumber = 1;  // with so many played clips cached, a new one drops old ones

  const platform::Shared<AudioGroup>& MusicGroup() const { return _musicGroup; }
  const platform::Shared<AudioGroup>& SoundGroup() const { return _soundGroup; }
  float MusicVolume() const { return _musicGroup->Volume(); }
  float SoundVolume() const { return _soundGroup->Volume(); }
  bool MusicPause() const { return _musicGroup->Pause(); }
  bool SoundPause() const { return _soundGroup->Pause(); }
  bool MusicMute() const { return _musicGroup->Mute(); }
  bool SoundMute() const { return _soundGroup->Mute(); }
  void SetMusicVolume(float volume) { _musicGroup->SetVolume(volume); }
  void SetSoundVolume(float volume) { _soundGroup->SetVolume(volume); }
  void SetMusicPause(bool pause) { _musicGroup->SetPause(pause); }
  void SetSoundPause(bool pause) { _soundGroup->SetPause(pause); }
  void SetMusicMute(bool mute) { _musicGroup->SetMute(mute); }
  void SetSoundMute(bool mute) { _soundGroup->SetMute(mute); }

  // CrossFade: the old fades out while the new fades in. FadeIn: the old stops at once.
  int PlayMusic(Path clipPath, float volume);
  int CrossFadeMusic(Path clipPath, float volume, float fadeTime);
  int FadeInMusic(Path clipPath, float volume, float fadeTime);
  int PlaySound(Path clipPath, int soundTrack, float volume);
  int CrossFadeSound(Path clipPath, int soundTrack, float volume, float fadeTime);
  int FadeInSound(Path clipPath, int soundTrack, float volume, float fadeTime);
  int CrossFadeSoundByAudioSource(platform::AudioSource& audioSource, Path clipPath, int soundTrack,
                                  float volume, float fadeTime);  // loops when that source does

  void FadeOutMusic(float fadeOut, bool fadeOutAutoStop);
  void FadeInMusic(float fadeIn);
  void FadeOutSoundBySoundTrack(int soundTrack, float fadeOut);
  void FadeOutAllSound(float fadeOut);
  void FadeOutSoundByPath(Path clipPath, float fadeOut, bool fadeOutAutoStop);
  void FadeInSoundByPath(Path clipPath, float fadeIn);
  void FadeOutSoundByPlayNumber(int playNumber, float fadeOut, bool fadeOutAutoStop);
  void FadeInSoundByPlayNumber(int playNumber, float fadeIn);
  void SetLoopSoundByPlayNumber(int playNumber, bool loop);
  void SetSoundStateChangeEvent(int playNumber, StateCallback stateChangeEvent);
  void SetMusicStateChangeEvent(int playNumber, StateCallback stateChangeEvent);

  bool IsMusicPlaying() const;  // false while it loads
  bool IsSoundPlaying(int playNumber) const;  // true while it loads
  int GetSoundPlayingNumber(int soundTrack) const;

  void LoadAudioClip(Path clipPath);  // and keeps it until UnLoadAudioClip
  void UnLoadAudioClip(Path clipPath);

  void Init() override;
  void Dispose() override;  // drops the voices without calling their listeners
  void OnFrame() override;

 private:
  using Voice = AudioGroup::Voice;
  using Entry = platform::Shared<AudioClipAsset>;

  int SpawnAudio(AudioGroup& group, Path clipPath, int soundTrack, float scaleVolume, float fadeIn);
  int StartAudio(AudioGroup& group, const Voice& voice, Path clipPath, int soundTrack, float scaleVolume,
                 float fadeIn);
  static void LoadAudioAssetAndPlay(const Voice& voice);
  Voice SpawnAudioSourceState();
  void DeSpawnAudioSourceState(const Voice& voice);
  void UpdateAllAudioState(AudioGroup& group, float dt);

  Entry SpawnAudioClipAsset(Path clipPath, bool addQueue);
  void DequeueSwpanAudioClipAsset();
  void DeSwpanAudioClipAsset(Entry entry);

  std::map<std::string, Entry, std::less<>> _audioClipAssetPool;
  std::vector<Entry> _audioClipAssetQueue;  // clips cached by playing, oldest first
  const platform::Shared<AudioGroup> _musicGroup = platform::Make<AudioGroup>();
  const platform::Shared<AudioGroup> _soundGroup = platform::Make<AudioGroup>();
  TolvekCore::FreeList<AudioSourceState> _audioStatePool;
};

}  // namespace TolvekAmbrel::Audio
