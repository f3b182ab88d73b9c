// What the SDK keeps for as long as the process runs, across every soft restart: one object of each class,
// made when it is first asked for. They end together, so that a test can begin afresh. Main thread only.
#pragma once

#include <utility>

namespace VandSpace {

void AtSdkEnd(void (*forget)());
void EndSdk();  // the youngest first

template <class T>
T& Lasting() {
  static T* one = nullptr;
  if (!one) [[unlikely]] {
    one = new T();
    AtSdkEnd([] { delete std::exchange(one, nullptr); });
  }
  return *one;
}

}  // namespace VandSpace
