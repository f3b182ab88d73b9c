/*
 * Starts tweens on values that scripts read and write through delegates, and reports a tween's end
 * through one static hook. The vector functions pass their delegates straight to TweenTo, while
 * TweenToAlpha wraps them to move one channel of a colour. Release empties the hook that
 * SetTweenCompleteEvent's callbacks look up.
 */
#include "game/script/tween_help.h"

#include "base/hotfix.h"
#include "base/methods.h"

using namespace platform;

void TweenHelp::SetTweenCompleteEvent(int id, Tween& tween) {
  HOTFIX(id, tween);
  // Only the number is captured; the hook is read when the tween ends. A hook set later is still
  // called, and after Release the end passes silently.
  tween.OnComplete([id] {
    if (_tweenCompleteEvent) _tweenCompleteEvent(id);
  });
}

Shared<Tween> LuaTweenUtility::TweenVector2(Getter<Vec2> getter, Setter<Vec2> setter, Vec2 endValue,
                                            float duration) {
  HOTFIX(getter, setter, endValue, duration);
  return TweenTo(getter, setter, endValue, duration);
}

Shared<Tween> LuaTweenUtility::TweenVector3(Getter<Vec3> getter, Setter<Vec3> setter, Vec3 endValue,
                                            float duration) {
  HOTFIX(getter, setter, endValue, duration);
  return TweenTo(getter, setter, endValue, duration);
}

Shared<Tween> LuaTweenUtility::TweenVector4(Getter<Vec4> getter, Setter<Vec4> setter, Vec4 endValue,
                                            float duration) {
  HOTFIX(getter, setter, endValue, duration);
  return TweenTo(getter, setter, endValue, duration);
}

Shared<Tween> LuaTweenUtility::TweenToAlpha(Getter<Color> getter, Setter<Color> setter, float endValue,
                                            float duration) {
  HOTFIX(getter, setter, endValue, duration);
  const auto setAlpha = [getter, setter](float alpha) {
    if (!getter || !setter) return;  // their scripts have ended
    Color color = getter();  // as it is now: another tween may be moving the rest
    color.a = alpha;
    setter(color);
  };
  // The tween runs on a single float, and setAlpha puts each value back into a whole colour. Once
  // the getter is gone the alpha reads as 0.
  return TweenTo<float>([getter] { return getter ? getter().a : 0; }, setAlpha, endValue, duration);
}

void TweenHelp::Release() {
  HOTFIX();
  _tweenCompleteEvent = nullptr;
}

DESCRIBE(TweenHelp) {
  STATICS(_tweenCompleteEvent);
  METHODS(SetTweenCompleteEvent, Release);
}
DESCRIBE(LuaTweenUtility) { METHODS(TweenVector2, TweenVector3, TweenVector4, TweenToAlpha); }
