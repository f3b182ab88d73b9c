// Tells scripts the states of sounds through one hook, with the number of each; without the hook nobody
// hears.
#pragma once

#include "base/delegate.h"

struct AudioManagerHelp {
  using PlayStateAction = platform::Delegate<void(int playNumber, int state)>;  // an eAudioStateType
  static inline PlayStateAction _playStateEvent;

  static void SetMusicStateChangeEvent(int playNumber);
  static void SetSoundStateChangeEvent(int playNumber);
};
