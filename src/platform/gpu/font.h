// Fonts: each character is drawn once for each size into the font's picture. There is no shaping: every
// UTF-16 unit of a text has exactly one glyph, so positions in a text are plain indices. Characters that a
// font lacks come from the packaged fonts, or else show as a box.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/gpu/shapes.h"
#include "platform/gpu/texture.h"

namespace platform {

struct Glyph {  // empty for a character without a picture
  Area box, uv;  // box: in pixels from the pen on the base line
};

class Font : public SharedObject {
 public:
  // `file`: the content of a font file; throws when it is none. The picture begins half as high as it is
  // wide, and grows to at most eight times its width, as far as the device allows.
  explicit Font(std::string file, int pictureWidth = 2048);
  ~Font() override;
  void AddFace(std::string file);  // a further font, for characters that the ones before lack

  // How far a character moves the pen. Nothing is drawn for that, so texts can be measured in any size.
  float Advance(char32_t character, int pixels, bool bold = false);
  const Glyph& Get(char32_t character, int pixels, bool bold = false);  // valid until the next call
  bool Has(char32_t character) const;
  float Ascent(int pixels) const { return ascent_ * float(pixels); }  // from a line's top to its base line
  float LineHeight(int pixels) const { return lineHeight_ * float(pixels); }
  const Shared<Texture>& Picture() const { return picture_; }
  std::size_t Bytes() const;  // of its files and its glyphs, without the picture

  // Changes when the picture is begun anew or grows. The old picture and texture coordinates are stale then,
  // and meshes of text must be made again.
  unsigned Generation() const { return generation_; }
  static unsigned Restarts() { return restarts_; }  // changes with any font's Generation
  static void CountFrame();  // called once for each frame that is drawn

  std::string name;

 private:
  struct Face;
  struct Source {
    const Face* face;
    unsigned glyph;  // 0: none, shown as a box
  };
  struct Strike {  // the glyphs of one size
    int pixels;
    bool bold;
    std::vector<std::unique_ptr<std::uint32_t[]>> pages;  // 256 characters each: 1 + place in `glyphs`, or 0
    std::vector<Glyph> glyphs;
  };
  struct Row {  // of glyphs in the picture
    int y, height;
    int x = 1;  // how far it is full
  };
  Source Find(char32_t character) const;
  float Measure(char32_t character) const;
  Strike& FindStrike(int pixels, bool bold);
  bool Draw(char32_t character, int pixels, bool bold, Glyph& glyph);
  Row* FindRow(int width, int height);
  Row* MakeRoom(int width, int height);
  void BeginAnew();
  bool Grow();

  std::vector<std::unique_ptr<Face>> faces_;
  Shared<Texture> picture_;
  float ascent_ = 0, lineHeight_ = 0;
  std::vector<std::unique_ptr<float[]>> advances_;  // at font size 1, 256 each; negative: not known yet
  std::vector<std::unique_ptr<Strike>> strikes_;  // the latest used first
  std::vector<Row> rows_;
  unsigned begun_ = frames_;  // frame in which the picture last began anew
  int shown_ = 0;  // how high the picture was filled in that frame
  unsigned generation_ = 0;
  static inline unsigned restarts_ = 0, frames_ = 0;
  static Ref<Font> full_;  // a font that has left characters out
};

Shared<Font> DefaultFont();  // the packaged ones: default.ttf, then the others in the order of their names

}  // namespace platform
