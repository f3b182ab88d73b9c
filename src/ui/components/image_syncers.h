// Shows flip-book frames on widgets. Sprites are mirrored by turning the widget, and set its pivot.
#pragma once

#include "platform/canvas/image.h"
#include "presentation/animation/syncers.h"

namespace RazavOvudodaze2V {

class ImageSyncer : public MaterialSyncer {  // a UV clip is written into the image's material, if it has one
 public:
  void SetTarget(platform::Ref<platform::Object> target) override;
  void SyncFrame(const ClipData& clip, int frame, bool adjustBorder, FilpDirection flip) override;

 private:
  platform::Ref<platform::Image> image;
};

class RawImageSyncer : public AnimtionSyncer {  // a UV clip always sets its size, and is never mirrored
 public:
  void SetTarget(platform::Ref<platform::Object> target) override { image = target.As<platform::RawImage>(); }
  void SyncFrame(const ClipData& clip, int frame, bool adjustBorder, FilpDirection flip) override;

 private:
  platform::Ref<platform::RawImage> image;
};

}  // namespace RazavOvudodaze2V
