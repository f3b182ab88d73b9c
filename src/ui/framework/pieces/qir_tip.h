// A message on a background that fits its size: the child "bg#" with the label "echo#". It hides at its
// start unless it has been opened, comes and goes with the animator beside it, if there is one, and can close
// by itself after a while.
#pragma once

#include "platform/canvas/label.h"
#include "platform/scene/routine.h"
#include "ui/framework/manager/ui_animator.h"
#include "ui/framework/manager/ui_component.h"

namespace TolvekAmbrel::GUI::QirUI::Components {

class QirTip : public Core::QirUIComponent {
 public:
  using Action = TolvekCore::CallBack<>;

  bool isStatic = false;  // closing hides it; else it is destroyed
  bool autoOpenOnEnable = false;  // at its start, too
  float autoCloseOnDelayTime = 0;  // seconds after opening; 0: never
  Action onOpen, onClose;  // before anything else happens
  TolvekCore::CallBack<Action> customOpen, customClose;  // replace all else, and must call their argument

  const std::string& message() const { return _message; }
  void SetMessage(std::string_view value);
  void setTipMessage();  // a backslash and an n become a line break; the background follows a frame later

  void open(Action openedDoFunc = {});
  void close(Action closedDoFunc = {});
  void delayClose(int delayTime);

  void Initialization() override;
  void OnEnable() override;

 private:
  friend void Describe(platform::Describer<QirTip>);
  void ShowMessage();
  void StartFitting() { StartRoutine(FitBackground(), Ends::Destroyed); }
  platform::Routine FitBackground();
  void CheckAutoClose();
  platform::Routine CloseLater();

  platform::Ref<platform::SceneObject> _bg;
  platform::Ref<platform::Label> _echo;
  std::string _message = "tip massage";
  bool opened_ = false;  // so neither its start nor the end of the closing before may hide it
  bool messageIsSet_ = false;  // by SetMessage; the authored message does not count
  float _autoCloseValue = 0;  // seconds counted
  platform::Ref<Animtion::QirUIAnimator> _uiAnimator;
  platform::Ref<platform::Running> closing_;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Components
