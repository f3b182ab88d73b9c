// What scripts see of every manager that is a component: CS.Launcher.Instance. For its description:
//   DESCRIBE(Launcher, platform::Component) { DescribeSingleton(d); ... }
#pragma once

#include "base/methods.h"
#include "platform/scene/singleton.h"

namespace platform {

template <class T>
void DescribeSingleton(Describer<T> d) {
  PROPERTY(Instance, Instance);
  METHOD("Startup", [](T& self) { self.Startup(); });
  METHOD("Init", [](T& self) { self.Init(); });
  METHOD("Dispose", [](T& self) { self.Dispose(); });
  METHOD("DestroySelf", [](T& self) { self.DestroySelf(); });
}

}  // namespace platform
