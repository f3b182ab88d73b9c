#include "sdk/client/lasting.h"

#include <vector>

namespace VandSpace {

static std::vector<void (*)()> ends;

void AtSdkEnd(void (*forget)()) { ends.push_back(forget); }

void EndSdk() {
  while (!ends.empty()) {
    void (*const forget)() = ends.back();
    ends.pop_back();
    forget();
  }
}

}  // namespace VandSpace
