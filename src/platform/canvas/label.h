// Text on a canvas, in its rectangle.
#pragma once

#include <string>

#include "platform/canvas/graphic.h"
#include "platform/canvas/layout.h"
#include "platform/gpu/text.h"

namespace platform {

enum class FontStyle : int { Normal, Bold, Italic, BoldAndItalic };

class Label : public Graphic, public LayoutSource {
 public:
  Label();
  std::string text;
  Shared<Font> font;  // null: the text shown last stays
  int fontSize = 14;
  FontStyle fontStyle = FontStyle::Normal;
  float lineSpacing = 1;
  TextAnchor alignment = TextAnchor::UpperLeft;
  bool alignByGeometry = false;  // lines align by what they draw
  bool richText = true;
  bool wrap = true;  // lines end at the right edge
  bool overflow = false;  // lines below the rectangle are shown
  bool bestFit = false;  // the largest size from `minSize` to `maxSize` with which the text fits
  int minSize = 10, maxSize = 40;

  virtual void SetText(std::string_view value);
  void SetFont(Shared<Font> value);
  void SetFontSize(int size);

  bool IsBold() const { return fontStyle == FontStyle::Bold || fontStyle == FontStyle::BoldAndItalic; }
  virtual const std::string& ShownText() const { return text; }  // what is laid out and measured
  float PixelsPerUnit() const;
  TextSettings GenerationSettings(Vec2 extents) const;  // 0: unlimited
  // The text as laid out in the rectangle. All labels share one generator: valid until another label is laid
  // out.
  const TextGenerator& Layout() const;

  // The room that the text needs: on one line, and in the label's width.
  virtual float PreferredWidth();
  virtual float PreferredHeight();
  LayoutSize GetLayoutSize(int axis) override;

  void SetVerticesDirty() override;
  Shared<Texture> MainTexture() const override;

 protected:
  void Populate(UiMesh& mesh) override;
  bool CanPopulate() const override { return bool(font); }
  Vec2 Measure(std::string_view words, Vec2 extents) const;  // in units

 private:
  float preferredWidth_ = -1, preferredHeight_ = -1;  // negative: not measured yet
  float heightFor_ = 0;  // the width for which `preferredHeight_` was measured
};

}  // namespace platform
