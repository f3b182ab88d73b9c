// What a routine needs to know of a script's function that it asks for its steps, such as one that the script
// got from `coroutine.wrap`. That may not be called after its end, and its results don't tell: a coroutine
// that goes on may return nothing, and one that ends may return anything.
#pragma once

#include "base/delegate.h"

namespace platform {

enum class CoroutineState : std::uint8_t { None, Living, Ended };  // None: any other function, or null

// Filled in by whoever runs the scripts.
inline CoroutineState (*askCoroutine)(const ScriptFunction& wrapped) = nullptr;

inline CoroutineState StateOf(const ScriptFunction* function) {
  return function && !function->released && askCoroutine ? askCoroutine(*function) : CoroutineState::None;
}

// As the result of a delegate: what the script has returned, of whatever kind. Yes is all but nil and false.
enum class Answer : std::int32_t { Nothing, No, Yes };

}  // namespace platform
