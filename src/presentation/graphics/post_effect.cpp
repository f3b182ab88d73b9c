#include "presentation/graphics/post_effect.h"

#include <algorithm>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/stable_sort.h"
#include "platform/gpu/shader_bridge.h"
#include "presentation/graphics/graphics_manager.h"

using platform::Camera, platform::Ref, platform::SceneObject, platform::Shared;
using TolvekAmbrel::Graphic::IGMPostEffectComponent;
using TolvekAmbrel::Graphics::GraphicsManager;
using Picture = EffectBase::Picture;

// ---- one effect ----

const Picture& SpareTexture::Like(const platform::Texture& picture, int shrink) {
  const int width = std::max(picture.Width() / shrink, 1), height = std::max(picture.Height() / shrink, 1);
  if (!texture_ || texture_->Width() != width || texture_->Height() != height ||
      texture_->Colors() != picture.Colors()) {
    texture_ = platform::Temporary(width, height, false, picture.Colors());
  }
  return texture_;
}

Shared<platform::Material> EffectBase::NewMaterial(std::string_view shader) {
  const Shared<platform::Shader> found = TolvekBridge::ShaderBridge::Find(shader);
  return found ? platform::Make<platform::Material>(found) : nullptr;
}

void EffectBase::OnAwake() {
  if (const platform::Type* type = platform::FindType(*this)) Name = type->Name();
}

void EffectBase::OnEnable() {
  if (!SingletonCameraMode)
    return WaitConditionWhenDo(*this, GraphicsManager::IsInit, {this, &EffectBase::JoinChain});
  if (!targerCamera) targerCamera = object->Get<Camera>();
  if (!renderScript) FindOrAddRelay(RelayPlace());
  UseRelay();
  init();
  isInit = true;
}

void EffectBase::JoinChain() {
  if (!IsRunning() || isInit) return;  // disabled, or in the chain already
  init();
  GraphicsManager::Instance()->AddPostEffectComponent(this);
  isInit = true;
}

void EffectBase::OnDisable() {
  isInit = false;
  // SingletonCameraMode may have changed since OnEnable, so it leaves both the relay and the chain.
  if (SingletonCameraMode && !renderScript) renderScript = FindRelay(RelayPlace());
  if (renderScript) renderScript->SetEnabled(false);
  const Ref<GraphicsManager> manager = GraphicsManager::Instance();
  if (manager && (!SingletonCameraMode || std::ranges::count(manager->peclist, Ref<EffectBase>(this))))
    manager->RemovePostEffectComponent(this);
}

void EffectBase::RenderImage(const Picture& src, const Picture& dst) {
  if (std::exchange(_RenderLevel, RenderLevel) != RenderLevel && GraphicsManager::Instance())
    GraphicsManager::Instance()->SortEffectComponents();
  if (renderMat && renderMat->GetShader()) render(src, dst);
}

// ---- by itself on one camera ----

SceneObject& EffectBase::RelayPlace() const { return targerCamera ? *targerCamera->object : *object; }

Ref<EffectSingleTonMode> EffectBase::FindRelay(SceneObject& place) const {
  const Ref<EffectSingleTonMode> first = place.Get<EffectSingleTonMode>();
  return first && first->Name == Name ? first : nullptr;
}

void EffectBase::FindOrAddRelay(SceneObject& place) {
  renderScript = FindRelay(place);
  if (!renderScript) renderScript = place.Add<EffectSingleTonMode>();
  renderScript->Name = Name;
}

// Effects of one name share a relay. It draws the first, and another only once that is disabled or destroyed.
void EffectBase::UseRelay() {
  if (!renderScript->Effect || !renderScript->Effect->IsRunning()) renderScript->Effect = this;
  renderScript->SetEnabled(renderScript->Effect->IsRunning());
}

void EffectBase::SetTargetCamera(Ref<Camera> cam) {
  if (!SingletonCameraMode) return;
  SceneObject& place = *cam->object;
  targerCamera = cam;
  if (!renderScript || (renderScript->object != &place && renderScript->Name == Name)) {
    platform::DestroyNow(renderScript);
    FindOrAddRelay(place);
  }
  UseRelay();
}

void EffectSingleTonMode::RenderImage(const Picture& src, const Picture& dest) {
  if (Effect) Effect->RenderImage(src, dest);
}

