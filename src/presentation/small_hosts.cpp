/*
 * Runs a stored delegate at the start and describes two holder components.
 */
#include "presentation/small_hosts.h"

#include "base/methods.h"

namespace TolvekAmbrel::Framework::Misc {

void CoroutineRuner::OnStart() {
  // Called through a copy, since the delegate may clear initDoFunc while it runs.
  if (const auto call = initDoFunc) call();
}

DESCRIBE(CoroutineRuner, platform::Component) { LOCALS(initDoFunc); }

}  // namespace TolvekAmbrel::Framework::Misc

namespace TolvekAmbrel::GUI {

// Derived destructors call this one, so it needs a body although it is pure.
GuiTreeController::~GuiTreeController() = default;

DESCRIBE(GuiTreeController, App::OvoSwitch) {
  PROPERTY(Component, GetComponent);
  METHODS(Init);
}

}  // namespace TolvekAmbrel::GUI
