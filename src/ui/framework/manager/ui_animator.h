// How a page, window or tip comes and goes: it zooms, slides, fades, or plays an animation of its own. Each
// way runs once between two enables; asked again, it only calls back. A request made before its start, or
// during `fadeInDelayTime`, waits; of those only the last one counts.
#pragma once

#include "application/ovo_switch.h"
#include "core/callback.h"
#include "platform/motion/tween.h"

namespace platform {
class CanvasGroup;
class Graphic;
}  // namespace platform

namespace TolvekAmbrel::GUI::QirUI {

class QirUIManager;
namespace Core {
class UprefabUnitBase;
}

namespace Animtion {

enum class QirUIAnimationType { none, zoom, move_Top, move_Bottom, move_Left, move_Right, custom, fade };

class QirUIAnimator : public App::OvoSwitch {
 public:
  using Action = TolvekCore::CallBack<>;

  bool AlreadyInPlace = false;  // the next fade-in only shows it
  QirUIAnimationType FadeIN = QirUIAnimationType::none, FadeOUT = QirUIAnimationType::none;
  float _duration_IN = .5f, _duration_OUT = .5f;
  platform::Ease _ease_IN = platform::Ease::Linear, _ease_OUT = platform::Ease::Linear;
  float fadeInDelayTime = 0;  // seconds still to wait
  float PageTurningInterval = 0;  // of the current page: the delay that the next one gets
  Action onFadeInEnd, onFadeOutEnd;

  // As they were at its start.
  float OriginAlpha = 0;
  platform::Vec3 OriginPosition, OriginScale;

  platform::Ref<QirUIManager> UIManager() const { return _UIManager; }
  platform::Ref<platform::SceneObject> rectTransform() const { return _rectTransform; }

  void fadeIN(Action FadeINFinishDo = {});  // a slide ends with its other axis at 0
  void fadeOUT(Action FadeOUTFinishDo = {});
  // A fadeIN whose callback also comes when a later fadeIN has taken the place of this one.
  void AwaitFadeIn(Action then);

  // A custom animation calls these at its end. One that was asked for without a callback never completes.
  void CustomFadeInEndEvent();
  void CustomFadeOutEndEvent();

  void resetOriginAlpha();
  void resetOriginPos();  // both also make it invisible
  void resetOriginScale();
  void OnDestory();  // forgets its rectangle and manager; no hook

  void Initialization() override;
  void OnEnable() override { _FadeInEnd = _FadeOutEnd = false; }
  void OnFrame() override;

 private:
  using Step = void (QirUIAnimator::*)(const Action&);
  Action Later(Step step, Action finished);  // does nothing once the animator is gone
  void RepeatFadeIn(const Action& finished) { fadeIN(finished); }
  void RepeatFadeOut(const Action& finished) { fadeOUT(finished); }
  void EndFadeIn(const Action& finished);
  void EndFadeOut(const Action& finished);
  void EndZoomOut(const Action& finished);
  void EndSlideOut(const Action& finished);

  platform::Vec2 SlidePlace(QirUIAnimationType side) const;  // beside its origin; on the other axis 0
  platform::Shared<platform::Tween> Slide(QirUIAnimationType side, platform::Vec2 to, float seconds);
  platform::Shared<platform::Tween> Zoom(platform::Vec3 to, float seconds);
  void Fade(bool in, Action end);
  void PlayCustom(std::string_view state);
  void ShowGroup(float alpha);

  // What tweens move; being methods, they end those with the animator.
  void SetX(float x);
  void SetY(float y);
  void SetOwnAlpha(float alpha);

  platform::Ref<QirUIManager> _UIManager;
  platform::Ref<platform::SceneObject> _rectTransform;
  platform::Ref<Core::UprefabUnitBase> _uprefab;
  platform::Ref<platform::CanvasGroup> _canvasGroup;
  Action customFadeInEndFunc, customFadeOutEndFunc;
  Action onEventInit;  // the request that waits
  Action awaitsFadeIn_;
  bool _FadeInEnd = false, _FadeOutEnd = false, _isStarted = false;
};

// From the colour that it has; ends without completing when the graphic does.
platform::Shared<platform::Tween> TweenColor(platform::Graphic& graphic, platform::Color to, float seconds);

}  // namespace Animtion
}  // namespace TolvekAmbrel::GUI::QirUI
