#include "presentation/animation/animation_2d.h"

#include <algorithm>

#include "base/log.h"
#include "platform/scene/scripted_singleton.h"
#include "platform/scene/time.h"

namespace RazavOvudodaze2V {

using platform::Guarded, platform::LogError, platform::Ref, platform::Shared, platform::Type;

// ---- a player's life ----

void Animation2D::OnCreate() {
  id = idCache++;
  AnimationManager::Instance();
  ListAuthoredClips();
}

// Adds the clips set in the scene. This must precede any change of packages, which may come before OnCreate.
void Animation2D::ListAuthoredClips() {
  if (std::exchange(listed_, true)) return;
  if (animation && !std::ranges::count(animations, animation)) animations.push_back(animation);
  for (const Package& package : packages) AddAnimations(package);
}

void Animation2D::OnStart() {
  if (autoPlay && animation) Play(std::string(animation->ClipName));
}

void Animation2D::OnEnable() {
  if (!isPlaying_) return;
  if (!isPaused) Register();
  if (!syncer && animation) SpawnSyncer();
}

void Animation2D::OnDisable() {
  Unregister();
  RecycleSyncer();
}

void Animation2D::OnAnimated() {  // the clock holds copies of some fields
  if (!animationManager) return;
  AnimationManager::Clock& clock = animationManager->clocks_[clock_];
  clock = AnimationManager::ClockOf(*this, clock.time);
  animationManager->anyFixed_ |= IgnoreSacle;
}

void Animation2D::Register() { AnimationManager::Instance()->AddAnimation(*this); }

void Animation2D::Unregister() {
  if (animationManager) animationManager->RemoveAnimation(*this);
}

void Animation2D::SpawnSyncer() {
  if (!target) return;
  const Ref<AnimationManager> manager = AnimationManager::Instance();
  Ref<Object> written = target;
  if (const auto place = target.As<platform::SceneObject>()) {
    const auto components = place->Components();
    const auto found = std::ranges::find_if(
        components, [&](Component* one) { return manager->FindPool(platform::FindType(*one)); });
    if (found != components.end()) written = *found;
  }
  const Type* type = platform::FindType(*written);
  syncer = manager->SpawnSyncer(type ? *type : platform::TypeOf<Object>());
  if (syncer) syncer->SetTarget(written);
}

void Animation2D::RecycleSyncer() { AnimationManager::Recycle(std::exchange(syncer, nullptr)); }

// ---- playing ----

void Animation2D::Play(std::string_view animName) {
  const Clip clip = GetClip(animName);
  clip ? Play(clip) : LogError("未找到动画:" + std::string(animName));
}

void Animation2D::Play(Clip clipData) {
  if (!clipData) throw std::invalid_argument("clipData");
  const Clip previous = std::exchange(animation, clipData);
  isPlaying_ = isForward = true;
  isPaused = false;
  currentFrameIndex = 0;
  currentClipFrameCount = clipData->FrameCount();
  currentFrameTime = 0;
  frameInternal = 1 / float(std::max(clipData->FPS, 1));
  if (IsRunning()) Register();
  if (animationManager) animationManager->clocks_[clock_] = AnimationManager::ClockOf(*this, 0);

  const auto kindOf = [](const ClipData& clip) -> const std::type_info& { return typeid(clip); };
  if (!syncer || !previous || kindOf(*previous) != kindOf(*clipData)) {
    RecycleSyncer();
    SpawnSyncer();
  }
  if (currentClipFrameCount > 0)
    SetTargetFrameData(clipData->WrapMode == WrapMode::Reverse ? currentClipFrameCount - 1 : 0);
  if (OnPlayAnimation) OnPlayAnimation(clipData);
}

void Animation2D::Stop() {
  if (!std::exchange(isPlaying_, false)) return;
  Unregister();
  RecycleSyncer();
  animation = nullptr;
  lastSetFrameIndex = -1;
  isPaused = false;
}

void Animation2D::Pause() {
  if (!isPlaying_) return;
  isPaused = true;
  Unregister();
}

void Animation2D::Resume() {
  if (std::exchange(isPaused, false) && IsRunning()) Register();
}

void Animation2D::NextFrame() {
  if (!animation) return;
  const WrapMode wrap = animation->WrapMode;
  if (wrap == WrapMode::PingPong) return NextPingPongFrame();
  if (wrap != WrapMode::Clamp && wrap != WrapMode::Reverse) return;
  if (++currentFrameIndex >= currentClipFrameCount) {
    if (!animation->LoopMode) return OnPlayCompleted();
    currentFrameIndex = 0;
  }
  SetTargetFrameData(wrap == WrapMode::Reverse ? currentClipFrameCount - 1 - currentFrameIndex
                                               : currentFrameIndex);
}

void Animation2D::NextPingPongFrame() {
  if (isForward) {
    if (currentFrameIndex >= currentClipFrameCount || ++currentFrameIndex == currentClipFrameCount) return;
    isForward = currentFrameIndex != currentClipFrameCount - 1;
  } else {
    if (--currentFrameIndex < 0) return OnPlayCompleted();
    isForward = currentFrameIndex == 0 && animation->LoopMode;
  }
  SetTargetFrameData(currentFrameIndex);
}

void Animation2D::SetTargetFrameData(int frameIndex) {
  const Clip clip = animation;  // a callback may play another
  if (!clip || frameIndex < 0 || frameIndex >= clip->FrameCount()) return;
  lastSetFrameIndex = frameIndex;
  if (const Shared<AnimtionSyncer> writer = syncer) writer->SyncFrame(*clip, frameIndex, AdjustBorder, flip);
  if (OnFrameSync) Guarded([&] { OnFrameSync(clip, frameIndex); });
  if (!OnEvent || !clip) return;
  std::vector<AnimationClipEventData> events;  // allocates only on a frame that has some
  clip->CollectFrameEvents(frameIndex, events);
  for (const AnimationClipEventData& event : events)
    if (OnEvent) Guarded([&] { OnEvent(event); });
}

void Animation2D::SetSpeed(float speed) {
  Speed = speed;
  OnAnimated();
}

void Animation2D::SetIgnoreScale(bool ignore) {
  IgnoreSacle = ignore;
  OnAnimated();
}

void Animation2D::SetFlip(FilpDirection value) {
  if (std::exchange(flip, value) == value || !syncer || !animation || lastSetFrameIndex < 0) return;
  syncer->SyncFrame(*animation, lastSetFrameIndex, AdjustBorder, flip);
}

void Animation2D::SetCurrentFrameIndex(int index) {
  platform::InRange(index, {-1e9, 1e9}, "CurrentFrameIndex");
  if (std::exchange(currentFrameIndex, index) == index) return;
  // A ping-pong clip turns on reaching an end. Set to an end, it must turn here, or it would stand still or
  // stop.
  if (index == currentClipFrameCount - 1) isForward = false;
  if (index == 0 && animation && animation->LoopMode) isForward = true;
  SetTargetFrameData(index);
}

// ---- its clips ----

void Animation2D::AddClip(Clip clip) {
  if (clip) animations.push_back(std::move(clip));
}

void Animation2D::AddClips(std::vector<Clip> clips) {
  for (Clip& clip : clips) AddClip(std::move(clip));
}

void Animation2D::RemoveClip(Clip clip) {
  if (const auto found = std::ranges::find(animations, clip); found != animations.end())
    animations.erase(found);
  if (clip && clip == animation) Stop();
}

void Animation2D::RemoveClip(std::string_view animName) {
  for (auto i = std::ssize(animations); i-- > 0;) {
    const Clip clip = animations[std::size_t(i)];
    if (clip && clip->ClipName != animName) continue;
    animations.erase(animations.begin() + i);
    if (!clip) continue;
    if (clip == animation) Stop();
    return;
  }
}

void Animation2D::RemoveClips(std::vector<Clip> clips) {
  for (const Clip& clip : clips) RemoveClip(clip);
}

void Animation2D::RemoveClips(const std::vector<std::string>& names) {
  for (const std::string& name : names) RemoveClip(name);
}

void Animation2D::AddPackage(Package package) {
  ListAuthoredClips();
  if (package) packages.push_back(package);
  AddAnimations(package);
}

void Animation2D::AddAnimations(Package package) {
  if (package) AddClips(package->clips);
}

void Animation2D::RemoveClipsOf(const Package& package) {
  if (package) RemoveClips(std::vector<Clip>(package->clips.rbegin(), package->clips.rend()));
}

void Animation2D::RemovePackage(Package package) {
  ListAuthoredClips();
  if (const auto found = std::ranges::find(packages, package); found != packages.end()) packages.erase(found);
  RemoveClipsOf(package);
}

void Animation2D::RemoveAllPackage() {
  ListAuthoredClips();
  for (; !packages.empty(); packages.pop_back()) RemoveClipsOf(packages.back());
}

void Animation2D::ClearAll() {
  Stop();
  packages.clear();
  animations.clear();
}

// ---- the manager ----

void AnimationManager::Init() {
  for (const SyncerKind& kind : SyncerKind::All()) RegistSyncer(*kind.target, kind.makePool());
}

AnimationManager::Clock AnimationManager::ClockOf(const Animation2D& player, float time) {
  return {time, player.Speed, player.frameInternal,
          player.IgnoreSacle ? Clock::Pass::FixedStep : Clock::Pass::Frame};
}

void AnimationManager::AddAnimation(Animation2D& player) {
  if (player.animationManager) return;
  player.animationManager = this;
  player.clock_ = clocks_.size();
  clocks_.push_back(ClockOf(player, player.currentFrameTime));
  animations.push_back(&player);
  anyFixed_ |= player.IgnoreSacle;
}

void AnimationManager::RemoveAnimation(Animation2D& player) {
  if (player.animationManager.Get() != this) return;
  Clock& clock = clocks_[std::exchange(player.clock_, Animation2D::kNotAdvanced)];
  player.animationManager = nullptr;
  player.currentFrameTime = clock.time;
  clock.pass = Clock::Pass::None;
  holes_ = true;
}

void AnimationManager::OnFrame() { Advance(Clock::Pass::Frame, platform::Time::Delta()); }

void AnimationManager::OnFixedStep() {
  if (anyFixed_) Advance(Clock::Pass::FixedStep, platform::Time::kFixedDelta);
}

void AnimationManager::Advance(Clock::Pass pass, float dt) {
  if (std::exchange(holes_, false)) CloseHoles();
  Clock* clocks = clocks_.data();
  for (std::size_t i = 0, count = clocks_.size(); i < count; ++i) {
    Clock& clock = clocks[i];
    if (clock.pass != pass) continue;
    clock.time += clock.speed * dt;
    if (clock.time < clock.interval) [[likely]]
      continue;
    clock.time = 0;
    if (Animation2D* player = animations[i].Get()) Guarded([&] { player->NextFrame(); });
    clocks = clocks_.data();  // a callback may have grown `clocks_`
  }
}

void AnimationManager::CloseHoles() {
  std::size_t kept = 0;
  anyFixed_ = false;
  for (std::size_t i = 0; i < clocks_.size(); ++i) {
    if (clocks_[i].pass == Clock::Pass::None || !animations[i]) continue;
    anyFixed_ |= clocks_[i].pass == Clock::Pass::FixedStep;
    if (kept != i) {
      clocks_[kept] = clocks_[i];
      animations[kept] = animations[i];
      animations[kept]->clock_ = kept;
    }
    ++kept;
  }
  clocks_.resize(kept);
  animations.resize(kept);
}

ISyncerPool* AnimationManager::FindPool(const Type* targetType) const {
  const auto found = std::ranges::find(pools, targetType, &Pool::target);
  return found == pools.end() ? nullptr : found->syncers.Get();
}

void AnimationManager::RegistSyncer(const Type& targetType, Shared<ISyncerPool> pool) {
  std::erase_if(pools, [&](const Pool& old) { return old.target == &targetType; });
  pools.push_back({&targetType, std::move(pool)});
}

Shared<AnimtionSyncer> AnimationManager::SpawnSyncer(const Type& targetType) {
  if (ISyncerPool* pool = FindPool(&targetType)) return pool->Spawn();
  LogError("未找到属性同步器，类型为:" + std::string(targetType.FullName()));
  for (const Pool& pool : pools) LogError("当前剩余类型:" + std::string(pool.target->FullName()));
  return nullptr;
}

void AnimationManager::Recycle(Shared<AnimtionSyncer> syncer) {
  if (syncer && syncer->pool) syncer->pool->Recycle(syncer);
}

DESCRIBE(Animation2D, platform::Component) {
  FIELDS(target, animation, autoPlay, IgnoreSacle, Speed, AdjustBorder, flip, animations, packages);
  LOCALS(id, OnPlayAnimation, OnFrameSync, OnEvent);
  READ_ONLY(id);
  PROPERTY(IsPlaying, IsPlaying);
  PROPERTY(IsPaused, IsPaused, SetPaused);
  PROPERTY(Flip, Flip, SetFlip);
  PROPERTY(CurrentFrameIndex, CurrentFrameIndex, SetCurrentFrameIndex);
  PROPERTY(Count, Count);
  METHODS(Stop, Pause, Resume, Item, GetClip, AddClip, AddClips, AddPackage, AddAnimations, RemovePackage,
          RemoveAllPackage, ClearAll);
  METHOD("Item", &Animation2D::GetClip);
  METHOD("Play", [](Animation2D& self, std::string_view name) { self.Play(name); });
  METHOD("Play", [](Animation2D& self, Clip clip) { self.Play(clip); });
  METHOD("RemoveClip", [](Animation2D& self, std::string_view name) { self.RemoveClip(name); });
  METHOD("RemoveClip", [](Animation2D& self, Clip clip) { self.RemoveClip(clip); });
  METHOD("RemoveClips", [](Animation2D& self, std::vector<std::string> names) { self.RemoveClips(names); });
  METHOD("RemoveClips", [](Animation2D& self, std::vector<Clip> clips) { self.RemoveClips(clips); });
}

DESCRIBE(AnimationManager, platform::Component) { DescribeSingleton(d); }

}  // namespace RazavOvudodaze2V
