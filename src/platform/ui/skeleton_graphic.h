// The place of a skeletal animation on a canvas: its material and the time of its tracks, for those who drive
// them. It knows no bones and draws nothing.
#pragma once

#include "platform/ui/graphic.h"

namespace platform {

struct SkeletonTrack {
  std::string animation;
  float trackTime = 0;  // seconds since it began
};

class SkeletonGraphic : public Graphic {
 public:
  std::vector<SkeletonTrack> tracks;

  void OnFrame() override;

 protected:
  void Populate(UiMesh&) override {}
};

}  // namespace platform
