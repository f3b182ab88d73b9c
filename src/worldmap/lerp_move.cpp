/*
 * Moves an object step by step toward a stored target, held back by an optional limit. Setting or
 * adding to the target enables the mover; OnFrame then steps, reports the change and disables it
 * on arrival or when the limit stops it. Dragging and gliding share this path and differ in speed,
 * end distance and what the limit does to the target.
 */
#include "worldmap/lerp_move.h"

#include <limits>

#include "base/methods.h"
#include "base/rotation.h"
#include "platform/scene/time.h"

using namespace platform;

static float Squared(Vec3 way) { return Dot(way, way); }

void LerpMove::SetMoveLimit(Ref<IMoveLimit> limit) {
  moveLimit = limit;
  limitKeeper_ = Shared(limit.As<SharedObject>().Get());
}

Vec3 LerpMove::Place() const {
  const Vec3 position = traget->Position();
  return {position.x, position.y, 0};
}

void LerpMove::SetMoveTragetValue(float x, float y, float z) {
  _moveTragetValue = {x, y, z};
  StartMove();
}

// Adds to the way still left: with the object at 2 and the target at 5, an x of 3 makes the target
// 6.
void LerpMove::AddMoveTragetValue(float x, float y, float) {
  _moveTragetValue = _moveTragetValue + (Vec3{x, y, 0} - Place());
  StartMove();
}

// With the object at 10 and the target at 11, the target becomes 16. Each further call stretches
// the way that is then left.
void LerpMove::DoInertia() {
  const Vec3 place = Place(), way = Vec3{_moveTragetValue.x, _moveTragetValue.y, 0} - place;
  if (Squared(way) > inertiaAddMinDistance * inertiaAddMinDistance)
    _moveTragetValue = place + way * inertiaAddSize;
  _inertiaing = true;
}

// Stops nothing itself: a running move finds no way left in its next OnFrame and ends there, with
// its event.
void LerpMove::Clear() {
  _inertiaing = false;
  _moveTragetValue = Place();
}

void LerpMove::UpdateClamp() {
  const Vec3 clamped = Clamp(traget->Position());
  traget->SetPosition(clamped);
}

Vec3 LerpMove::GetMoveTragetValue() const { return MoveState() ? _moveTragetValue - Place() : Vec3{}; }
float LerpMove::GetMoveTragetSqrMagnitude() const { return Squared(GetMoveTragetValue()); }

// Enabled before the event, so that the callback already sees a running move. A new target during
// a move raises no second event.
void LerpMove::StartMove() {
  if (MoveState()) return;
  SetEnabled(true);
  if (onMoveBeginEvent) onMoveBeginEvent();
}

void LerpMove::StopMove() {
  if (!MoveState()) return;
  SetEnabled(false);
  if (onMoveEndEvent) onMoveEndEvent();
}

Vec3 LerpMove::Approach(Vec3 from) {
  const Vec3 to = _moveTragetValue;
  // At 60 frames a second, a lerpSpeed of 15 covers a quarter of the remaining way per frame, a
  // glide's 6 a tenth.
  const float part = Time::SmoothDelta() * (_inertiaing ? inertiaLerpSpeed : lerpSpeed);
  if (isLerpOrSmoothDamp) return Lerp(from, to, part);
  if (Time::Delta() == 0) return from;  // SmoothDamp divides by it
  const auto reached =
      TolvekCore::QNVector3f::SmoothDamp({from.x, from.y, from.z}, {to.x, to.y, to.z}, _currentVelocity, part,
                                         std::numeric_limits<float>::infinity(), Time::Delta());
  return {reached.x, reached.y, reached.z};
}

void LerpMove::OnFrame() {
  if (!traget) return;
  const float arrived = _inertiaing ? inertiaEndMinDistance * inertiaEndMinDistance : 1e-4f;
  if (Squared(_moveTragetValue - Place()) <= arrived) return StopMove();

  const Vec3 wanted = Approach(Place()), allowed = Clamp(wanted);
  // The negated comparison makes a NaN count as clamped, so that the limit's answer is used.
  const bool clamped = !(Squared(wanted - allowed) < 1e-10f);
  if (clamped && !_inertiaing) {  // or the target would never be reached
    // Takes the overshoot off the target: wanted 12, allowed 10 and a target of 20 give 18. A
    // glide keeps its target and ends through `settled`.
    _moveTragetValue.x += allowed.x - wanted.x;
    _moveTragetValue.y += allowed.y - wanted.y;
  }
  // Must be worked out before SetPosition: it asks whether the object already stood at the allowed
  // place, within .1 for a glide and .01 otherwise.
  const bool settled = clamped && !(Squared(traget->Position() - allowed) >= (_inertiaing ? .01f : 1e-4f));
  const Vec3 position = clamped ? allowed : wanted;

  const Ref<LerpMove> self = this;
  // Measured from the last report, not the last frame, so slow steps add up: at .4 a frame, the
  // third step passes the default of 1.
  _hasMoveSqrMagnitude = Squared(position - _lastMoveInvokePosition);
  traget->SetPosition(position);
  if (_hasMoveSqrMagnitude > moveInvokeSqrMagnitude) {
    _lastMoveInvokePosition = position;
    if (onMoveChangeEvent) onMoveChangeEvent();
  }
  if (settled && self) StopMove();
}

void LerpMove::OnDestroy() { onMoveBeginEvent = onMoveEndEvent = onMoveChangeEvent = nullptr; }

DESCRIBE(LerpMove::IMoveLimit) {}
DESCRIBE(LerpMove, Component) {
  FIELDS(traget, moveInvokeSqrMagnitude, isLerpOrSmoothDamp, lerpSpeed, inertiaEndMinDistance,
         inertiaAddMinDistance, inertiaAddSize, inertiaLerpSpeed);
  LOCALS(onMoveBeginEvent, onMoveEndEvent, onMoveChangeEvent);
  PROPERTY(moveLimit, MoveLimit, SetMoveLimit);
  METHODS(SetMoveTragetValue, AddMoveTragetValue, DoInertia, Clear, UpdateClamp, MoveState,
          GetMoveTragetValue, GetMoveTragetSqrMagnitude);
}
