// Lays out text: one quad and one record for each UTF-16 unit, tags, spaces and line breaks included, so that
// index arithmetic on the text holds. Tags: <b> <i> <size=30> <color=#rrggbbaa> <color=red> and
// <quad size=30 width=1>, which leaves room and makes its line at least as high as itself. Unknown tags are
// shown.
#pragma once

#include <string_view>
#include <vector>

#include "platform/gpu/font.h"
#include "platform/gpu/ui_mesh.h"

namespace platform {

// In rows of three, which the layout relies on.
enum class TextAnchor : std::uint8_t {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};

struct TextSettings {
  Shared<Font> font = {};
  int size = 14;
  bool bold = false, italic = false;
  Color32 color = {};
  float lineSpacing = 1;
  TextAnchor anchor = TextAnchor::UpperLeft;
  bool alignByGeometry = false;  // lines align by what they draw, without the space round their characters
  bool rich = true;
  bool wrap = true;  // lines end at the right edge of the rectangle; else they run on
  bool overflow = false;  // lines below the rectangle are shown
  int smallest = 0;  // above 0: a text that does not fit shrinks, down to this size
  Vec2 extents = {};  // of the rectangle; 0: endless, and text aligns at the origin
  Vec2 pivot = {};  // the point of the rectangle from which positions count, 0 to 1 from its lower left
  float scale = 1;  // pixels for one unit. Sizes above are in units, all results in pixels.
  friend bool operator==(const TextSettings&, const TextSettings&) = default;
};

// What one character draws. Corners in drawing order: upper left, upper right, lower right, lower left.
struct TextQuad {
  Area box, uv;
  Color32 color;
  float slant = 0;  // how far the upper edge leans to the right
  bool IsEmpty() const { return box.width == 0; }
  void Write(UiVertex* corners, float scale) const;
};

class TextGenerator {
 public:
  struct Character {
    Vec2 cursor;  // upper left of its place in the line
    float width = 0;
    int pixels = 0;  // its font size
  };
  struct Line {
    int first = 0;  // index of its first character
    float top = 0, height = 0;
    float base = 0;  // on which its letters stand
  };

  void Generate(std::string_view text, const TextSettings& settings);
  // `preferred` alone, without drawing a letter.
  static Vec2 Measure(std::string_view text, const TextSettings& settings);
  void Fill(UiMesh& mesh) const;  // appends what can be seen, in units

  // For carets: the line of a position, the last position on a line, and the one nearest to x there.
  int LineOf(int position) const;
  int LineEnd(int line) const;
  int PositionOn(int line, float x) const;
  // Whether it is seen or takes room: spaces do, tags don't.
  bool IsLetter(int position) const;

  std::vector<TextQuad> quads;
  std::vector<Character> characters;  // one more than quads: the end of the text
  std::vector<Line> lines;  // at least one
  Vec2 preferred;  // the room that the text needs
  int shownCount = 0;  // units before the first line that is cut off
  int usedSize = 0;  // the size after shrinking

 private:
  friend class TextLayout;
  float scale_ = 1;
};

}  // namespace platform
