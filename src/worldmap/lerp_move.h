// Pans an object over a map: scripts set a target while a finger drags, and call DoInertia for a glide when
// it lifts. The mover moves exactly while it is enabled. It overwrites the object's z, with 0 if the target's
// is 0: hang a camera below the object. The callbacks may do anything, also destroy the mover.
#pragma once

#include "base/delegate.h"
#include "core/vector.h"
#include "platform/scene/scene.h"

class LerpMove : public platform::Component {
 public:
  using Vec3 = platform::Vec3;
  struct IMoveLimit {  // implemented in move_limits.h
    virtual ~IMoveLimit() = default;
    virtual Vec3 ClampRange(Vec3 pos) = 0;
    virtual Vec3 ClampMoveing(Vec3 pos) = 0;  // called at every step
  };

  platform::Ref<platform::SceneObject> traget;  // the object that is moved
  float moveInvokeSqrMagnitude = 1;  // squared distance between two calls of onMoveChangeEvent
  platform::Delegate<void()> onMoveBeginEvent, onMoveEndEvent, onMoveChangeEvent;
  bool isLerpOrSmoothDamp = true;  // true: a fraction of the way each frame; false: SmoothDamp
  float lerpSpeed = 15;
  float inertiaEndMinDistance = .35f;  // a glide ends this near its target
  float inertiaAddMinDistance = .35f;  // a glide from further away is stretched by inertiaAddSize
  float inertiaAddSize = 6;
  float inertiaLerpSpeed = 6;

  platform::Ref<IMoveLimit> MoveLimit() const { return moveLimit; }
  void SetMoveLimit(platform::Ref<IMoveLimit> limit);  // keeps `limit` alive unless it is a component

  void SetMoveTragetValue(float x, float y, float z);
  void AddMoveTragetValue(float x, float y, float z);  // adds the way from the object to (x, y)
  void DoInertia();  // makes the running move a glide, until Clear; starts none
  void Clear();  // sets the target to the object's position
  void UpdateClamp();  // brings the object within the limit at once

  bool MoveState() const { return Enabled(); }
  Vec3 GetMoveTragetValue() const;  // the way left to the target; zero at rest
  float GetMoveTragetSqrMagnitude() const;

  void StartMove();
  void StopMove();
  Vec3 Clamp(Vec3 pos) const { return moveLimit ? moveLimit->ClampMoveing(pos) : pos; }

  void OnFrame() override;
  void OnDestroy() override;

 private:
  Vec3 Place() const;  // of the object, with z 0
  Vec3 Approach(Vec3 from);

  platform::Ref<IMoveLimit> moveLimit;
  platform::Shared<platform::SharedObject> limitKeeper_;
  float _hasMoveSqrMagnitude = 0;
  bool _inertiaing = false;
  Vec3 _moveTragetValue, _lastMoveInvokePosition;
  TolvekCore::QNVector3f _currentVelocity;
};
