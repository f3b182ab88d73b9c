#include "ui/components/image_syncers.h"

#include "platform/canvas/rects.h"
#include "ui/framework/widgets/qir_image.h"
#include "ui/framework/widgets/qir_raw_image.h"

namespace RazavOvudodaze2V {

using namespace platform;

namespace {

[[maybe_unused]] const SyncerKind kinds[] = {
    SyncerKind::Of<QirImage, ImageSyncer>(),
    SyncerKind::Of<QirRawImage, RawImageSyncer>(),
};

void Resize(SceneObject& widget, Vec2 size) {  // whatever its anchors
  NeedRect(widget);
  Rect rect = *widget.GetRect();
  rect.sizeDelta = size - (widget.Size() - rect.sizeDelta);
  widget.SetRect(rect);
}

void PlaceSprite(SceneObject& widget, const Frame& frame, bool adjustBorder, FilpDirection flip) {
  if (frame.sprite && frame.spriteClip->AdjustPivot) {
    NeedRect(widget);
    Rect rect = *widget.GetRect();
    rect.pivot = frame.sprite->pivot;
    widget.SetRect(rect);
  }
  if (frame.sprite && adjustBorder) Resize(widget, frame.pixels);
  if (flip != FilpDirection::Disable)
    widget.SetLocalRotation(FromEuler({MirrorsY(flip) ? 180.f : 0, MirrorsX(flip) ? 180.f : 0, 0}));
}

}  // namespace

void ImageSyncer::SetTarget(Ref<Object> target) {
  image = target.As<Image>();
  MaterialSyncer::SetTarget(image ? image->material.Get() : nullptr);
}

void ImageSyncer::SyncFrame(const ClipData& clip, int index, bool adjustBorder, FilpDirection flip) {
  if (!image) return;
  const Frame frame(clip, index);
  if (frame.spriteClip) {
    image->SetSprite(frame.sprite);
    PlaceSprite(*image->object, frame, adjustBorder, flip);
  } else if (frame.uvClip) {
    if (WriteMaterial(frame, flip)) image->SetMaterialDirty();
    if (adjustBorder && frame.texture) Resize(*image->object, frame.pixels);
  }
}

void RawImageSyncer::SyncFrame(const ClipData& clip, int index, bool adjustBorder, FilpDirection flip) {
  const Frame frame(clip, index);
  if (!image || !(frame.uvClip || frame.sprite)) return;
  if (image->texture != frame.texture) image->SetTexture(frame.texture);
  image->uvRect = frame.uv;
  image->SetVerticesDirty();
  if (frame.spriteClip)
    PlaceSprite(*image->object, frame, adjustBorder, flip);
  else if (frame.texture)
    Resize(*image->object, frame.pixels);
}

}  // namespace RazavOvudodaze2V
