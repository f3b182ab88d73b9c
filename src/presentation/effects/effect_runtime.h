// A pooled effect that is hidden by moving or shrinking stays active. Meanwhile EffectRuntime switches off
// what its author has listed; at the next use, what is on by default comes back on.
#pragma once

#include "platform/canvas/skeleton_graphic.h"
#include "presentation/pool/prefab_pool.h"

// For components that have their own way to be switched.
struct IComponentRuntimeExpandImpl {
  virtual ~IComponentRuntimeExpandImpl() = default;
  virtual bool Enabled() = 0;
  virtual void Pause() = 0;
  virtual void Resume() = 0;
};

class EffectRuntime : public platform::Component, public IPrefabPoolElement {
 public:
  using Components = platform::Array<platform::Ref<platform::Component>>;
  Components _behavioursControl;  // switched by SetEnabled
  platform::Array<bool> _behavioursDefaultState;
  Components _componentsControl;  // particle systems, mesh renderers, IComponentRuntimeExpandImpls
  platform::Array<bool> _componentsDefaultState;

  // Switch the EffectRuntime on the component's object, if there is one.
  static void EnableEffectRuntime(platform::Ref<platform::Component> component);
  static void DisableEffectRuntime(platform::Ref<platform::Component> component);

  void SetBehaviourEnable(bool value);
  bool HasBehaviourEnable() const;  // whether any component that is on by default runs

  void OnSpawn(DespawnMode mode) override;
  void OnDeSpawn(DespawnMode mode) override;
};

// Switches the skeletal animation beside it, which resumes from its beginning.
class SkeletonGraphicRuntime : public platform::Component, public IComponentRuntimeExpandImpl {
 public:
  platform::Ref<platform::SkeletonGraphic> skeletonGraphic;

  bool Enabled() override { return Graphic() && skeletonGraphic->Enabled(); }
  void Pause() override;
  void Resume() override;
  void Reset() { skeletonGraphic = object->Get<platform::SkeletonGraphic>(); }

 private:
  platform::Ref<platform::SkeletonGraphic> Graphic();
  bool _isGet = true;  // the graphic hasn't been looked for
};
