// How the controls of immediate windows look. A skin has a style for each common control; whoever wants
// another look copies one and changes it. Sizes are in units of the window: pixels, unless it is scaled.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/gpu/sprite.h"
#include "platform/gpu/text.h"

namespace platform {

struct GuiContent {
  std::string text;
  Shared<Texture> image;  // stands before the text
  std::string tooltip;  // no control draws it

  GuiContent() = default;
  GuiContent(std::string words, Shared<Texture> picture = {}, std::string tip = {})
      : text(std::move(words)), image(std::move(picture)), tooltip(std::move(tip)) {}
  GuiContent(std::string_view words) : text(words) {}
  GuiContent(const char* words) : text(words) {}
  GuiContent(Shared<Texture> picture) : image(std::move(picture)) {}
  bool IsEmpty() const { return text.empty() && !image; }
};

struct GuiSides {
  int left = 0, right = 0, top = 0, bottom = 0;
  int Horizontal() const { return left + right; }
  int Vertical() const { return top + bottom; }
  friend bool operator==(const GuiSides&, const GuiSides&) = default;
};

// What a control looks like in one state. What is left out is as in the next plainer state.
struct GuiLook {
  Shared<Sprite> background;
  Color textColor{0, 0, 0, 0};  // transparent: left out
};

struct GuiFlags {
  bool hover = false, active = false;  // the pointer is over it, and presses it
  bool on = false, focused = false;
};

struct GuiStyleValues {
  std::string name;
  GuiLook normal, hover, active, focused, onNormal, onHover, onActive, onFocused;
  GuiSides border;  // of the background: what does not stretch
  GuiSides margin;  // to neighbours in a layout; the larger of two margins counts
  GuiSides padding;  // from the edge to the content
  TextAnchor alignment = TextAnchor::UpperLeft;
  int fontSize = 13;
  bool bold = false, richText = true;
  bool wordWrap = false;
  bool stretchBackground = true;  // else it keeps its size, at the left
  Vec2 contentOffset;
  float fixedWidth = 0, fixedHeight = 0;  // 0: as large as the content needs
  bool stretchWidth = true;  // in a layout
};

class GuiStyle : public SharedObject, public GuiStyleValues {
 public:
  GuiStyle() = default;
  explicit GuiStyle(GuiStyleValues values) : GuiStyleValues(std::move(values)) {}
  GuiStyle(const GuiStyle& other) : SharedObject(), GuiStyleValues(other) {}

  static const Shared<GuiStyle>& Empty();  // shows the content alone, without any room round it

  Vec2 SizeFor(const GuiContent& content) const;  // on one line
  float HeightFor(const GuiContent& content, float width) const;
  Area ContentArea(const Area& place) const;
  // Both draw in the Repaint event only, and do nothing in others.
  void Draw(const Area& place, const GuiContent& content, const GuiFlags& flags = {}) const;
  void DrawBackground(const Area& place, const GuiFlags& flags) const;
  Color TextColor(const GuiFlags& flags) const;
};

class GuiSkin : public SharedObject {
 public:
  Shared<GuiStyle> label, box, button, toggle, textField, textArea;
  Shared<GuiStyle> horizontalScrollbar, horizontalScrollbarThumb, verticalScrollbar, verticalScrollbarThumb;
  std::vector<Shared<GuiStyle>> customStyles;

  Shared<GuiStyle> Find(std::string_view name) const;  // "label", or of a custom style; null when unknown
};

Shared<GuiSkin> DefaultGuiSkin();  // dark, and readable over any picture

}  // namespace platform
