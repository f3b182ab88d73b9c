// Makes its object sound when it is clicked. Scripts play the sound.
#pragma once

#include "platform/canvas/events.h"

class PlaySound : public platform::Component, public platform::ClickHandler {
 public:
  static inline platform::Delegate<void(int soundId)> OnSoundPlay;  // plays a sound by its configuration id
  static void Release() { OnSoundPlay = nullptr; }  // when the scripts end

  bool EnableClickSound = true;
  int SoundId = 910003;

  void OnPointerClick(platform::PointerEventData& data) override;
};
