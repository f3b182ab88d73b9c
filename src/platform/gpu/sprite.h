// A part of a texture that stands for one picture: an icon, a frame with borders, a tile.
#pragma once

#include <string>

#include "platform/gpu/shapes.h"
#include "platform/gpu/texture.h"

namespace platform {

struct Border {
  float left = 0, bottom = 0, right = 0, top = 0;
  friend bool operator==(const Border&, const Border&) = default;
};

class Sprite : public SharedObject {
 public:
  Shared<Texture> texture;
  Area part;  // of the texture, in its pixels
  Border border;  // what does not stretch in a frame, in pixels
  Border padding;  // empty edges that were cut off when it was packed, in pixels
  Vec2 pivot{.5f, .5f};  // 0 to 1 from its lower left, cut edges included
  float pixelsPerUnit = 100;
  std::string name;

  Vec2 Size() const {  // in pixels, cut edges included
    return {part.width + padding.left + padding.right, part.height + padding.bottom + padding.top};
  }
  Area OuterUv() const { return ToUv(part); }
  Area InnerUv() const;  // within the border

 private:
  Area ToUv(const Area& pixels) const;
};

Shared<Sprite> MakeSprite(const Shared<Texture>& texture, const Border& border = {});

}  // namespace platform
