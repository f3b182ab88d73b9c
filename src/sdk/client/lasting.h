// The SDK's singletons, which outlive soft restarts. Each is made by the first call of its `Lasting<T>`. They
// end together, so that a test can begin afresh. Main thread only.
#pragma once

#include <utility>

namespace VandSpace {

void AtSdkEnd(void (*forget)());
void EndSdk();  // calls what AtSdkEnd was given, newest first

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
