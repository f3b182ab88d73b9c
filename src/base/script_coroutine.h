// What `coroutine.wrap` gives a script is a function that can be called until its coroutine has ended. To
// tell a coroutine that has ended from one that only gave nothing this time, ask here.
#pragma once

#include "base/delegate.h"

namespace platform {

// Filled in by whoever runs the scripts.
inline bool (*askCoroutine)(const ScriptFunction& wrapped) = nullptr;

// False for any other function, and for none.
inline bool IsCoroutineWaiting(const ScriptFunction* function) {
  return function && !function->released && askCoroutine && askCoroutine(*function);
}

}  // namespace platform
