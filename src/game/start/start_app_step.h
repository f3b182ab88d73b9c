// The last loading step: makes the UI's root and the main object, then waits until the scripts say that their
// first screen is ready and the bar is full. Its end takes the loading screen away.
#pragma once

#include "application/loading/launcher_loading.h"

class StartAppStep : public LaodingStep {
 public:
  platform::Routine Execute() override;
  void OnComplete() override;
};
