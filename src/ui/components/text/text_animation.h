// A number that rolls up to its new value in some fifteen frames, while its label pops; a lower one is shown
// at once. Only one roll runs at a time; one that is cut off, as when its screen is hidden, ends at its goal.
#pragma once

#include <limits>

#include "base/delegate.h"
#include "platform/canvas/label.h"
#include "platform/scene/routine.h"

class UITextAnimation : public platform::Component {
 public:
  using CustomCallBack = platform::Delegate<void(platform::Ref<platform::Label> text, int number)>;
  static constexpr int kNoValue = std::numeric_limits<int>::min();

  platform::Ref<platform::Label> txt;
  CustomCallBack customFunc;  // shows each number in its own way; may get one just beyond the goal

  void Init(platform::Ref<platform::Label> text, int oldVal);  // -1: none is shown yet
  void SetValue(int value, bool showScale, bool ignoreZero);  // from 0 it rolls only with `ignoreZero`
  void Reset();  // ends a roll, and its pop
  void SetTextComValue(int value);

  void OnEnable() override;
  void OnDestroy() override { customFunc = nullptr; }

 private:
  friend void Describe(platform::Describer<UITextAnimation>);
  void Finish();
  void Stop();
  void ScaleText(float scale, platform::Delegate<void()> then);
  void StartRoll();
  platform::Routine Roll();

  bool m_showScale = true;
  int oldValue = kNoValue;  // shown now
  int nowValue = 0, prevValue = 0;  // the goal, and the one before it
  bool rolls_ = false;  // the goal is still to be shown
  unsigned stops_ = 0;  // tells a roll that its own callback has stopped it
};
