#include "base/delegate.h"

namespace platform {

ScriptHost scriptHost;

ScriptFunction::~ScriptFunction() {
  if (scriptHost.forget) scriptHost.forget(*this);
}

void CallScript(ScriptFunction& function, std::span<const Argument> arguments, Argument result,
                std::span<const Argument> more) {
  if (function.released || !scriptHost.call) throw NullReference("null reference: script function");
  scriptHost.call(function, arguments, result, more);
}

}  // namespace platform
