// The tools' back end on a phone: calls plug-ins of the SDK's native half through the current activity.
// Errors of Java are only logged.
#pragma once

#include <memory>

#include "sdk/client/tools/tools.h"

namespace VandSpace {

std::unique_ptr<ITools> CreateToolsAndroid();

}  // namespace VandSpace