DESCRIBE(EffectBase, TolvekAmbrel::App::OvoSwitch) {
  INTERFACES(IGMPostEffectComponent);
  FIELDS(SingletonCameraMode, targerCamera, RenderLevel, renderMat);
  LOCALS(renderScript, isInit, Name);
  PROPERTY(ScriptName, ScriptName);
  PROPERTY(Level, Level);
  PROPERTY(IsActive, IsActive);
  METHODS(SetTargetCamera);
}
DESCRIBE(EffectSingleTonMode, platform::Component) {
  INTERFACES(platform::ImageEffect);
  FIELDS(Effect, Name);
}

namespace TolvekAmbrel::Graphic {
DESCRIBE(IGMPostEffectComponent) {}
}  // namespace TolvekAmbrel::Graphic

namespace TolvekAmbrel::Graphics {

// ---- the manager's list ----

void GraphicsManager::SetupFinalOutput(Camera& cam) {
  HOTFIX(this, cam);
  PostEffectController = cam.object->Add<Graphics::PostEffectController>();
  PostEffectController->SetEnabled(!_postEffectComponents.empty());
}

void GraphicsManager::AddPostEffectComponent(Ref<IGMPostEffectComponent> component) {
  HOTFIX(this, component);
  const Ref<EffectBase> effect = component.As<EffectBase>();
  if (!effect || effect->SingletonCameraMode) return;
  std::erase(_postEffectComponents, nullptr);
  const auto hasItsName = [&](Ref<EffectBase> other) { return other->ScriptName() == effect->ScriptName(); };
  if (std::ranges::none_of(_postEffectComponents, hasItsName)) _postEffectComponents.push_back(effect);
  SortEffectComponents();
  if (PostEffectController) PostEffectController->SetEnabled(true);
}

void GraphicsManager::RemovePostEffectComponent(Ref<IGMPostEffectComponent> component) {
  HOTFIX(this, component);
  const std::string_view name = component->ScriptName();
  const auto goes = [&](Ref<EffectBase> other) { return !other || other->ScriptName() == name; };
  if (!std::erase_if(_postEffectComponents, goes)) return;
  if (PostEffectController && _postEffectComponents.empty()) PostEffectController->SetEnabled(false);
  SortEffectComponents();
}

void GraphicsManager::SortEffectComponents() {
  HOTFIX(this);
  peclist = _postEffectComponents;
  std::erase(peclist, nullptr);
  TolvekCore::StableSort(peclist, std::greater(), [](Ref<EffectBase> effect) { return effect->Level(); });
}

// ---- the chain ----

void PostEffectController::OnEnable() { ReverseMat = EffectBase::NewMaterial("Hidden/PostEffect/Reverse"); }

// Effects draw to and fro between `src` and a spare picture, the last one into `dest`. A multisampled picture
// is read once and never drawn over: that would mean resolving it again for the next reader.
void PostEffectController::RenderImage(const Picture& src, const Picture& dest) {
  const Ref<GraphicsManager> manager = GraphicsManager::Instance();
  running_.clear();
  if (manager && manager->PostEffectController.Get() == this) {  // else its manager has gone
    const auto isActive = [](Ref<EffectBase> effect) { return effect && effect->IsActive(); };
    std::ranges::copy_if(manager->peclist, std::back_inserter(running_), isActive);
  }
  Picture latest = src, free = running_.size() > 1 ? newrt.Like(*src) : nullptr;
  for (std::size_t i = 0; i < running_.size(); ++i) {
    const Ref<EffectBase> effect = running_[i];
    if (!effect || !effect->IsActive()) continue;
    const bool isLast = i + 1 == running_.size();
    const long draws = platform::deviceCounters.draws;
    platform::Guarded([&] { effect->RenderImage(latest, isLast ? dest : free); }, "post effect");
    if (platform::deviceCounters.draws == draws) continue;
    if (isLast) return;
    std::swap(latest, free);
    if (free->samples > 1 && i + 2 < running_.size()) free = second_.Like(*free);
  }
  platform::Blit(latest, dest);
}

DESCRIBE(PostEffectController, platform::Component) {
  INTERFACES(platform::ImageEffect);
  LOCALS(ReverseMat);
}

}  // namespace TolvekAmbrel::Graphics
