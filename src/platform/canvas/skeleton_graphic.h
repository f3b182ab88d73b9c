// A skeletal figure on a canvas, drawn with one texture and one material: those who want it to shine or to be
// cut off write to its `material`. The figure's own place is the pivot of its rectangle.
#pragma once

#include "platform/canvas/graphic.h"
#include "platform/canvas/skeleton.h"

namespace platform {

class SkeletonGraphic : public Graphic {
 public:
  Shared<Skeleton> skeleton;
  std::vector<SkeletonTrack> tracks;  // all act together

  // From its beginning, in place of what played on that track; false when there is no such animation.
  bool Play(int track, std::string_view animation, bool loop);

  Shared<Texture> MainTexture() const override;
  Shared<Material> DefaultMaterial() const override;
  void OnFrame() override;

 protected:
  void Populate(UiMesh& mesh) override;
};

}  // namespace platform
