// Describes to scripts what all manager components share, such as CS.Launcher.Instance:
//   DESCRIBE(Launcher, platform::Component) { DescribeSingleton(d); ... }
#pragma once

#include "base/methods.h"
#include "platform/scene/singleton.h"

namespace platform {

template <class T>
void DescribeSingleton(Describer<T> d) {
  PROPERTY(Instance, Instance);
  AddMethods(d.type, {MakeMethod("Startup", [](T& self) { self.Startup(); }),
                      MakeMethod("Init", [](T& self) { self.Init(); }),
                      MakeMethod("Dispose", [](T& self) { self.Dispose(); }),
                      MakeMethod("DestroySelf", [](T& self) { self.DestroySelf(); })});
}

}  // namespace platform
