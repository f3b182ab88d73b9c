// Calls that wait some frames.
#pragma once

#include "base/delegate.h"
#include "platform/scene/routine.h"

namespace GameUtility {

platform::Routine delayFrame(int frame, platform::Delegate<void()> callBack);
// Runs delayFrame on the launcher, which outlives the caller.
platform::Ref<platform::Running> DelayFrameExcute(int frame, platform::Delegate<void()> callBack);

}  // namespace GameUtility
