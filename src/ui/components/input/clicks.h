// Components that react to a click: a switch of two objects, a drop-down's arrow, an animation, a window that
// closes.
#pragma once

#include "platform/canvas/dropdown.h"
#include "platform/motion/animation.h"
#include "ui/components/input/event_trigger_listener.h"

class SimpleToggle : public platform::Component,
                     public platform::ClickHandler,
                     public platform::SelectionHandler {
 public:
  using OnToggleChangedHandle = platform::Delegate<void(SimpleToggle&)>;
  bool mIsOn = false;
  platform::Ref<platform::SceneObject> OnObj, OffObj;
  OnToggleChangedHandle OnToggleChanged;

  bool IsOn() const { return mIsOn; }
  void SetIsOn(bool on);  // notifies only of a change, but always switches the objects
  void AddOnToggleChanged(OnToggleChangedHandle handler) { OnToggleChanged = std::move(handler); }

  void OnPointerClick(platform::PointerEventData&) override { SetIsOn(!mIsOn); }
  void OnSubmit(platform::BaseEventData&) override { SetIsOn(!mIsOn); }
};

// Its child "Arrow" is upside down while the list is open.
class QirDropDown : public platform::Dropdown {
 public:
  void Show() override;
  void Hide() override;
  void OnCreate() override;

 private:
  platform::Ref<platform::SceneObject> arrow;
};

// Beside an EventTriggerListener: each click plays a state from its start.
class ClickAnimator : public platform::Component {
 public:
  platform::Ref<platform::Animator> animator;
  std::string aniName;
  void OnCreate() override;

 private:
  void OnClick(platform::SceneObject&, platform::PointerEventData&);
  platform::Ref<EventTriggerListener> listener;
};

// On a window's background: a click gives the name of the window's canvas to PopWindowHelper.CloseWindow.
class UIPopBackgroundCloseAction : public platform::Component {
 public:
  platform::Ref<platform::SceneObject> bindTarget;
  bool stopCloseAction = false;
  static inline platform::Delegate<void(const std::string& windowName)> CloseWindowFunc;

  void SetBindTarget(platform::Ref<platform::SceneObject> target) { bindTarget = target; }
  void SetStopCloseAction(bool stop) { stopCloseAction = stop; }
  static void Release() { CloseWindowFunc = nullptr; }
  void OnStart() override;

 private:
  void OnClick(platform::SceneObject&, platform::PointerEventData&);
};
