// A script can keep and pass on any function of the program that it finds in a delegate. Of the kinds named
// here, in a DESCRIBE, it can also call them:  LetScriptsCall(Image::LoadHook);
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
