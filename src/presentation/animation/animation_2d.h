// The flip-book player, and the manager that advances all players in one pass, each by at most one frame.
// Callbacks may play, stop and destroy the player.
#pragma once

#include "base/delegate.h"
#include "platform/scene/singleton.h"
#include "presentation/animation/syncers.h"

namespace RazavOvudodaze2V {

class AnimationManager;

class Animation2D : public platform::Component {
 public:
  using Package = platform::Shared<ClipPackage>;

  // What shows the frames; for a scene object, its first component with a syncer.
  platform::Ref<platform::Object> target;
  Clip animation;  // the playing clip; before that, the one that `autoPlay` starts
  bool autoPlay = false;
  bool AdjustBorder = false;  // the target takes each frame's size
  std::vector<Clip> animations;
  std::vector<Package> packages;

  platform::Delegate<void(Clip clip)> OnPlayAnimation;
  platform::Delegate<void(Clip clip, int frameIndex)> OnFrameSync;
  platform::Delegate<void(const AnimationClipEventData& event)> OnEvent;

  void Play(std::string_view animName);  // an unknown name is only logged
  void Play(Clip clipData);  // throws for null
  void Stop();
  void Pause();
  void Resume();
  bool IsPlaying() const { return isPlaying_; }  // also true while paused; no callback reports the end
  bool IsPaused() const { return isPaused; }
  void SetPaused(bool paused) { paused ? Pause() : Resume(); }

  float GetSpeed() const { return Speed; }
  void SetSpeed(float speed);
  void SetIgnoreScale(bool ignore);  // true: advances in fixed steps, not frames
  FilpDirection Flip() const { return flip; }
  void SetFlip(FilpDirection value);
  int CurrentFrameIndex() const { return currentFrameIndex; }
  void SetCurrentFrameIndex(int index);

  int Count() const { return int(animations.size()); }
  Clip Item(int index) const { return animations.empty() ? nullptr : animations.at(std::size_t(index)); }
  Clip GetClip(std::string_view name) const { return FindClip(animations, name); }

  // Removing the playing clip stops the player.
  void AddClip(Clip clip);
  void AddClips(std::vector<Clip> clips);
  void RemoveClip(Clip clip);  // its first entry
  void RemoveClip(std::string_view animName);  // the last of that name
  void RemoveClips(std::vector<Clip> clips);
  void RemoveClips(const std::vector<std::string>& names);
  void AddPackage(Package package);
  void AddAnimations(Package package);  // adds only its clips
  void RemovePackage(Package package);
  void RemoveAllPackage();
  void ClearAll();

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override { Stop(); }
  void OnAnimated() override;

 protected:
  virtual void SetTargetFrameData(int frameIndex);
  virtual void OnPlayCompleted() { Stop(); }

 private:
  friend class AnimationManager;
  friend void Describe(platform::Describer<Animation2D>);
  static constexpr std::size_t kNotAdvanced = ~std::size_t(0);
  static inline int idCache = 0;

  void ListAuthoredClips();
  void NextFrame();
  void NextPingPongFrame();
  void Register();
  void Unregister();
  void SpawnSyncer();
  void RecycleSyncer();
  void RemoveClipsOf(const Package& package);

  platform::Ref<AnimationManager> animationManager;  // null while nothing advances the player
  std::size_t clock_ = kNotAdvanced;  // index in the manager's lists
  platform::Shared<AnimtionSyncer> syncer;
  int id = 0;
  bool listed_ = false;
  bool isPlaying_ = false, isPaused = false, isForward = true, IgnoreSacle = false;
  float Speed = 1;
  float currentFrameTime = 0;  // outdated while `animationManager` is set: the clock counts
  float frameInternal = 1;
  int currentFrameIndex = 0, currentClipFrameCount = 0, lastSetFrameIndex = -1;
  FilpDirection flip = FilpDirection::Disable;
};

class AnimationManager : public OvoSingleton<AnimationManager> {
 public:
  void AddAnimation(Animation2D& player);  // advances it from the next pass on
  void RemoveAnimation(Animation2D& player);  // stops advancing it at once

  // Replaces any pool that the type has.
  void RegistSyncer(const platform::Type& targetType, platform::Shared<ISyncerPool> pool);
  template <class Target, class Syncer>
  void RegistSyncer() {
    RegistSyncer(platform::TypeOf<Target>(), platform::Make<SyncerPool<Syncer>>());
  }
  platform::Shared<AnimtionSyncer> SpawnSyncer(const platform::Type& targetType);  // logs an unknown type
  static void Recycle(platform::Shared<AnimtionSyncer> syncer);

  void Init() override;
  void OnFrame() override;
  void OnFixedStep() override;

 private:
  friend class Animation2D;
  struct Clock {
    // None marks a removed player's entry, dropped before the next pass.
    enum class Pass : std::uint8_t { None, Frame, FixedStep };
    float time, speed, interval;
    Pass pass;
  };
  struct Pool {
    const platform::Type* target;
    platform::Shared<ISyncerPool> syncers;
  };
  static Clock ClockOf(const Animation2D& player, float time);
  ISyncerPool* FindPool(const platform::Type* targetType) const;
  void Advance(Clock::Pass pass, float dt);
  void CloseHoles();

  std::vector<Clock> clocks_;
  std::vector<platform::Ref<Animation2D>> animations;  // indexed like `clocks_`
  bool holes_ = false, anyFixed_ = false;
  std::vector<Pool> pools;
};

}  // namespace RazavOvudodaze2V
