// Tweens for scripts. One hook is called at the end of each, with the number that the script gave it.
#pragma once

#include "platform/motion/tween.h"

struct TweenHelp {
  using TweenCompleteAction = platform::Delegate<void(int objId)>;
  static inline TweenCompleteAction _tweenCompleteEvent;

  static void SetTweenCompleteEvent(int id, platform::Tween& tween);  // replaces its earlier callback
  static void Release();
};

struct LuaTweenUtility {
  using Tween = platform::Shared<platform::Tween>;
  template <class T>
  using Getter = platform::Delegate<T()>;
  template <class T>
  using Setter = platform::Delegate<void(T)>;
  using Vec2 = platform::Vec2;
  using Vec3 = platform::Vec3;
  using Vec4 = platform::Vec4;
  using Color = platform::Color;

  static Tween TweenVector2(Getter<Vec2> getter, Setter<Vec2> setter, Vec2 endValue, float duration);
  static Tween TweenVector3(Getter<Vec3> getter, Setter<Vec3> setter, Vec3 endValue, float duration);
  static Tween TweenVector4(Getter<Vec4> getter, Setter<Vec4> setter, Vec4 endValue, float duration);
  static Tween TweenToAlpha(Getter<Color> getter, Setter<Color> setter, float endValue, float duration);
};
