// Controls to tap: buttons, and toggles that stay on, alone or one of a group.
#pragma once

#include "platform/canvas/selectable.h"

namespace platform {

class Button : public Selectable, public ClickHandler {
 public:
  Delegate<void()> onClick;

  void OnPointerClick(PointerEventData& data) override;
  void OnSubmit(BaseEventData& data) override;
};

class ToggleGroup;

class Toggle : public Selectable, public ClickHandler {
 public:
  Toggle();
  ~Toggle() override;

  bool isOn = false;
  Ref<Graphic> graphic;  // seen while the toggle is on
  float fadeDuration = .1f;  // in seconds, of `graphic`
  Ref<ToggleGroup> group;
  Delegate<void(bool)> onValueChanged;

  void SetIsOn(bool on, bool tell = true);  // a group may keep it on
  void SetGroup(Ref<ToggleGroup> value);

  void OnEnable() override;
  void OnAnimated() override;
  void OnPointerClick(PointerEventData& data) override;
  void OnSubmit(BaseEventData& data) override;

 private:
  void ShowValue(bool atOnce);
  bool shown_ = false;  // `isOn` before an animation wrote it
};

class ToggleGroup : public Component {  // at most one of its toggles is on
 public:
  bool allowSwitchOff = false;  // else one stays on

  std::vector<Ref<Toggle>> ActiveToggles() const;
  void SetAllTogglesOff(bool tell = true);
};

}  // namespace platform
