/*
 * Eases one scene object onto another over several frames, tests floats and vectors for near
 * equality, and offers both, with the vector conversions, to scripts. The two fades are coroutines
 * that take one step a frame and read the target anew each time, so they follow a target that
 * moves. On arrival they copy the exact values and only then run the callback. Scripts reach them
 * through a wrapper that starts the routine on the moved object.
 */
#include "presentation/qn_uitls.h"

#include <cmath>

#include "base/methods.h"
#include "base/rotation.h"
#include "platform/scene/time.h"
#include "presentation/small_hosts.h"

namespace TolvekAmbrel::Misc::QNUitls {

using namespace platform;

constexpr float kArrived = .01f;

bool FloatEquel(float f1, float f2, float epsilon) { return std::abs(f1 - f2) < epsilon; }

// A box, not a sphere: for .01, a gap of .009 on all three axes passes, though its length is about
// .016.
bool EquelEpsilon(Vec3 src, Vec3 dst, float epsilon) {
  return FloatEquel(src.x, dst.x, epsilon) && FloatEquel(src.y, dst.y, epsilon) &&
         FloatEquel(src.z, dst.z, epsilon);
}

Routine WorldTransformFadeTo(Ref<SceneObject> src, Ref<SceneObject> dst, float speed,
                             Delegate<void()> callBack) {
  // The rotation isn't tested, so what is left of the turn is made at once on arrival. An object
  // that is already there gets its callback without waiting a frame.
  while (!EquelEpsilon(src->Position(), dst->Position(), kArrived)) {
    // A share of what remains, not of the whole way: at .02 seconds and speed 5 it is .1, so a gap
    // of 10 shrinks to 9, then 8.1.
    const float part = Time::Delta() * speed;
    src->SetPosition(Lerp(src->Position(), dst->Position(), part));
    src->SetRotation(Slerp(src->Rotation(), dst->Rotation(), part));
    src->SetLocalScale(Lerp(src->LocalScale(), dst->LocalScale(), part));
    co_await NextFrame();
  }
  src->SetPosition(dst->Position());
  src->SetRotation(dst->Rotation());
  if (callBack) callBack();
}

// 359.999 degrees are near to 0: a turn that comes from that side would never arrive otherwise.
static bool HaveSameAngles(Quat a, Quat b) {
  // std::remainder goes to the nearest full turn and gives -180 to 180, where fmod would leave
  // 359.999 as it is.
  const Vec3 gap = ToEuler(a) - ToEuler(b);
  const auto around = [](float degrees) { return std::remainder(degrees, 360.f); };
  return EquelEpsilon({around(gap.x), around(gap.y), around(gap.z)}, {}, kArrived);
}

// Objects under different parents end with equal local values, not at the same place in the world.
Routine TransformFadeTo(Ref<SceneObject> src, Ref<SceneObject> dst, float speed, Delegate<void()> callBack) {
  while (!EquelEpsilon(src->LocalPosition(), dst->LocalPosition(), kArrived) ||
         !HaveSameAngles(src->LocalRotation(), dst->LocalRotation())) {
    const float part = Time::Delta() * speed;
    src->SetLocalPosition(Lerp(src->LocalPosition(), dst->LocalPosition(), part));
    src->SetLocalRotation(Slerp(src->LocalRotation(), dst->LocalRotation(), part));
    src->SetLocalScale(Lerp(src->LocalScale(), dst->LocalScale(), part));
    co_await NextFrame();
  }
  src->SetLocalPosition(dst->LocalPosition());
  src->SetLocalRotation(dst->LocalRotation());
  if (callBack) callBack();
}

Shared<AnimationState> GetCurrentState(Ref<Animation> anim) { return anim ? anim->Playing() : nullptr; }

// Scripts cannot start a routine, so for them a fade starts itself, on the object that it moves.
template <auto fade>
static Ref<Running> Started(SceneObject& src, SceneObject& dst, float speed, Delegate<void()> callBack) {
  return src.GetOrAdd<Framework::Misc::CoroutineRuner>()->StartRoutine(fade(&src, &dst, speed, callBack));
}

DESCRIBE_NAMESPACE(TolvekAmbrel::Misc::QNUitls) {
  FUNCTIONS(ToVector2f, ToVector2d, ToVector3f, ToVector3d, FloatEquel, EquelEpsilon, GetCurrentState);
  METHOD("WorldTransformFadeTo", Started<WorldTransformFadeTo>);
  METHOD("TransformFadeTo", Started<TransformFadeTo>);
  // These names are overloaded, so the bare name wouldn't tell which function is meant; each
  // lambda settles the parameter types.
  METHOD("ToVector3U", [](QNVector3f src) { return ToVector3U(src); });
  METHOD("ToVector3U", [](QNVector3d src) { return ToVector3U(src); });
  METHOD("ToVector3U", [](QNVector2f src, float y) { return ToVector3U(src, y); });
  METHOD("ToVector3U", [](QNVector2d src, double y) { return ToVector3U(src, y); });
  METHOD("ToVector2U", [](QNVector2f src) { return ToVector2U(src); });
  METHOD("ToVector2U", [](QNVector2d src) { return ToVector2U(src); });
}

}  // namespace TolvekAmbrel::Misc::QNUitls
