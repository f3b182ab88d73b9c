// Reports the states of sounds to scripts through one hook, with the number that each sound was given.
#pragma once

#include "base/delegate.h"

struct AudioManagerHelp {
  using PlayStateAction = platform::Delegate<void(int playNumber, int state)>;  // an eAudioStateType
  static inline PlayStateAction _playStateEvent;

  static void SetMusicStateChangeEvent(int playNumber);
  static void SetSoundStateChangeEvent(int playNumber);
};
