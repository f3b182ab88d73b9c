/*
 * Script entry points for red dots, tweens and sounds. The red dot functions work on the single
 * RedPointManager. Tweens and sounds report back through static hooks: a callback keeps the number
 * given by the script and looks up the hook when it fires, so one hook serves them all and may be
 * set or cleared at any time. The tween builders take script functions that read and write the
 * animated value.
 */
#include "game/script/script_helps.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "core/log.h"
#include "platform/script/scripts.h"
#include "presentation/audio/audio_manager.h"
#include "ui/components/red_point_view.h"

using namespace platform;
using namespace TolvekAmbrel::Audio;

// ---- red dots ----

Shared<RedPointNode> RedPointHelp::GetNodeId(std::string_view key) {
  HOTFIX(key);
  return RedPointManager::Instance().GetNode(key);
}

void RedPointHelp::AddRedPointNode(const Text& key) {
  HOTFIX(key);
  RedPointManager::Instance().AddRedPointNode(key);
}

void RedPointHelp::RemoveChildNode(std::string_view key) {
  HOTFIX(key);
  RedPointManager::Instance().RemoveChildNode(key);
}

bool RedPointHelp::BindDataNode(SceneObject& redPointPref, std::string_view key) {
  HOTFIX(redPointPref, key);
  // Passes 1 for both the child and the parent type; use BindDataNodeAndType to choose them
  // separately.
  return BindDataNodeAndType(redPointPref, key, 1, 1);
}

bool RedPointHelp::BindDataNodeAndType(SceneObject& redPointPref, std::string_view key, int childType,
                                       int parentType) {
  HOTFIX(redPointPref, key, childType, parentType);
  const Ref<RedPointPref> view = redPointPref.Get<RedPointPref>();
  // Leaves before the manager is used: an object without the component causes a log entry and no
  // change to the tree.
  if (!view) {
    TolvekCore::Log::Error("传入的红点预制, 未发现红点组件<RedPointPref>");
    return false;
  }
  RedPointManager& tree = RedPointManager::Instance();
  // Binding works in any order with AddRedPointNode, because a missing node is made here and a
  // present one is reused.
  if (!tree.GetNode(key)) tree.AddRedPointNode(key);
  const Shared<RedType> rules = Make<RedType>();
  rules->ChildType = eRedPointType(childType);
  rules->ParentType = eRedPointType(parentType);
  view->DynamicBind(key, rules);
  return true;
}

DESCRIBE(RedPointHelp) {
  METHODS(GetNodeId, AddRedPointNode, RemoveChildNode, BindDataNode, BindDataNodeAndType);
}

// ---- tweens ----

static const RestartStep releaseTweenHook(10, TweenHelp::Release);

void TweenHelp::SetTweenCompleteEvent(int id, Tween& tween) {
  HOTFIX(id, tween);
  // Only the number is captured, so the callback does not keep the tween alive. If the hook is
  // empty on completion, the event is dropped.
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
  // Animates alpha alone by reading the whole color at each step and writing it back. If the color
  // is (1, 0.5, 0, 1) and the step gives 0.25, the setter gets (1, 0.5, 0, 0.25). Both functions
  // are captured by value because the tween goes on after this method has returned.
  const auto setAlpha = [getter, setter](float alpha) {
    Color color = getter();  // as it is now: another tween may be moving the rest
    color.a = alpha;
    setter(color);
  };
  // The tween runs on a float, not a Color, so the getter is narrowed to alpha to match. The type
  // is spelled out because lambdas are passed, not Getter<float> and Setter<float> objects.
  return TweenTo<float>([getter] { return getter().a; }, setAlpha, endValue, duration);
}

// Also registered above as a restart step, so it must work without arguments and when no hook is
// set. Tweens that complete afterwards report nothing.
void TweenHelp::Release() {
  HOTFIX();
  _tweenCompleteEvent = nullptr;
}

DESCRIBE(TweenHelp) {
  STATICS(_tweenCompleteEvent);
  METHODS(SetTweenCompleteEvent, Release);
}
DESCRIBE(LuaTweenUtility) { METHODS(TweenVector2, TweenVector3, TweenVector4, TweenToAlpha); }

// ---- sounds ----

static StateCallback ReportOf(int playNumber) {
  // Music and sounds share this callback and its hook. The script gets no sign of which one
  // reports, so it has to tell them apart by `playNumber`. The state is passed as a plain int.
  return [playNumber](eAudioStateType state) {
    if (AudioManagerHelp::_playStateEvent) AudioManagerHelp::_playStateEvent(playNumber, int(state));
  };
}

void AudioManagerHelp::SetMusicStateChangeEvent(int playNumber) {
  HOTFIX(playNumber);
  // The number is given twice: to the manager directly, and inside the callback as what the script
  // will be told.
  AudioManager::Instance()->SetMusicStateChangeEvent(playNumber, ReportOf(playNumber));
}

void AudioManagerHelp::SetSoundStateChangeEvent(int playNumber) {
  HOTFIX(playNumber);
  AudioManager::Instance()->SetSoundStateChangeEvent(playNumber, ReportOf(playNumber));
}

DESCRIBE(AudioManagerHelp) {
  STATICS(_playStateEvent);
  METHODS(SetMusicStateChangeEvent, SetSoundStateChangeEvent);
}
