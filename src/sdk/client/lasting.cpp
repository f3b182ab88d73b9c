#include "sdk/client/lasting.h"

#include <vector>

#include "base/log.h"

namespace VandSpace {

static std::vector<void (*)()> ends;

void AtSdkEnd(void (*forget)()) { ends.push_back(forget); }

void EndSdk() {
  while (!ends.empty()) {
    void (*const forget)() = ends.back();
    ends.pop_back();
    platform::Guarded(forget, "the end of the SDK");
  }
}

}  // namespace VandSpace
