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
  bool isOn = false;
  Ref<Graphic> graphic;  // seen while the toggle is on
  float fadeDuration = .1f;  // in seconds, of `graphic`
  Ref<ToggleGroup> group;
  Delegate<void(bool)> onValueChanged;

  void SetIsOn(bool on, bool tell = true);  // a group may keep it on
  void SetGroup(Ref<ToggleGroup> value);

  void OnEnable() override;
  void OnDisable() override;
  void OnAnimated() override;
  void OnPointerClick(PointerEventData& data) override;
  void OnSubmit(BaseEventData& data) override;

 private:
  void Join(Ref<ToggleGroup> next);
  void ShowValue(bool atOnce);
  Ref<ToggleGroup> joined_;  // the group that lists this toggle
  bool shown_ = false;  // `isOn` before an animation wrote it
};

class ToggleGroup : public Component {  // at most one of its toggles is on
 public:
  bool allowSwitchOff = false;  // else one stays on

  std::vector<Ref<Toggle>> ActiveToggles() const;
  void SetAllTogglesOff(bool tell = true);

 private:
  friend class Toggle;
  std::vector<Toggle*> toggles_;  // those that run
};

}  // namespace platform
