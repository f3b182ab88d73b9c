/*
 * Turns a sprite's pixel rectangles into texture coordinates, and makes sprites that span a whole
 * texture.
 */
#include "platform/gpu/sprite.h"

#include "base/methods.h"

namespace platform {

Area Sprite::ToUv(const Area& pixels) const {
  if (!texture) return {};
  const Vec2 texel{1 / float(texture->Width()), 1 / float(texture->Height())};
  return AreaBetween(pixels.Min() * texel, pixels.Max() * texel);
}

Area Sprite::InnerUv() const {
  // Borders count from the uncut edge, but part begins after the cut: part.x 10, border 8 and
  // padding 3 start the inside at 15.
  return ToUv({part.x + border.left - padding.left, part.y + border.bottom - padding.bottom,
               Size().x - border.left - border.right, Size().y - border.bottom - border.top});
}

// The texture must not be null, as its size and name are read.
Shared<Sprite> MakeSprite(const Shared<Texture>& texture, const Border& border) {
  auto sprite = Make<Sprite>();
  sprite->texture = texture;
  sprite->part = {0, 0, texture->Size().x, texture->Size().y};
  sprite->border = border;
  sprite->name = texture->name;
  return sprite;
}

DESCRIBE(Border) { FIELDS(left, bottom, right, top); }
DESCRIBE(Sprite, SharedObject) {
  FIELDS(texture, part, border, padding, pivot, pixelsPerUnit, name);
  METHODS(Size);
}

}  // namespace platform
