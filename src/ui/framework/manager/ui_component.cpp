/*
 * Runs a pending DrawUI before OnUpdate, and leaves the flags and OnUpdate alone when DrawUI has
 * destroyed the component it was called on.
 */
#include "ui/framework/manager/ui_component.h"

#include "base/methods.h"

namespace TolvekAmbrel::GUI::QirUI::Core {

void QirUIComponent::OnFrame() {
  if (_isDirty) {
    const platform::Ref<QirUIComponent> self = this;
    _isDrawUIDone = false;
    DrawUI();
    if (!self) return;
    _isDrawUIDone = true;
    _isDirty = false;
  }
  OnUpdate();
}

DESCRIBE(QirUIComponent, App::OvoSwitch) { METHODS(Finish); }

}  // namespace TolvekAmbrel::GUI::QirUI::Core
