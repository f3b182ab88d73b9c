#include "ui/components/small_behaviours.h"

#include "assets/asseter_ex.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/assets/missing_file.h"
#include "platform/gpu/particles.h"
#include "platform/gpu/sprite_atlas.h"
#include "platform/scene/time.h"

using namespace platform;

void AnimationTimeSync::OnCreate() {
  if (!_animation) _animation = object->Get<Animation>();
  if (!_animation || _animation->clips.empty()) return;
  if (_playAnimationName.empty() && _animation->clips.back())
    _playAnimationName = _animation->clips.back()->name;
  _currentAnimationState = _animation->State(_playAnimationName);
}

// Sets the time again late in the frame: before, the animation may start over or add this frame's time.
void AnimationTimeSync::OnLateFrame() {
  if (justEnabled_) OnEnable();
  justEnabled_ = false;
}

void AnimationTimeSync::OnEnable() {
  justEnabled_ = true;
  if (_currentAnimationState) _currentAnimationState->time = Time::Now();
}

void RunTimeDestory::OnCreate() { AsseterEx::Destroy(object); }

void RealParticleSystem::IgoreTimeScale() {
  for (const Ref<ParticleSystem>& particles : object->GetInChildren<ParticleSystem>())
    particles->unscaledTime = true;
}

void SpriteAtlasBinding::OnEnable() { onFileMissing += {this, &SpriteAtlasBinding::OnFileMissing}; }
void SpriteAtlasBinding::OnDisable() { onFileMissing -= {this, &SpriteAtlasBinding::OnFileMissing}; }

void SpriteAtlasBinding::OnFileMissing(const Type& wanted, std::string_view path) {
  if (wanted.Is(TypeOf<Sprite>()) || wanted.Is(TypeOf<SpriteAtlas>())) LogError(path);
}

DESCRIBE(AnimationTimeSync, Component) { FIELDS(_animation, _playAnimationName); }
DESCRIBE(RunTimeDestory, Component) {}
DESCRIBE(RealParticleSystem, Component) { METHODS(IgoreTimeScale); }
DESCRIBE(SpriteAtlasBinding, Component) {}
DESCRIBE(UObjectArray, Component) { FIELDS(value); }
DESCRIBE(DrawGizmos, Component) {
  FIELDS(m_Transform, m_Radius, m_Theta, m_Color);
  RANGE(m_Theta, 1e-4, 1e9);
}
DESCRIBE(ReloadLayoutOnExitGame, Component) {}
DESCRIBE(YobrelCheckComponent, Component) {}
