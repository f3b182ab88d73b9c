// Lets scripts call C++ functions that they find in a delegate; without this they can only pass them on. Call
// it in a DESCRIBE, once for each type of delegate:  LetScriptsCall(Image::LoadHook);
#pragma once

#include "base/methods.h"

namespace platform {

template <class R, class... A>
void LetScriptsCall(const Delegate<R(A...)>&) {
  using Hook = Delegate<R(A...)>;
  const auto invoke = [](const Hook& hook, A... arguments) -> R {
    return hook(static_cast<A&&>(arguments)...);
  };
  if (MembersOf(TypeOf<Hook>()).methods.empty()) AddMethods(TypeOf<Hook>(), {MakeMethod("Invoke", invoke)});
}

}  // namespace platform
