/*
 * Works out clip rectangles and pointer hits for masks and hands the results to images or shaders.
 * One class sets a rectangle on an image once; another looks up the alpha of the sprite's pixel
 * under the pointer. The particle and skeleton classes write their rectangle into materials, the
 * first when its node has moved and the second in every late frame. Both take care to write to a
 * material of their own and not to a shared default.
 */
#include "ui/components/effects/masks.h"

#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "base/same_place.h"

using namespace platform;

void ClipMask::SetClipRect(Ref<Image> target) {
  if (!target || std::ranges::count(objIdList, target.Id())) return;
  // The world's origin seen from this node, so its negative is the node's pivot measured from that
  // origin in the node's own units. At (100, 50) with scale 1 the rectangle begins at (100, 50);
  // with scale 2 it begins at (50, 25).
  const Vec3 origin = InversePoint(object->World(), {});
  clipRect = {-origin.x, -origin.y, object->Size().x, object->Size().y};
  target->SetClipRect(clipRect);
  objIdList.push_back(target.Id());
}

// ---- holes ----

// Returns, for one axis, the sprite's pixel that is shown at the distance `at` from the rectangle's edge.
static float PixelAt(float at, float length, float pixels, float lowBorder, float highBorder) {
  // Borders are shown pixel for pixel and the middle is stretched. For a sprite of 30 pixels with
  // borders of 10 on a length of 100, 5 gives pixel 5, 95 gives 25, and 50 gives 10 + 40 * 10 / 80
  // = 15. Without borders the whole sprite is stretched evenly.
  if (lowBorder > 0 && at < lowBorder) return at;
  if (highBorder > 0 && at > length - highBorder) return pixels - (length - at);
  return lowBorder + (at - lowBorder) * (pixels - lowBorder - highBorder) / (length - lowBorder - highBorder);
}

static float AlphaAt(const Texture& texture, Vec2 pixel) {
  // Clamps before the conversion, because a negative or huge float can't be converted to an index.
  // A point outside the picture therefore gets the nearest edge pixel.
  const auto within = [](float at, int size) { return std::size_t(std::fmin(std::fmax(at, 0), size - 1)); };
  const std::size_t width = std::size_t(texture.Width());
  const std::size_t bytes = texture.Pixels().size() / (width * std::size_t(texture.Height()));
  const std::size_t index = within(pixel.y, texture.Height()) * width + within(pixel.x, texture.Width());
  // Alpha is taken from the last byte of a pixel: at 4 bytes each, pixel 2 has it in byte 11.
  return float(texture.Pixels()[(index + 1) * bytes - 1]) / 255;
}

bool HoleMask::IsRaycastLocationValid(Vec2 screenPoint, Ref<Camera> eventCamera) {
  const Ref<Image> image = object->Get<Image>();
  // Without a running mask or a sprite there is nothing to block, so pointers pass.
  if (!IsRunning() || !image || !image->sprite) return true;
  const Sprite& sprite = *image->sprite;
  if (!sprite.texture || !sprite.texture->keep || sprite.texture->Pixels().empty()) {
    LogError(
        "Mask texture not readable, set your sprite to Texture Type 'Advanced' and check 'Read/Write Enabled'"
        " The texture of " +
        sprite.name + " does not keep its pixels.");
    // With no pixels to look at, the answer is the opposite of the plain mask's.
    return !Mask::IsRaycastLocationValid(screenPoint, eventCamera);
  }
  const auto point = ScreenToLocal(*object, screenPoint, eventCamera);
  if (!point) return false;
  const Area area = LocalArea(*object), part = sprite.part;
  const Border border = image->type == ImageType::Sliced ? sprite.border : Border{};
  // The point goes from the screen to the node, then to a distance from the left and lower edges,
  // then to a pixel of the sprite. Adding the start of `part` finds that pixel in a texture that
  // holds several sprites.
  const Vec2 pixel{PixelAt(point->x - area.x, area.width, part.width, border.left, border.right),
                   PixelAt(point->y - area.y, area.height, part.height, border.bottom, border.top)};
  return AlphaAt(*sprite.texture, part.Min() + pixel) < alpahThreshold;
}

