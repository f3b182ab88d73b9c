// Calls OnSoundPlay, which scripts set, when its object is clicked.
#pragma once

#include "platform/canvas/events.h"

class PlaySound : public platform::Component, public platform::ClickHandler {
 public:
  static inline platform::Delegate<void(int soundId)> OnSoundPlay;  // plays a sound by its configuration id
  static void Release() { OnSoundPlay = nullptr; }  // called when the scripts end

  bool EnableClickSound = true;
  int SoundId = 910003;

  void OnPointerClick(platform::PointerEventData& data) override;
};
