// What an effect's template sets: how long the effect lasts when enabled, how it goes away, and where it
// stands relative to a pivot.
#pragma once

#include "application/ovo_switch.h"

namespace platform {
class Animator;
class TrailRenderer;
}  // namespace platform

namespace TolvekAmbrel::View {

enum class EffectPivotType : int {
  Follow,  // as the pivot's child
  World,  // where the pivot is, turned like it
  WorldPos,  // where the pivot is, not turned
  FollowGround,  // on the ground below the pivot, in every frame
  WorldGround
};
enum class EffectDisposeType : int { Despawn, destroy, hidden };

class EffectDescript : public App::OvoSwitch {
 public:
  using Node = platform::Ref<platform::SceneObject>;
  using OnDisposeCallbackHandle = platform::Delegate<void(Node effect)>;

  // When set, replaces every effect's own disposal; OnDisposeCallback isn't called.
  static inline platform::Delegate<void(Node effect, std::string poolName)> OnDispose;
  static void Release() { OnDispose = nullptr; }

  bool isRun = false;
  std::string EffectPivot;  // for whoever places the effect
  EffectPivotType effectPivotType = EffectPivotType::World;
  EffectDisposeType effectDisposeType = EffectDisposeType::Despawn;
  std::string DespawnPoolName = "Default";
  float SurvivalTime = 3;  // seconds; 0 or less: until the animator is done
  std::vector<platform::Ref<platform::TrailRenderer>> trails;  // cleared at each start
  OnDisposeCallbackHandle OnDisposeCallback;  // called once, before the effect goes

  // True: lasts until the animator has played a state that is no loop; without an animator, for ever.
  bool BaseAnimator() const { return _BaseAnimator; }
  void SetBaseAnimator(bool value);

  virtual void EffectDispose();

  void OnAwake() override;
  void OnEnable() override;
  void OnUpdate() override;
  void OnDisable() override { isRun = false; }

 private:
  friend void Describe(platform::Describer<EffectDescript>);
  void FindAnimator();
  bool IsOver();

  float _currentRunTime = 0;
  bool _BaseAnimator = false;
  platform::Ref<platform::Animator> _effectAnimator;
};

class EffectHandler : public EffectDescript {
 public:
  platform::Vec3 pivotOffest;
  Node Pivot;
  Node DriveTarget;  // the object to place: its own, once it is awake
  float GroundY = -200;  // height of the ground when none is in reach
  float Ray2GroundDistance = 1000;

  void InitEffectPos(Node pivot, platform::Vec3 offset = {});

  void OnAwake() override;
  void OnUpdate() override;
};

struct EffectUtil {
  static void InitEffectPos(EffectHandler& effectObjT);
  // Only objects tagged "FollowGround" are ground: over anything else the effect stays where it is.
  static void SetEffectGroundPos(EffectHandler& effectObjT, platform::SceneObject& pivot);
  // Disposes of the effect by its effectDisposeType. One that cannot be parked is hidden; without a resource
  // manager this then throws.
  static void EffectDispose(EffectDescript& ed, std::string poolName);
};

// Names the places of a model to which effects are fixed. The two lists match by index.
class PivotPointData : public App::OvoSwitch {
 public:
  using Pivot = platform::Ref<platform::Object>;
  std::vector<std::string> _pivotNameList;
  std::vector<Pivot> _dataList;

  Pivot GetPivot(int PivotId) const;  // logs an unknown index, and returns its own object
  template <class T>
  platform::Ref<T> GetPivot(std::string_view pName) const {  // the last of that name; may be null
    return FindPivot(pName).As<T>();
  }

 private:
  Pivot FindPivot(std::string_view name) const;
};

}  // namespace TolvekAmbrel::View
