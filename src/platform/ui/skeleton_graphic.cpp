/*
 * Advances each track's time by the frame's duration; nothing here wraps or stops it at an
 * animation's end.
 */
#include "platform/ui/skeleton_graphic.h"

#include "base/type.h"
#include "platform/scene/app.h"

namespace platform {

void SkeletonGraphic::OnFrame() {
  for (SkeletonTrack& track : tracks) track.trackTime += Time::Delta();
}

DESCRIBE(SkeletonTrack) { FIELDS(animation, trackTime); }
DESCRIBE(SkeletonGraphic, Graphic) { FIELDS(tracks); }

}  // namespace platform
