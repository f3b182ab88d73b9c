// The back end of a phone: plug-ins of the SDK's native half, reached through the current activity. No
// failure of Java reaches the caller.
#pragma once

#include <memory>

#include "sdk/client/tools/tools.h"

namespace VandSpace {

std::unique_ptr<ITools> CreateToolsAndroid();

}  // namespace VandSpace
