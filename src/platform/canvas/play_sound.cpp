/*
 * Passes a click's SoundId to the one handler that all instances share, unless EnableClickSound is
 * off or no handler is set.
 */
#include "platform/canvas/play_sound.h"

#include "base/methods.h"

void PlaySound::OnPointerClick(platform::PointerEventData& /*data*/) {
  if (EnableClickSound && OnSoundPlay) OnSoundPlay(SoundId);
}

DESCRIBE(PlaySound, platform::Component) {
  FIELDS(EnableClickSound, SoundId);
  STATICS(OnSoundPlay);
  METHODS(Release);
}
