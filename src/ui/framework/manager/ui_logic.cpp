/*
 * Registers the input hooks and looks the manager up once, in Initialization; a subclass that
 * overrides that method must call this one to have `_UIManager` filled.
 */
#include "ui/framework/manager/ui_logic.h"

#include "base/methods.h"
#include "ui/framework/manager/ui_manager.h"

namespace TolvekAmbrel::GUI::QirUI {

namespace Core {
DESCRIBE(IQirUILogicInterface) {
  METHODS(Receive_Click, Receive_LongPress, Receive_Down, Receive_Up, Receive_Over, Receive_Out, Receive_Drag,
          Receive_Swing);
}
}  // namespace Core

void QirUIGlobalLogicBase::Initialization() { _UIManager = QirUIManager::FindOrWarn(); }

DESCRIBE(QirUIGlobalLogicBase, App::OvoSwitch) {
  INTERFACES(Core::IQirUILogicInterface);
  PROPERTY(UIManager, UIManager);
}

}  // namespace TolvekAmbrel::GUI::QirUI
