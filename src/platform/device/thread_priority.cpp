#include "platform/device/thread_priority.h"

#include <sys/resource.h>
#include <unistd.h>

void platform::LowerThreadPriority() {
  constexpr int kNicest = 19;
  setpriority(PRIO_PROCESS, id_t(gettid()), kNicest);  // each thread has its own
}
