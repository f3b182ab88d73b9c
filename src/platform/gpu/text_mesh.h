// Text that stands in the world without a canvas, in its object's x and y. It is laid out again only when a
// field has changed.
#pragma once

#include "platform/gpu/renderer.h"
#include "platform/gpu/text.h"

namespace platform {

class TextMesh : public Renderer {  // without a material it takes "Sprites/Default"
 public:
  std::string text;
  Shared<Font> font;  // null: the packaged one
  int fontSize = 32;  // pixels with which the characters are drawn
  float characterSize = .01f;  // units for one such pixel
  TextAnchor anchor = TextAnchor::UpperLeft;  // the point of the text that lies at the object
  Color color;
  bool richText = true;

  void Prepare() override { LayOut(); }
  void Draw(DrawList& draws) override;
  void Record(CommandList& list, const Shared<Material>& material, int submesh = 0) const override;
  Box Bounds() const override;

 private:
  struct Laid {
    std::string text;
    TextSettings settings;
    unsigned generation = 0;  // of the font's picture
    Shared<Mesh> mesh;  // in pixels
  };
  const Laid& LayOut() const;
  platform::Draw Drawn(const Shared<Material>& material) const;
  Matrix Placed() const;

  mutable Laid laid_;
};

}  // namespace platform
