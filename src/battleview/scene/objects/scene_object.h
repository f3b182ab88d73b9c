// The view of a unit or projectile: a position, a heading, and whichever animation player its model has.
// Controllers, clips and scripts move it; it never touches the simulation. Its callbacks run inside the call
// that causes them.
#pragma once

#include <string>

#include "base/delegate.h"
#include "platform/motion/curve.h"
#include "platform/scene/scene.h"

namespace platform {
class Animation;
}
namespace GPUAnim {
class GPUAnimation;
}
namespace BattleNew {
class BattleManager;
}
namespace BattleNew::Views::Components {
class SceneObjectFollowUI;
}
namespace BattleNew::Views::Services {
class SceneUnitService;
}

namespace BattleNew::Views::SceneObjects {

struct ECamp {
  static constexpr int Attacker = 0, Defender = 1;
};

class SceneObject : public platform::Component {
 public:
  using Node = platform::Ref<platform::SceneObject>;
  using Vec3 = platform::Vec3;
  using WrapMode = platform::WrapMode;

  platform::Ref<platform::Animation> animation;  // when first needed, both are searched for below `object`
  platform::Ref<GPUAnim::GPUAnimation> GPU_animation;
  std::uint64_t UUID = 0;  // of the unit that it shows
  platform::Ref<Components::SceneObjectFollowUI> FollowUI;
  platform::Ref<Services::SceneUnitService> UnitService;  // set by scripts, for a ChiefObject
  platform::Ref<BattleNew::BattleManager> BattleManager;
  int Camp = 0;
  Node EffectRoot, HitPoint, ShootingPoint;  // each may be null
  std::uint8_t AggroTargetUUID = 0;
  std::string CurrentAnim = "Idle";  // played by `animation`; GPU_animation doesn't change it
  bool HasFollowUI = true;  // whether it should get one
  platform::Delegate<void()> OnPositionChanged, OnRotationChanged;
  platform::Delegate<void()> OnDeath;  // for scripts to raise
  platform::Delegate<void(std::string_view animName, float speed)> OnPlayAnim;

  // Position and heading are those of Root in the world; the scale is its local one.
  virtual Node Root() const { return object; }
  Vec3 Position() const { return Root()->Position(); }
  void SetPosition(Vec3 position);
  Vec3 Forward() const;
  void SetForward(Vec3 direction);  // zero keeps the heading
  Vec3 Scacle() const { return Root()->LocalScale(); }
  void SetScacle(Vec3 scale) { Root()->SetLocalScale(scale); }
  Node EffectParent() const { return EffectRoot ? EffectRoot : object; }

  // A name that `animation` doesn't know is logged, and plays "Idle".
  virtual void PlayAnimation(std::string_view animName, WrapMode wrapMode, float speed, float startTime);
  void PlayAnimation(std::string_view animName) { PlayAnimation(animName, WrapMode::Once, 1, 0); }
  virtual void PauseAnim();
  virtual void ResumeAnim();  // plays "Idle"
  virtual void SetActive(bool active);

  // Begin and end one use of the view; repeated calls do nothing. InternalInitialize needs BattleManager.
  void InternalInitialize();
  void InternalRelease();
  bool IsInitialized() const { return isInitlized; }

  virtual void Initialize() {}
  virtual void Release() {}
  virtual void OnPreBattleEnd() {}

 protected:
  bool HasPlayer() const { return animation || GPU_animation; }
  bool FindPlayers(const platform::SceneObject& blamed);  // false, with an error naming `blamed`: none found
  void Drive(std::string_view animName, WrapMode wrapMode, float speed, float startTime);  // on found players
  static bool PlayState(platform::Animation& player, std::string_view name, WrapMode wrapMode, float speed,
                        float startTime);  // false: it has no such state
  template <class T>
  static platform::Ref<T> FirstBelow(const platform::SceneObject& node) {  // `node`, then its active children
    platform::Ref<T> found = node.Get<T>();
    for (int i = 0; !found && i < node.ChildCount(); ++i)
      if (node.Child(i)->ActiveSelf()) found = FirstBelow<T>(*node.Child(i));
    return found;
  }

 private:
  bool isInitlized = false;
};

class BulletObject : public SceneObject {};

}  // namespace BattleNew::Views::SceneObjects
