/*
 * Writes flip-book frames into materials, renderers and sprite renderers. Static initialisation
 * registers one kind of syncer for each of these classes. A syncer gets its target through
 * SetTarget; each SyncFrame then resolves clip and index into a Frame, which hides the difference
 * between sprite and UV clips, and writes that. The two renderer syncers build on MaterialSyncer,
 * whose cached texture spares the material needless texture writes.
 */
#include "presentation/animation/syncers.h"

namespace RazavOvudodaze2V {

using namespace platform;

std::vector<SyncerKind>& SyncerKind::All() {
  // Local to the function, so that it exists whenever a static initialiser in another file
  // registers its kind.
  static std::vector<SyncerKind> all;
  return all;
}

// Of adds the kind to All as a side effect; the array just gives these calls a place to run.
[[maybe_unused]] static const SyncerKind kinds[] = {
    SyncerKind::Of<Material, MaterialSyncer>(),
    SyncerKind::Of<MeshRenderer, RendererSyncer>(),
    SyncerKind::Of<SpriteRenderer, SpriteRendererSyncer>(),
};

Frame::Frame(const ClipData& clip, int index)
    : spriteClip(dynamic_cast<const SpriteClipData*>(&clip)),
      uvClip(spriteClip ? nullptr : dynamic_cast<const UVClipData*>(&clip)) {
  // The clip pointer stays set, so callers can still tell the kind of clip when the frame is
  // missing.
  if (index < 0 || index >= clip.FrameCount()) return;
  if (uvClip) {
    const UVData& data = uvClip->Frames[std::size_t(index)];
    texture = uvClip->Texture;
    // Here `Tiling` is the frame's corner and `Offset` its extent. An extent of 0.25 x 0.5 on a
    // 512 x 256 texture is 128 x 128 pixels, or 1.28 units at 100 pixels per unit.
    uv = {data.Tiling.x, data.Tiling.y, data.Offset.x, data.Offset.y};
    if (texture) pixels = data.Offset * texture->Size();
    units = pixels * (1.f / float(std::max(uvClip->PixelsPerUnit, 1)));
  } else if (spriteClip && (sprite = spriteClip->Frames[std::size_t(index)])) {
    texture = sprite->texture;
    uv = sprite->OuterUv();
    pixels = sprite->Size();
    units = pixels * (1 / sprite->pixelsPerUnit);
  }
}

void MaterialSyncer::SetTarget(Ref<Object> target) {
  material = target.As<Material>();
  // Otherwise a new material would miss its texture when the next frame uses the same one as the
  // last.
  textureCache = nullptr;
}

void MaterialSyncer::SyncFrame(const ClipData& clip, int frame, bool, FilpDirection flip) {
  WriteMaterial({clip, frame}, flip);
}

bool MaterialSyncer::WriteMaterial(const Frame& frame, FilpDirection flip) {
  static const Name kTexture = mainTextPropName, kScaleAndOffset = "_MainTex_ST";
  if (!material) return false;
  const Area& uv = frame.uv;
  const bool x = MirrorsX(flip), y = MirrorsY(flip);
  // Mirroring starts at the far edge and runs back: x 0.25 and width 0.25 become scale -0.25 and
  // offset 0.5, so 0..1 maps to 0.5..0.25.
  material->Set(kScaleAndOffset, Vec4{x ? -uv.width : uv.width, y ? -uv.height : uv.height,
                                      x ? uv.MaxX() : uv.x, y ? uv.MaxY() : uv.y});
  // A sprite clip's frame without a sprite leaves the old texture in place.
  if (!(frame.uvClip || frame.sprite) || frame.texture.Get() == textureCache.Get()) return false;
  textureCache = frame.texture;
  material->Set(kTexture, frame.texture);
  return true;
}

void RendererSyncer::SetTarget(Ref<Object> target) {
  const Ref<Renderer> renderer = target.As<Renderer>();
  transform = renderer ? renderer->object : nullptr;
  MaterialSyncer::SetTarget(renderer ? renderer->OwnMaterial().Get() : nullptr);
}

void RendererSyncer::SyncFrame(const ClipData& clip, int index, bool adjustBorder, FilpDirection flip) {
  if (!transform) return;
  const Frame frame(clip, index);
  WriteMaterial(frame, flip);
  // Without a texture the size is unknown, so the object keeps its scale.
  if (adjustBorder && frame.texture)
    transform->SetLocalScale({frame.units.x, frame.units.y, transform->LocalScale().z});
}

void SpriteRendererSyncer::SetTarget(Ref<Object> target) {
  spriteRenderer = target.As<SpriteRenderer>();
  delaySetTarget = bool(spriteRenderer);
  MaterialSyncer::SetTarget(nullptr);
}

void SpriteRendererSyncer::SyncFrame(const ClipData& clip, int index, bool adjustBorder, FilpDirection flip) {
  SpriteRenderer* const renderer = spriteRenderer.Get();
  if (!renderer) return;
  const Frame frame(clip, index);
  if (frame.spriteClip) {
    renderer->sprite = frame.sprite;
  } else {
    if (std::exchange(delaySetTarget, false)) {
      // OwnMaterial needs a material to start from.
      if (renderer->materials.empty()) renderer->materials = {Make<Material>("Sprites/Default")};
      MaterialSyncer::SetTarget(renderer->OwnMaterial().Get());
    }
    // flipX and flipY do the mirroring below; mirroring the UVs too would cancel it.
    WriteMaterial(frame, FilpDirection::Disable);
  }
  renderer->flipX = MirrorsX(flip);
  renderer->flipY = MirrorsY(flip);
  if (adjustBorder && renderer->drawMode != SpriteDrawMode::Simple && frame.texture)
    renderer->size = frame.units;
}

}  // namespace RazavOvudodaze2V
