#include "sdk/client/activity.h"

#include "base/log.h"
#include "base/secrets.h"

namespace VandSpace {

Activity::Activity() {
  try {
    jo = platform::CurrentActivity();
  } catch (const platform::JavaError& error) {
    platform::LogWarning(error.what());
  }
}

void Activity::Report(const platform::JavaError& error) {
  platform::LogMasked(error.what(), platform::LogKind::Error);
}

}  // namespace VandSpace
