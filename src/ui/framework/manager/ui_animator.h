// Shows and hides a page, window or tip: it zooms, slides, fades, or plays a custom animation. Once fadeIN
// has ended, calling it only calls back, until a fadeOUT has ended; an ended fadeOUT does so until a fadeIN
// begins. An enable resets both. A call before the start, or a fadeIN during `fadeInDelayTime`, waits; any
// later call replaces it.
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
  float PageTurningInterval = 0;  // on the current page: `fadeInDelayTime` of the next one
  Action onFadeInEnd, onFadeOutEnd;

  // Values at the start; OriginAlpha stays 0 for pages and windows.
  float OriginAlpha = 0;
  platform::Vec3 OriginPosition, OriginScale;

  platform::Ref<QirUIManager> UIManager() const { return _UIManager; }
  platform::Ref<platform::SceneObject> rectTransform() const { return _rectTransform; }

  void fadeIN(Action FadeINFinishDo = {});  // a slide ends with its other axis at 0
  void fadeOUT(Action FadeOUTFinishDo = {});
  // As fadeIN, but leaves one that waits alone. `then` is called by whichever fadeIN ends first.
  void AwaitFadeIn(Action then);
  bool Leaves() const { return leaves_; }  // fadeOUT was called after the latest StopLeaving
  // After a fadeOUT: ends all motions at once, and lets the next fadeIN show the object, as an enable does.
  void StopLeaving();

  // A custom animation calls these at its end. They do nothing when fadeIN or fadeOUT got no callback.
  void CustomFadeInEndEvent();
  void CustomFadeOutEndEvent();

  void resetOriginAlpha();
  void resetOriginPos();  // also hides the object, like resetOriginScale
  void resetOriginScale();
  void OnDestory();  // no hook: forgets its rectangle and manager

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

  platform::Vec2 SlidePlace(QirUIAnimationType side) const;  // beside its origin; 0 on the other axis
  platform::Shared<platform::Tween> Slide(QirUIAnimationType side, platform::Vec2 to, float seconds);
  platform::Shared<platform::Tween> Zoom(platform::Vec3 to, float seconds);
  void Fade(bool in, Action end);
  void PlayCustom(std::string_view state);
  void ShowGroup(float alpha);

  // Setters for tweens; the tweens end with this animator.
  void SetX(float x);
  void SetY(float y);
  void SetOwnAlpha(float alpha);

  platform::Ref<QirUIManager> _UIManager;
  platform::Ref<platform::SceneObject> _rectTransform;
  platform::Ref<Core::UprefabUnitBase> _uprefab;
  platform::Ref<platform::CanvasGroup> _canvasGroup;
  Action customFadeInEndFunc, customFadeOutEndFunc;
  Action onEventInit;  // the fadeIN or fadeOUT that waits
  bool fadeInWaits_ = false;  // it is a fadeIN
  Action awaitsFadeIn_;
  bool _FadeInEnd = false, _FadeOutEnd = false, _isStarted = false, leaves_ = false;
};

// Starts from the present colour; ends without completing when the graphic is destroyed.
platform::Shared<platform::Tween> TweenColor(platform::Graphic& graphic, platform::Color to, float seconds);

}  // namespace Animtion
}  // namespace TolvekAmbrel::GUI::QirUI
