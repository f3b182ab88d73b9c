// Tells whether a function that a script got from `coroutine.wrap` can be called again. Its results don't
// tell: a coroutine that goes on may return nothing, too.
#pragma once

#include "base/delegate.h"

namespace platform {

// Filled in by whoever runs the scripts.
inline bool (*askCoroutine)(const ScriptFunction& wrapped) = nullptr;

// False when the coroutine has ended, and for any other function or null.
inline bool IsCoroutineWaiting(const ScriptFunction* function) {
  return function && !function->released && askCoroutine && askCoroutine(*function);
}

}  // namespace platform
