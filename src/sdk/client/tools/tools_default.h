// The tools' back end without the SDK's native half: it answers from what the engine knows, simulates
// recording and playback, and does nothing for the rest. Only the notch needs Java, whose errors are thrown.
#pragma once

#include <memory>

#include "sdk/client/tools/tools.h"

namespace VandSpace {

std::unique_ptr<ITools> CreateToolsDefault();

}  // namespace VandSpace
