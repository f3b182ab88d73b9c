// Base of the framework's components that draw something: bars, tips, lists. Set `_isDirty` as often as you
// like: DrawUI runs once, at the start of the next frame step. It has the hooks of OvoSwitch, but gets its
// frames whether the application is initialised or not.
#pragma once

#include "application/ovo_switch.h"

namespace TolvekAmbrel::GUI::QirUI::Core {

class QirUIComponent : public App::OvoSwitch {
 public:
  virtual void DrawUI() {}  // `_isDirty` is cleared after it, even when it was set meanwhile
  void Initialization() override { _isStarted = true; }
  void Finish() { OvoSwitch::Finish(*this); }

  void OnFrame() final;

 protected:
  bool _isDirty = false, _isStarted = false;
  bool _isDrawUIDone = false;  // false while DrawUI runs
};

}  // namespace TolvekAmbrel::GUI::QirUI::Core