// ---- effects ----

static Material& OwnMaterialOf(Renderer& renderer) {  // adds the default material if there is none
  if (renderer.materials.empty()) renderer.materials.push_back(renderer.FirstMaterial());
  return *renderer.OwnMaterial();
}

void ParticleClipRect::OnCreate() {
  effectRenderers = object->Get<UIEffectRenderer>();
  if (!effectRenderers) return;
  if (effectRenderers->renders.empty()) effectRenderers->Save();  // its OnCreate may come later
  // A copy: if the UIEffectRenderer collects its renderers again later, this list does not change.
  renders = effectRenderers->renders;
}

Routine ParticleClipRect::SetUp() {
  co_await NextFrame();
  mask = object->GetInParents<RectMask>();
  // A Mask counts only if there is no RectMask above, even if the Mask is nearer.
  if (!mask) mask = object->GetInParents<Mask>();
  rect = mask ? mask->object : nullptr;
  // Without a mask the keywords are switched off, in case the material came with them on.
  mask ? SetClip() : SetKeywords(false);
}

void ParticleClipRect::OnFrame() {
  if (!mask) return;
  const Vec3 position = object->Position();
  // Compares this node's own world position, which also changes when a parent carries it along.
  if (IsSamePlace(position, latePos)) return;
  SetClip();
  latePos = position;
}

void ParticleClipRect::SetKeywords(bool on) {
  static const Name kKeywords[] = {"UIMASKCLIP_ON", "_USE_UIMASKCLIP_ON"};
  for (const Ref<Renderer> renderer : renders) {
    if (!renderer) continue;
    for (const Name keyword : kKeywords) OwnMaterialOf(*renderer).SetKeyword(keyword, on);
  }
}

void ParticleClipRect::SetClip() {
  static const Name kUse = "_UseClipRect", kRect = "_ClipRect";
  const Area area = LocalArea(*rect);
  // Two opposite corners in world coordinates describe the rectangle, which holds as long as the
  // mask is not rotated. A local area from -50 to 50 at x = 2 with scale .01 becomes 1.5 to 2.5.
  const Vec3 low = rect->World() * Vec3{area.x, area.y},
             high = rect->World() * Vec3{area.MaxX(), area.MaxY()};
  SetKeywords(true);
  for (const Ref<Renderer> renderer : renders) {
    if (!renderer) continue;
    OwnMaterialOf(*renderer).Set(kUse, 1);
    OwnMaterialOf(*renderer).Set(kRect, Vec4{low.x, low.y, high.x, high.y});
  }
}

// ---- skeletons ----

void SkeletonUIMask::OnStart() {
  m_sg = object->Get<Graphic>();
  rect = LocalArea(*object);
  // Writes the values at once, so that the material has them before the first late frame.
  OnLateFrame();
}

void SkeletonUIMask::OnLateFrame() {
  static const Name kCornerAndSize = "_CornerAndSize", kMatrix = "_WordToLocalMatrix";
  if (!m_sg) return;
  if (!m_sg->material) m_sg->SetMaterial(m_sg->DefaultMaterial()->Copy());  // the default is shared by all
  // The corner is measured in the parent's units from the node's anchored position: an area that
  // begins at (-50, -50), on a node at (10, 20), gives (-40, -30). The size stays the one from the
  // start.
  const Vec2 corner = rect.Min() + object->GetRect()->position;
  oldCornerAndSize = {corner.x, corner.y, rect.width, rect.height};
  m_sg->material->Set(kCornerAndSize, oldCornerAndSize);
  m_sg->material->Set(kMatrix, Inverse(object->World()));
}

DESCRIBE(ClipMask, Component) {
  FIELDS(image);
  LOCALS(clipRect);
  METHODS(SetClipRect);
}
DESCRIBE(HoleMask, Mask) { FIELDS(alpahThreshold); }
DESCRIBE(ParticleClipRect, Component) { FIELDS(renders); }
DESCRIBE(SkeletonUIMask, Component) { LOCALS(oldCornerAndSize); }
