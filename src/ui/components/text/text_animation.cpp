#include "ui/components/text/text_animation.h"

#include "base/methods.h"
#include "platform/motion/tween.h"

using namespace platform;

void UITextAnimation::Init(Ref<Label> text, int oldVal) {
  txt = text;
  oldValue = oldVal == -1 ? kNoValue : oldVal;
  rolls_ = false;
}

void UITextAnimation::SetValue(int value, bool showScale, bool ignoreZero) {
  if (!txt) return;
  m_showScale = showScale;
  prevValue = std::exchange(nowValue, value);
  if ((!ignoreZero && oldValue == 0) || !txt->IsRunning() || !object->IsActive() || value == oldValue) {
    if (std::exchange(rolls_, false)) Stop();
    oldValue = value;
    return SetTextComValue(value);
  }
  Stop();
  rolls_ = true;
  m_showScale ? ScaleText(1.25f, {this, &UITextAnimation::StartRoll}) : StartRoll();
}

void UITextAnimation::Reset() {
  m_showScale = true;
  Finish();
}

void UITextAnimation::SetTextComValue(int value) {
  if (!txt) return;
  const CustomCallBack write = customFunc;
  write ? write(txt, value) : txt->SetText(std::to_string(value));
}

void UITextAnimation::OnEnable() {
  if (rolls_) return Finish();
  if (!txt) return;
  StopRoutines();
  txt->object->SetLocalScale({1, 1, 1});
}

void UITextAnimation::Finish() {
  Stop();
  if (std::exchange(rolls_, false)) SetTextComValue(oldValue = nowValue);
}

void UITextAnimation::Stop() {
  ++stops_;
  StopRoutines();
  if (!txt) return;
  Tween::KillOf(txt->object);
  txt->object->SetLocalScale({1, 1, 1});
}

void UITextAnimation::ScaleText(float scale, Delegate<void()> then) {
  SceneObject* const place = txt->object;
  TweenTo<Vec3>({place, &SceneObject::LocalScale}, {place, &SceneObject::SetLocalScale},
                {scale, scale, scale}, .2f)
      ->SetTarget(place)
      ->OnComplete(std::move(then));
}

void UITextAnimation::StartRoll() {
  txt && txt->object->IsActive() && object->IsActive() ? void(StartRoutine(Roll())) : Finish();
}

Routine UITextAnimation::Roll() {
  constexpr std::int64_t kSteps = 15, kMost = std::numeric_limits<int>::max();
  const unsigned stops = stops_;
  if (prevValue < 1 && oldValue < 1) prevValue = 0;
  oldValue = prevValue;
  const std::int64_t step = std::max<std::int64_t>((std::int64_t(nowValue) - prevValue) / kSteps, 1);
  for (std::int64_t next = oldValue; oldValue <= nowValue && next <= kMost;) {
    co_await FrameEnd();
    next = oldValue + step;
    SetTextComValue(oldValue = int(std::min(next, kMost)));
    if (stops != stops_) co_return;
  }
  rolls_ = false;
  SetTextComValue(oldValue = nowValue);
  if (!m_showScale || stops != stops_) co_return;
  co_await Seconds(.1);
  if (txt) ScaleText(1, nullptr);
}

DESCRIBE(UITextAnimation, Component) {
  FIELDS(m_showScale, txt);
  LOCALS(customFunc);
  METHODS(Init, SetValue, Reset, SetTextComValue);
}
