// Pans an object over a map: scripts name a target while a finger drags, and ask for a glide when it lifts.
// The mover moves exactly while it is enabled. It sets the object's z to the target's, 0 in a glide: hang a
// camera below the object. The callbacks may do anything, also destroy the mover.
#pragma once

#include "base/delegate.h"
#include "core/vector.h"
#include "platform/scene/scene.h"

class LerpMove : public platform::Component {
 public:
  using Vec3 = platform::Vec3;
  struct IMoveLimit {  // move_limits.h
    virtual ~IMoveLimit() = default;
    virtual Vec3 ClampRange(Vec3 pos) = 0;
    virtual Vec3 ClampMoveing(Vec3 pos) = 0;  // asked at every step
  };

  platform::Ref<platform::SceneObject> traget;  // what is moved
  float moveInvokeSqrMagnitude = 1;  // the squared way between two calls of onMoveChangeEvent
  platform::Delegate<void()> onMoveBeginEvent, onMoveEndEvent, onMoveChangeEvent;
  bool isLerpOrSmoothDamp = true;  // a part of the way each frame, or a spring without swing
  float lerpSpeed = 15;
  float inertiaEndMinDistance = .35f;  // a glide ends so near its target,
  float inertiaAddMinDistance = .35f;  // and is stretched only when it starts further away,
  float inertiaAddSize = 6;  // by this factor
  float inertiaLerpSpeed = 6;

  platform::Ref<IMoveLimit> MoveLimit() const { return moveLimit; }
  void SetMoveLimit(platform::Ref<IMoveLimit> limit);  // keeps one that is no component alive

  void SetMoveTragetValue(float x, float y, float z);
  void AddMoveTragetValue(float x, float y, float z);  // by the way from the object to (x, y)
  void DoInertia();  // glides from now until Clear; starts no move
  void Clear();  // the target becomes where the object is
  void UpdateClamp();  // brings the object within the limit at once

  bool MoveState() const { return Enabled(); }
  Vec3 GetMoveTragetValue() const;  // the way that is left; zero at rest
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
