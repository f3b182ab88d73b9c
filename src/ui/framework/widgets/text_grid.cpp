/*
 * Splits a text at | into cells and draws each with a layout of its own, moved to its place in the
 * table.
 */
#include "ui/framework/widgets/text_grid.h"

#include "base/methods.h"
#include "core/text.h"

using namespace platform;

void QirTextGrid::SetText(std::string_view value) {
  Label::SetText(value);
  textList.clear();
  for (const std::string_view cell : TolvekCore::Split(text, "|")) textList.emplace_back(cell);
  RefreshTextList();
}

void QirTextGrid::OnCreate() {
  if (fontAsset) SetFont(fontAsset);
}

Vec2 QirTextGrid::OffsetOf(int cell) const {
  const int line = columnCount ? cell / columnCount : 0, place = cell - line * columnCount;
  if (layoutDirection == eLayoutDirection::Horizontal) return cellSize * Vec2{float(place), float(line)};
  if (layoutDirection == eLayoutDirection::Vertical) return cellSize * Vec2{float(line), float(place)};
  return {};
}

void QirTextGrid::Populate(UiMesh& mesh) {
  static TextGenerator generator;
  const TextSettings settings = GenerationSettings(object->Size());
  for (std::size_t cell = 0; cell < textList.size(); ++cell) {
    // Vertices from here on belong to this cell, so the offset doesn't move earlier cells again.
    const std::size_t first = mesh.vertices.size();
    generator.Generate(textList[cell], settings);
    generator.Fill(mesh);
    const Vec2 offset = OffsetOf(int(cell));
    for (UiVertex& vertex : std::span(mesh.vertices).subspan(first))
      vertex.position = vertex.position + Vec3{offset.x, offset.y};
  }
}

DESCRIBE_ENUM(QirTextGrid::eLayoutDirection, None, Horizontal, Vertical)
DESCRIBE(QirTextGrid, Label) {
  STATICS(fontAsset);
  FIELDS(textList, cellSize, columnCount, layoutDirection);
  // Assigning `text` from a script rebuilds the cells; changing `textList` leaves `text` as it
  // was.
  PROPERTY(text, GetText, SetText);
  METHODS(RefreshTextList);
}
