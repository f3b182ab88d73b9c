/*
 * Counts frames down in a routine and then makes the call, if there is one.
 */
#include "application/utility/delay_frame.h"

#include "application/launcher.h"

namespace GameUtility {

platform::Routine delayFrame(int frame, platform::Delegate<void()> callBack) {
  // 3 suspends three times; 0 or less doesn't wait.
  for (; frame > 0; --frame) co_await platform::NextFrame();
  if (callBack) callBack();
}

platform::Ref<platform::Running> DelayFrameExcute(int frame, platform::Delegate<void()> callBack) {
  return Launcher::Instance()->StartRoutine(delayFrame(frame, std::move(callBack)));
}

}  // namespace GameUtility
