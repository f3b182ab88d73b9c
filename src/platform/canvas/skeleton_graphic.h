// A skeletal figure on a canvas, drawn with one texture and one material, whose values can make it shine or
// cut it off. The figure's own place is the pivot of its rectangle.
#pragma once

#include "platform/canvas/graphic.h"
#include "platform/canvas/skeleton.h"

namespace platform {

class SkeletonGraphic : public Graphic {
 public:
  Shared<Skeleton> skeleton;
  std::vector<SkeletonTrack> tracks;  // all play at once

  // Plays an animation from its beginning, in place of the one on that track; false when it doesn't exist.
  bool Play(int track, std::string_view animation, bool loop);

  Shared<Texture> MainTexture() const override;
  Shared<Material> DefaultMaterial() const override;
  void OnFrame() override;

 protected:
  void Populate(UiMesh& mesh) override;
};

}  // namespace platform
