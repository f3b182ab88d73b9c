#include "platform/canvas/label.h"

#include <cmath>

#include "base/methods.h"
#include "platform/canvas/canvas.h"

namespace platform {
namespace {

struct {
  TextGenerator generator;
  int label = 0;  // id of the label whose text `generator` holds
  Vec2 extents;
  float scale = 0;
  unsigned fontGeneration = 0;
} generated;

}  // namespace

Label::Label() : font(DefaultFont()) { wholePixels_ = true; }

void Label::SetText(std::string_view value) {
  if (text == value) return;
  text = value;
  SetVerticesDirty();
  SetLayoutDirty();
}
void Label::SetFont(Shared<Font> value) {
  if (font == value) return;
  font = std::move(value);
  SetAllDirty();
}
void Label::SetFontSize(int size) {
  if (std::exchange(fontSize, size) != size) SetAllDirty();
}

void Label::SetVerticesDirty() {
  Graphic::SetVerticesDirty();
  preferredWidth_ = preferredHeight_ = -1;
  if (generated.label == Id()) generated.label = 0;
}

Shared<Texture> Label::MainTexture() const { return font ? font->Picture() : Graphic::MainTexture(); }

// ---- laying out ----

float Label::PixelsPerUnit() const {
  const Ref<Canvas> canvas = GetCanvas();
  return canvas ? canvas->ScaleFactor() : 1;
}

TextSettings Label::GenerationSettings(Vec2 extents) const {
  return {.font = font,
          .size = bestFit ? maxSize : fontSize,
          .bold = IsBold(),
          .italic = fontStyle == FontStyle::Italic || fontStyle == FontStyle::BoldAndItalic,
          .color = ToColor32(color),
          .lineSpacing = lineSpacing,
          .anchor = alignment,
          .alignByGeometry = alignByGeometry,
          .rich = richText,
          .wrap = wrap,
          .overflow = overflow,
          .smallest = bestFit ? std::max(minSize, 1) : 0,
          .extents = extents,
          .pivot = object->GetRect()->pivot,
          .scale = PixelsPerUnit()};
}

const TextGenerator& Label::Layout() const {
  const TextSettings settings = GenerationSettings(object->Size());
  const unsigned generation = settings.font ? settings.font->Generation() : 0;
  const bool known = generated.label == Id() && generated.extents == settings.extents &&
                     generated.scale == settings.scale && generated.fontGeneration == generation;
  if (!known) {
    generated.label = 0;
    generated.generator.Generate(ShownText(), settings);
    generated.label = Id();
    generated.extents = settings.extents;
    generated.scale = settings.scale;
    generated.fontGeneration = settings.font->Generation();
  }
  return generated.generator;
}

void Label::Populate(UiMesh& mesh) { Layout().Fill(mesh); }

Vec2 Label::Measure(std::string_view words, Vec2 extents) const {
  if (!font) return {};
  const TextSettings settings = GenerationSettings(extents);
  return TextGenerator::Measure(words, settings) * (1 / settings.scale);
}

float Label::PreferredWidth() {
  if (preferredWidth_ < 0) preferredWidth_ = Measure(ShownText(), {}).x;
  return preferredWidth_;
}

float Label::PreferredHeight() {
  const float width = object->Size().x;
  if (preferredHeight_ < 0 || heightFor_ != width) preferredHeight_ = Measure(ShownText(), {width, 0}).y;
  heightFor_ = width;
  return preferredHeight_;
}

LayoutSize Label::GetLayoutSize(int axis) {
  return {0, std::ceil(axis ? PreferredHeight() : PreferredWidth()), -1};
}

DESCRIBE_ENUM(FontStyle, Normal, Bold, Italic, BoldAndItalic)
DESCRIBE(Label, Graphic) {
  FIELDS(text, font, fontSize, fontStyle, lineSpacing, alignment, alignByGeometry, richText, wrap, overflow,
         bestFit, minSize, maxSize);
  INTERFACES(LayoutSource);
  METHODS(SetText, SetFont, SetFontSize, PreferredWidth, PreferredHeight);
}

}  // namespace platform
