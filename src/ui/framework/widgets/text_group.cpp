/*
 * Draws several texts as one mesh and keeps the layout of each from one mesh to the next. Populate
 * first brings the layouts up to date and counts their vertices, then copies them into place.
 * Moving an element or changing its alpha therefore needs no new layout, while a new text does,
 * and so does a new scale unless `fixedGlyphs` is set.
 */
#include "ui/framework/widgets/text_group.h"

#include "base/methods.h"
#include "ui/framework/widgets/describe_elements.h"

using namespace platform;

QirUITextGroup::QirUITextGroup() {
  elementArray.resize(2);
  wholePixels_ = false;
}

// The element keeps its text. An alpha of 0 leaves the alpha of the laid out vertices, and a scale
// of 0 stands for the scale of the label's settings.
void QirUITextGroup::SetElement(int elementIndex, float x, float y, float scale, int alpha) {
  Element& element = Change(elementIndex);
  element.x = x;
  element.y = y;
  element.scale = scale;
  element.alpha = alpha;
}

void QirUITextGroup::OnCreate() {
  if (fontAsset) SetFont(fontAsset);
  ElementGroup::OnCreate();
}

void QirUITextGroup::LayOut(const Element& element, Laid& laid) const {
  const float scale = element.scale != 0 && !fixedGlyphs ? element.scale : laidWith_.scale;
  if (laid.scale == scale && laid.text == element.text) return;
  TextSettings settings = laidWith_;
  settings.scale = scale;
  static TextGenerator generator;
  generator.Generate(element.text, settings);
  laid.mesh.Clear();
  generator.Fill(laid.mesh);
  laid.text = element.text;
  laid.scale = scale;
}

void QirUITextGroup::Populate(UiMesh& mesh) {
  BeginMesh();
  const TextSettings settings = GenerationSettings(elementSize);
  if (settings != laidWith_ || fontGeneration_ != font->Generation()) {
    laidWith_ = settings;
    fontGeneration_ = font->Generation();
    // 0 marks a layout as out of date; LayOut uses an element's own scale only when it isn't 0.
    for (Laid& laid : laid_) laid.scale = 0;
  }
  laid_.resize(elementArray.size());
  std::size_t vertices = 0;
  EachShown([&](const Element& element, std::size_t number) {
    LayOut(element, laid_[number]);
    vertices += laid_[number].mesh.vertices.size();
  });

  const int copies = std::clamp(drawNumber, 0, QirMesh::kMostCopies);
  // Both passes must visit the same elements, or `to` would miss the end of these quads: 12
  // vertices drawn 3 times need 9.
  UiVertex* to = mesh.AddQuads(vertices / 4 * std::size_t(copies));
  EachShown([&](const Element& element, std::size_t number) {
    const Vec3 offset{element.x, element.y};
    const int alpha = element.alpha;
    // With fixed glyphs a scale of 2 halves the positions: 40 becomes 20, to which the offset is
    // added unscaled.
    const float size = fixedGlyphs && element.scale != 0 ? 1 / element.scale : 1;
    for (int copy = 0; copy < copies; ++copy) {
      for (const UiVertex& vertex : laid_[number].mesh.vertices) {
        *to = vertex;
        to->position = vertex.position * size + offset;
        // Replaces the alpha rather than multiplying it; only the low byte counts, so 300 gives
        // 44.
        if (alpha) to->color.a = std::uint8_t(alpha);
        ++to;
      }
    }
  });
}

DESCRIBE(TextElement) { FIELDS(text, x, y, active, scale, alpha); }
DESCRIBE(QirUITextGroup, Label) {
  STATICS(drawNumber, fontAsset);
  FIELDS(drawElementMaps, elementArray, elementSize, fixedGlyphs, _use2DMaskClip);
  READ_ONLY(drawElementMaps);
  METHODS(AddDrawElement, SetElementOfText, SetElement);
  // A shorter form under the same name, for scripts that give just the text and its position.
  METHOD("AddDrawElement", [](QirUITextGroup& self, std::string_view text, float x, float y) {
    return self.AddDrawElement(text, x, y);
  });
  DescribeElements(d);
}
