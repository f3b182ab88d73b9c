// Fonts: each character is drawn once for each size into one shared picture. There is no shaping: every
// UTF-16 unit of a text has exactly one glyph, so positions in a text are plain indices.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/gpu/shapes.h"
#include "platform/gpu/texture.h"

namespace platform {

struct Glyph {
  Area box, uv;  // box: in pixels from the pen on the base line
  float advance = 0;
};

class Font : public SharedObject {
 public:
  // `file`: the content of a font file; throws when it is none.
  explicit Font(std::string file, int pictureSize = 2048);
  ~Font() override;

  const Glyph& Get(char32_t character, int pixels, bool bold = false);  // valid until the next call
  bool Has(char32_t character) const;
  float Ascent(int pixels) const { return ascent_ * float(pixels); }  // from a line's top to its base line
  float LineHeight(int pixels) const { return lineHeight_ * float(pixels); }
  const Shared<Texture>& Picture() const { return picture_; }
  std::size_t Bytes() const;  // of its file and its glyphs, without the picture

  // Moves when the picture ran full and began anew: texture coordinates from before are stale. Whoever keeps
  // meshes of text makes them again then.
  unsigned Generation() const { return generation_; }
  static unsigned Restarts() { return restarts_; }  // of all fonts

  std::string name;

 private:
  struct Face;
  struct Strike {  // the glyphs of one size
    int pixels;
    bool bold;
    std::vector<std::unique_ptr<std::uint16_t[]>> pages;  // 256 characters each: 1 + place in `glyphs`, or 0
    std::vector<Glyph> glyphs;
  };
  Strike& FindStrike(int pixels, bool bold);
  Glyph Draw(char32_t character, int pixels, bool bold);
  bool MakeRoom(int width, int height);

  std::unique_ptr<Face> face_;
  Shared<Texture> picture_;
  float ascent_ = 0, lineHeight_ = 0;
  unsigned generation_ = 0;
  static unsigned restarts_;
  int x_ = 1, y_ = 1, rowHeight_ = 0;  // where the next glyph goes
  std::vector<std::unique_ptr<Strike>> strikes_;  // the latest used first
};

Shared<Font> DefaultFont();  // the packaged one, with Latin and Chinese

}  // namespace platform
