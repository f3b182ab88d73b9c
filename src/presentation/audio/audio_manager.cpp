/*
 * Starts, fades and ends voices in two groups, music and sound, and caches clips by path. A start
 * first fades out what its track holds, then takes a voice from the pool or makes one, ties it to
 * a cache entry and plays it. If the entry has no clip yet, LoadAudioClipEvent is asked and the
 * voice plays on delivery. OnFrame moves the voices on and returns ended ones to the pool.
 * Listeners and loader events run game code in the middle of these steps, so several of them check
 * again afterwards what still exists.
 */
#include "presentation/audio/audio_manager.h"

#include "base/hotfix.h"
#include "platform/scene/scripted_singleton.h"
#include "platform/scene/time.h"

namespace TolvekAmbrel::Audio {

using platform::AudioClip, platform::AudioSource, platform::Make, platform::Ref, platform::Shared;

namespace {

// Does nothing once Release has cleared the event, so a delivery that comes late can still call
// it.
void Unbind(std::int64_t bindId) {
  if (AudioManager::UnLoadAudioClipEvent) AudioManager::UnLoadAudioClipEvent(bindId);
}

// Throws before the loader is reached if there is none. LoadAudioAssetAndPlay catches this to stop
// its voice, then passes it on.
void Request(const Shared<AudioClipAsset>& entry, AudioManager::Delivery done) {
  if (!AudioManager::LoadAudioClipEvent) throw std::logic_error("AudioManager has no LoadAudioClipEvent");
  AudioManager::LoadAudioClipEvent(entry->ClipPath, entry.Get(), std::move(done));
}

}  // namespace

void AudioGroupView::Init(std::string name, Shared<AudioGroup> group) {
  _groupName = std::move(name);
  _audioGroup = std::move(group);
}

// ---- life ----

void AudioManager::Init() {
  HOTFIX(this);
  _musicGroup->SetLoop(true);
  _soundGroup->SetLoop(false);
  // Each child is looked up by name first, so a second Init adds no second view.
  for (const auto& [name, group] : {std::pair{"MusicGroup", _musicGroup}, {"SoundGroup", _soundGroup}})
    if (!object->Child(name))
      platform::SceneObject::Create(name, object)->Add<AudioGroupView>()->Init(name, group);
}

void AudioManager::Release() {
  HOTFIX();
  LoadAudioClipEvent = nullptr;
  UnLoadAudioClipEvent = nullptr;
}

// Release clears static events, so after this requests for uncached clips throw until the events
// are set again.
void AudioManager::Dispose() {
  HOTFIX(this);
  Release();
  _musicGroup->_playingAudioStateList.clear();
  _soundGroup->_playingAudioStateList.clear();
}

void AudioManager::OnFrame() {
  const float dt = platform::Time::Delta();
  UpdateAllAudioState(*_musicGroup, dt);
  UpdateAllAudioState(*_soundGroup, dt);
}

void AudioManager::UpdateAllAudioState(AudioGroup& group, float dt) {
  group.Each([dt](AudioSourceState& voice) { voice.Update(dt); });
  std::vector<Voice>& voices = group._playingAudioStateList;
  // Runs backwards so that an erase moves only voices already checked. With voices 0 to 3, of
  // which 1 and 3 have ended, it erases 3, keeps 2, erases 1 and keeps 0.
  for (auto i = std::ssize(voices); i-- > 0;) {
    const auto place = voices.begin() + i;
    if ((*place)->IsValid()) continue;
    // Must come before the erase: the argument refers to the list's own element, which the erase
    // overwrites or destroys.
    DeSpawnAudioSourceState(*place);
    voices.erase(place);
  }
}

// ---- starting ----

int AudioManager::PlayMusic(Path clipPath, float volume) {
  HOTFIX(this, clipPath, volume);
  return CrossFadeMusic(clipPath, volume, 0);
}

int AudioManager::CrossFadeMusic(Path clipPath, float volume, float fadeTime) {
  HOTFIX(this, clipPath, volume, fadeTime);
  // The old piece fades before the new voice joins the group; both are on MusicSoundTrack, so the
  // other order would fade the new one too. While music is paused the old piece gets a fade of 0
  // and the new one keeps fadeTime. Unlike a sound, music can be started during a pause.
  _musicGroup->FadeOutBySoundTrack(MusicSoundTrack, MusicPause() ? 0 : fadeTime, true);
  return SpawnAudio(*_musicGroup, clipPath, MusicSoundTrack, volume, fadeTime);
}

int AudioManager::FadeInMusic(Path clipPath, float volume, float fadeTime) {
  HOTFIX(this, clipPath, volume, fadeTime);
  _musicGroup->FadeOutBySoundTrack(MusicSoundTrack, 0, true);
  return SpawnAudio(*_musicGroup, clipPath, MusicSoundTrack, volume, fadeTime);
}

int AudioManager::PlaySound(Path clipPath, int soundTrack, float volume) {
  HOTFIX(this, clipPath, soundTrack, volume);
  return CrossFadeSound(clipPath, soundTrack, volume, 0);
}

int AudioManager::CrossFadeSound(Path clipPath, int soundTrack, float volume, float fadeTime) {
  HOTFIX(this, clipPath, soundTrack, volume, fadeTime);
  // Tested before anything changes, so a refused sound leaves those already on its track as they
  // are.
  if (SoundPause()) return -1;
  _soundGroup->FadeOutBySoundTrackIgnore0(soundTrack, fadeTime, true);
  return SpawnAudio(*_soundGroup, clipPath, soundTrack, volume, fadeTime);
}

int AudioManager::FadeInSound(Path clipPath, int soundTrack, float volume, float fadeTime) {
  HOTFIX(this, clipPath, soundTrack, volume, fadeTime);
  if (SoundPause()) return -1;
  _soundGroup->FadeOutBySoundTrackIgnore0(soundTrack, 0, true);
  return SpawnAudio(*_soundGroup, clipPath, soundTrack, volume, fadeTime);
}

int AudioManager::CrossFadeSoundByAudioSource(AudioSource& audioSource, Path clipPath, int soundTrack,
                                              float volume, float fadeTime) {
  HOTFIX(this, audioSource, clipPath, soundTrack, volume, fadeTime);
  if (SoundPause()) return -1;
  const Voice voice = Make<AudioSourceState>(&audioSource);
  // Keeps the voice out of the pool, from which SpawnAudioSourceState would hand the caller's
  // source to some other sound.
  voice->Inner = false;
  _soundGroup->FadeOutBySoundTrackIgnore0(soundTrack, fadeTime, true);
  // Runs before StartAudio lists the new voice, which is on the same source and would otherwise be
  // stopped as well.
  _soundGroup->Each([&](AudioSourceState& other) {  // a voice still on this source would stop the new sound
    if (other._audioSource == voice->_audioSource) other.Stop();
  });
  if (!Id()) return -1;  // a stopped voice's listener has destroyed the manager
  const int playNumber = StartAudio(*_soundGroup, voice, clipPath, soundTrack, volume, fadeTime);
  voice->Loop = audioSource.loop;
  return playNumber;
}

int AudioManager::SpawnAudio(AudioGroup& group, Path clipPath, int soundTrack, float scaleVolume,
                             float fadeIn) {
  if (!Id()) return -1;  // a stopped voice's listener has destroyed the manager
  return StartAudio(group, SpawnAudioSourceState(), clipPath, soundTrack, scaleVolume, fadeIn);
}

int AudioManager::StartAudio(AudioGroup& group, const Voice& voice, Path clipPath, int soundTrack,
                             float scaleVolume, float fadeIn) {
  voice->Open(fadeIn);
  voice->AudioTrack = soundTrack;
  voice->SetAudioClipAsset(SpawnAudioClipAsset(clipPath, true));
  group.SetSetting(*voice, scaleVolume);
  // Listed before its clip is there, so that fades and queries by play number also reach a voice
  // that is still loading.
  group._playingAudioStateList.push_back(voice);
  // Read before playing or loading, as either can call game code; the caller gets the number of
  // this start whatever happens to the voice then.
  const int playNumber = voice->PlayNumber();
  voice->GetAudioClipAsset()->AudioClip ? voice->PlayClip() : LoadAudioAssetAndPlay(voice);
  return playNumber;
}

// Asks for the clip and plays the voice once it is delivered, which may be within this call or
// many frames later. The play number is kept with the request to tell whether the voice still
// serves the same start.
void AudioManager::LoadAudioAssetAndPlay(const Voice& voice) {
  const auto delivered = [waiting = Ref<AudioSourceState>(voice), number = voice->PlayNumber()](
                             Shared<AudioClip> clip, std::int64_t bindId) {
    // Voices are reused. If the request was made under number 7 and the voice now has 8, the clip
    // belongs to a sound that is over, so its bind id goes straight back.
    if (!waiting || waiting->PlayNumber() != number) return Unbind(bindId);
    if (!clip) return waiting->Stop();
    AudioClipAsset& entry = *waiting->GetAudioClipAsset();
    // Two voices can ask for the same path before either clip arrives. If bind ids 5 and 6 are
    // delivered in turn, the entry keeps 5 and gives 6 back, so it never holds more than one.
    if (entry.AudioClip) {
      Unbind(bindId);
    } else {
      entry.AudioClip = clip;
      entry.BindId = bindId;
    }
    // Checked again because Unbind runs the game's event, which may have destroyed the voice.
    if (waiting) waiting->PlayClip();
  };
  // Set before Request, since a loader may answer inside the call and the voice would then be
  // marked as waiting after PlayClip.
  voice->awaitsClip_ = true;
  try {
    // A copy of the handle keeps the entry alive through the call, even if an immediate answer
    // makes the voice let go of it.
    Request(Entry(voice->GetAudioClipAsset()), delivered);
  } catch (...) {
    voice->Stop();  // no answer will come
    throw;
  }
}

// Pooled voices without a source are thrown away on the way to one that has it. Only when the pool
// is empty is a new AudioSource added to the manager's object.
AudioManager::Voice AudioManager::SpawnAudioSourceState() {
  while (Voice voice = _audioStatePool.Take())
    if (voice->_audioSource) return voice;  // null: a listener or script has destroyed it
  return Make<AudioSourceState>(object->Add<AudioSource>());
}

void AudioManager::DeSpawnAudioSourceState(const Voice& voice) {
  if (voice->Inner) _audioStatePool.Give(voice);
}

// ---- controlling ----

void AudioManager::FadeOutMusic(float fadeOut, bool fadeOutAutoStop) {
  HOTFIX(this, fadeOut, fadeOutAutoStop);
  _musicGroup->FadeOutAllAudio(fadeOut, fadeOutAutoStop);
}

void AudioManager::FadeInMusic(float fadeIn) {
  HOTFIX(this, fadeIn);
  // This overload starts nothing; it works on the voices the group already has.
  _musicGroup->FadeInAllAudio(fadeIn);
}

void AudioManager::FadeOutSoundBySoundTrack(int soundTrack, float fadeOut) {
  HOTFIX(this, soundTrack, fadeOut);
  // Not the Ignore0 form used when a sound starts: here 0 is a track like the others, and passing
  // it fades the sounds on it.
  _soundGroup->FadeOutBySoundTrack(soundTrack, fadeOut, true);
}

void AudioManager::FadeOutAllSound(float fadeOut) {
  HOTFIX(this, fadeOut);
  _soundGroup->FadeOutAllAudio(fadeOut, true);
}

void AudioManager::FadeOutSoundByPath(Path clipPath, float fadeOut, bool fadeOutAutoStop) {
  HOTFIX(this, clipPath, fadeOut, fadeOutAutoStop);
  _soundGroup->FadeOutAudioByPath(clipPath, fadeOut, fadeOutAutoStop);
}

void AudioManager::FadeInSoundByPath(Path clipPath, float fadeIn) {
  HOTFIX(this, clipPath, fadeIn);
  _soundGroup->FadeInAudioByPath(clipPath, fadeIn);
}

void AudioManager::FadeOutSoundByPlayNumber(int playNumber, float fadeOut, bool fadeOutAutoStop) {
  HOTFIX(this, playNumber, fadeOut, fadeOutAutoStop);
  _soundGroup->FadeOutAudio(playNumber, fadeOut, fadeOutAutoStop);
}

void AudioManager::FadeInSoundByPlayNumber(int playNumber, float fadeIn) {
  HOTFIX(this, playNumber, fadeIn);
  _soundGroup->FadeInAudio(playNumber, fadeIn);
}

void AudioManager::SetLoopSoundByPlayNumber(int playNumber, bool loop) {
  HOTFIX(this, playNumber, loop);
  _soundGroup->SetLoopByPlayerNumber(playNumber, loop);
}

void AudioManager::SetSoundStateChangeEvent(int playNumber, StateCallback stateChangeEvent) {
  HOTFIX(this, playNumber, stateChangeEvent);
  // Looks in the sound group alone; a number that came from starting music needs
  // SetMusicStateChangeEvent.
  _soundGroup->SetStateChangeEvent(playNumber, std::move(stateChangeEvent));
}

void AudioManager::SetMusicStateChangeEvent(int playNumber, StateCallback stateChangeEvent) {
  HOTFIX(this, playNumber, stateChangeEvent);
  _musicGroup->SetStateChangeEvent(playNumber, std::move(stateChangeEvent));
}

bool AudioManager::IsMusicPlaying() const {
  HOTFIX(this);
  return _musicGroup->PlayingAudioByTrackNumber(MusicSoundTrack) > 0;
}

bool AudioManager::IsSoundPlaying(int playNumber) const {
  HOTFIX(this, playNumber);
  return _soundGroup->IsAudioPlaying(playNumber);
}

int AudioManager::GetSoundPlayingNumber(int soundTrack) const {
  HOTFIX(this, soundTrack);
  return _soundGroup->PlayingAudioByTrackNumber(soundTrack);
}

// ---- the cache of clips ----

void AudioManager::LoadAudioClip(Path clipPath) {
  HOTFIX(this, clipPath);
  // With addQueue false a new entry stays out of the queue, so later plays can't push it out of
  // the cache.
  const Entry pinned = SpawnAudioClipAsset(clipPath, false);
  // Set before the clip is tested, so that a clip already cached by playing is pinned too.
  pinned->OuterRefing = true;
  if (pinned->AudioClip) return;
  Request(pinned, [entry = Ref<AudioClipAsset>(pinned)](Shared<AudioClip> clip, std::int64_t bindId) {
    // UnLoadAudioClip may have come during the load, or a voice may have brought the clip first.
    // In both cases this delivery isn't needed and its bind id goes back.
    const bool wanted = entry && !entry->AudioClip && (entry->OuterRefing || entry->QueueRefCount > 0);
    if (!wanted) return Unbind(bindId);
    if (clip) {
      entry->AudioClip = clip;
      entry->BindId = bindId;
    } else {
      // A failed load lifts the pin. The entry has no clip, so the next request for its path asks
      // the loader again.
      entry->OuterRefing = false;
    }
  });
}

void AudioManager::UnLoadAudioClip(Path clipPath) {
  HOTFIX(this, clipPath);
  const auto cached = _audioClipAssetPool.find(clipPath);
  if (cached == _audioClipAssetPool.end()) return;
  cached->second->OuterRefing = false;
  // A clip that voices still use stays cached; only the pin is gone.
  if (cached->second->QueueRefCount < 1) DeSwpanAudioClipAsset(cached->second);
}

// Finds or makes the entry of a path. addQueue counts only for a new one: an entry made by
// LoadAudioClip isn't queued when it is played later.
AudioManager::Entry AudioManager::SpawnAudioClipAsset(Path clipPath, bool addQueue) {
  if (const auto cached = _audioClipAssetPool.find(clipPath); cached != _audioClipAssetPool.end())
    return cached->second;
  const Entry entry = Make<AudioClipAsset>();
  entry->ClipPath = clipPath;
  entry->Time = float(platform::Time::Real());
  _audioClipAssetPool.emplace(clipPath, entry);
  if (addQueue) {
    // Makes room before the new entry is queued; nothing uses that entry yet, so it could be
    // dropped itself.
    DequeueSwpanAudioClipAsset();
    _audioClipAssetQueue.push_back(entry);
  }
  return entry;
}

void AudioManager::DequeueSwpanAudioClipAsset() {
  std::vector<Entry>& queue = _audioClipAssetQueue;
  // A limit below 1 counts as 1, which keeps front() off an empty queue. With a limit of 3 and A,
  // B, C queued, A in use, the first pass moves A to the back and the second drops B, leaving C,
  // A. If both passes meet clips in use, the queue grows past the limit. A pinned entry leaves the
  // queue but stays in the pool.
  for (int pass = 0; pass < OneCheckUnloadNumber && std::ssize(queue) >= std::max(AudioClipMaxNumber, 1);
       ++pass) {
    const Entry oldest = queue.front();
    queue.erase(queue.begin());
    if (oldest->QueueRefCount > 0)
      queue.push_back(oldest);
    else if (!oldest->OuterRefing)
      DeSwpanAudioClipAsset(oldest);
  }
}

// Takes the entry by value, because callers pass the pool's own handle and the erase below
// destroys it.
void AudioManager::DeSwpanAudioClipAsset(Entry entry) {
  std::erase(_audioClipAssetQueue, entry);  // left there, it would later drop a newer entry of its path
  _audioClipAssetPool.erase(entry->ClipPath);
  entry->AudioClip = nullptr;
  // The entry lets go of its clip before the loader is told. Setting BindId to 0 means the same id
  // can't be given back twice.
  if (const std::int64_t bindId = std::exchange(entry->BindId, 0)) Unbind(bindId);
}

DESCRIBE(AudioGroupView, platform::Component) {
  LOCALS(_groupName, _audioGroup);
  METHODS(Init);
}

DESCRIBE(AudioManager, platform::Component) {
  DescribeSingleton(d);
  FIELDS(AudioClipMaxNumber);
  STATICS(OneCheckUnloadNumber, MusicSoundTrack, LoadAudioClipEvent, UnLoadAudioClipEvent);
  PROPERTY(MusicGroup, MusicGroup);
  PROPERTY(SoundGroup, SoundGroup);
  PROPERTY(MusicVolume, MusicVolume, SetMusicVolume);
  PROPERTY(SoundVolume, SoundVolume, SetSoundVolume);
  PROPERTY(MusicPause, MusicPause, SetMusicPause);
  PROPERTY(SoundPause, SoundPause, SetSoundPause);
  PROPERTY(MusicMute, MusicMute, SetMusicMute);
  PROPERTY(SoundMute, SoundMute, SetSoundMute);
  METHODS(Release, PlayMusic, CrossFadeMusic, PlaySound, CrossFadeSound, FadeInSound,
          CrossFadeSoundByAudioSource, FadeOutMusic, FadeOutSoundBySoundTrack, FadeOutAllSound,
          FadeOutSoundByPath, FadeInSoundByPath, FadeOutSoundByPlayNumber, FadeInSoundByPlayNumber,
          SetLoopSoundByPlayNumber, SetSoundStateChangeEvent, SetMusicStateChangeEvent, IsMusicPlaying,
          IsSoundPlaying, GetSoundPlayingNumber, LoadAudioClip, UnLoadAudioClip);
  // The name has two overloads, so each is picked by a cast to its exact signature.
  METHOD("FadeInMusic", static_cast<void (AudioManager::*)(float)>(&AudioManager::FadeInMusic));
  METHOD("FadeInMusic",
         static_cast<int (AudioManager::*)(std::string_view, float, float)>(&AudioManager::FadeInMusic));
}

}  // namespace TolvekAmbrel::Audio
