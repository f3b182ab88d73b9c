/*
 * Switches the listed parts of a pooled effect off and on. OnSpawn and OnDeSpawn lead to
 * SetBehaviourEnable, which sets behaviours directly and reaches other components by way of
 * Through, where an adapter is chosen by kind. Switching off covers all listed parts, switching on
 * just those whose default at the same index is true. The lists and their defaults must therefore
 * be kept in the same order.
 */
#include "presentation/effects/effect_runtime.h"

#include "base/methods.h"
#include "platform/gpu/particles.h"

using platform::Component, platform::Ref, platform::SceneObject;

namespace {

struct ParticleSystemRuntime : IComponentRuntimeExpandImpl {
  explicit ParticleSystemRuntime(platform::ParticleSystem& system) : particleSystem(system) {}
  bool Enabled() override { return true; }
  void Resume() override { particleSystem.Play(); }
  void Pause() override {
    // Stop ends the emission; Clear also removes the particles already out, so none are left over
    // for the next use.
    particleSystem.Clear();
    particleSystem.Stop();
  }
  platform::ParticleSystem& particleSystem;
};

struct RendererRuntime : IComponentRuntimeExpandImpl {
  explicit RendererRuntime(platform::MeshRenderer& shown) : renderer(shown) {}
  bool Enabled() override { return renderer.Enabled(); }
  void Resume() override { renderer.SetEnabled(true); }
  void Pause() override { renderer.SetEnabled(false); }
  platform::MeshRenderer& renderer;
};

// Calls `use` with an adapter, if the component's kind has one. A kept adapter could outlive its component.
template <class F>
void Through(Ref<Component> listed, F use) {
  // Empty slots and components of other kinds are passed over without a call to use.
  if (!listed) return;
  if (auto* particles = SceneObject::As<platform::ParticleSystem>(listed.Get()))
    use(ParticleSystemRuntime(*particles));
  else if (auto* renderer = SceneObject::As<platform::MeshRenderer>(listed.Get()))
    use(RendererRuntime(*renderer));
  else if (auto* own = SceneObject::As<IComponentRuntimeExpandImpl>(listed.Get()))
    use(*own);
}

// A missing default counts as off. With three behaviours and the defaults true, false, only the
// first comes back on.
bool IsOn(const platform::Array<bool>& defaults, int i) { return i < defaults.size() && defaults[i]; }

void Switch(Ref<Component> component, bool on) {
  if (!component) return;
  // The component may be the EffectRuntime itself; only otherwise is its object searched for one.
  const Ref<EffectRuntime> itself = component.As<EffectRuntime>();
  if (const auto runtime = itself ? itself : component->object->Get<EffectRuntime>())
    runtime->SetBehaviourEnable(on);
}

}  // namespace

void EffectRuntime::EnableEffectRuntime(Ref<Component> component) { Switch(component, true); }
void EffectRuntime::DisableEffectRuntime(Ref<Component> component) { Switch(component, false); }

void EffectRuntime::SetBehaviourEnable(bool value) {
  // Copies, as hooks may replace them.
  const Components behaviours = _behavioursControl, components = _componentsControl;
  for (int i = behaviours.size(); i-- > 0;)
    if (behaviours[i] && (!value || IsOn(_behavioursDefaultState, i))) behaviours[i]->SetEnabled(value);
  for (int i = components.size(); i-- > 0;) {
    if (value && !IsOn(_componentsDefaultState, i)) continue;
    // The lambda is generic because Through passes a different type for each kind of component.
    Through(components[i], [&](auto&& runtime) { value ? runtime.Resume() : runtime.Pause(); });
  }
}

bool EffectRuntime::HasBehaviourEnable() const {
  bool runs = false;
  for (int i = 0; i < _behavioursControl.size(); ++i)
    runs |= IsOn(_behavioursDefaultState, i) && _behavioursControl[i] && _behavioursControl[i]->Enabled();
  for (int i = 0; i < _componentsControl.size(); ++i) {
    // Parts that are off by default don't count, even while they run.
    if (!IsOn(_componentsDefaultState, i)) continue;
    Through(_componentsControl[i], [&](auto&& runtime) { runs |= runtime.Enabled(); });
  }
  return runs;
}

void EffectRuntime::OnSpawn(DespawnMode mode) {
  // Under Deactivate nothing is switched, and the listed parts keep the state they had.
  if (mode != DespawnMode::Deactivate) SetBehaviourEnable(true);
}

void EffectRuntime::OnDeSpawn(DespawnMode mode) {
  if (mode != DespawnMode::Deactivate) SetBehaviourEnable(false);
}

Ref<platform::SkeletonGraphic> SkeletonGraphicRuntime::Graphic() {
  // The search is made once, at the first use, and only if the field wasn't filled beforehand. If
  // it finds nothing, later calls return null without searching; Reset searches again.
  if (std::exchange(_isGet, false) && !skeletonGraphic) Reset();
  return skeletonGraphic;
}

void SkeletonGraphicRuntime::Pause() {
  if (Graphic()) skeletonGraphic->SetEnabled(false);
}

void SkeletonGraphicRuntime::Resume() {
  if (!Graphic()) return;
  skeletonGraphic->SetEnabled(true);
  // Just the time is rewound: a track paused at 1.5 goes on from 0 with the same animation.
  for (platform::SkeletonTrack& track : skeletonGraphic->tracks) track.trackTime = 0;
}

DESCRIBE(IComponentRuntimeExpandImpl) {}
DESCRIBE(EffectRuntime, Component) {
  INTERFACES(IPrefabPoolElement);
  FIELDS(_behavioursControl, _behavioursDefaultState, _componentsControl, _componentsDefaultState);
  METHODS(EnableEffectRuntime, DisableEffectRuntime, SetBehaviourEnable, HasBehaviourEnable, OnSpawn,
          OnDeSpawn);
}
DESCRIBE(SkeletonGraphicRuntime, Component) {
  INTERFACES(IComponentRuntimeExpandImpl);
  FIELDS(skeletonGraphic);
  METHODS(Enabled, Pause, Resume, Reset);
}
