// Conversions between the simulation's vectors and the scene's, whose ground (x, z) is the simulation's
// plane; and small helpers for scene objects.
#pragma once

#include "core/vector.h"
#include "platform/motion/animation.h"
#include "platform/scene/routine.h"

namespace TolvekAmbrel::Misc::QNUitls {

using platform::Vec2, platform::Vec3;
using TolvekCore::QNVector2d, TolvekCore::QNVector2f, TolvekCore::QNVector3d, TolvekCore::QNVector3f;

inline Vec3 ToVector3U(QNVector3f src) { return {src.x, src.y, src.z}; }
inline Vec3 ToVector3U(QNVector3d src) { return {float(src.x), float(src.y), float(src.z)}; }
inline Vec3 ToVector3U(QNVector2f src, float y) { return {src.x, y, src.y}; }
inline Vec3 ToVector3U(QNVector2d src, double y) { return {float(src.x), float(y), float(src.y)}; }
inline QNVector2f ToVector2f(Vec3 src) { return {src.x, src.z}; }
inline QNVector2d ToVector2d(Vec3 src) { return {src.x, src.z}; }
inline QNVector3f ToVector3f(Vec3 src) { return {src.x, src.y, src.z}; }
inline QNVector3d ToVector3d(Vec3 src) { return {src.x, src.y, src.z}; }
inline Vec2 ToVector2U(QNVector2f src) { return {src.x, src.y}; }
inline Vec2 ToVector2U(QNVector2d src) { return {float(src.x), float(src.y)}; }

// Whether the difference is below `epsilon`, in each coordinate.
bool FloatEquel(float f1, float f2, float epsilon);
bool EquelEpsilon(Vec3 src, Vec3 dst, float epsilon);

// Move `src` onto `dst` by `speed` times the remaining way a second, and call back on arrival:
// WorldTransformFadeTo when the positions agree, TransformFadeTo, which works in local values, when the
// angles do too. The scale only approaches.
platform::Routine WorldTransformFadeTo(platform::Ref<platform::SceneObject> src,
                                       platform::Ref<platform::SceneObject> dst, float speed,
                                       platform::Delegate<void()> callBack);
platform::Routine TransformFadeTo(platform::Ref<platform::SceneObject> src,
                                  platform::Ref<platform::SceneObject> dst, float speed,
                                  platform::Delegate<void()> callBack);

// The state of the playing clip, or null.
platform::Shared<platform::AnimationState> GetCurrentState(platform::Ref<platform::Animation> anim);

}  // namespace TolvekAmbrel::Misc::QNUitls
