#include "ui/components/text/text_effects.h"

#include "base/log.h"
#include "base/methods.h"
#include "core/text.h"
#include "platform/ui/label.h"

using namespace platform;

namespace {

// Moves each unit that is seen, in the order of the text, by `wayOf(unit, its corners)`. Where the mesh has
// the text several times over, for strength or an outline, the copies go along.
template <class WayOf>
void MoveLetters(const TextGenerator& layout, UiMesh& mesh, WayOf wayOf) {
  std::size_t copy = 0, first = 0;  // vertices of the whole text; the first of this letter
  for (const TextQuad& quad : layout.quads) copy += quad.IsEmpty() ? 0 : 4;
  const std::span<UiVertex> vertices = mesh.vertices;
  for (std::size_t unit = 0; unit < layout.quads.size() && first + 4 <= vertices.size(); ++unit) {
    if (layout.quads[unit].IsEmpty()) continue;
    const Vec3 way = wayOf(int(unit), &vertices[first]);
    for (std::size_t at = first; at + 4 <= vertices.size() && vertices[at].uv == vertices[first].uv;
         at += copy) {
      for (UiVertex& corner : vertices.subspan(at, 4)) corner.position = corner.position + way;
    }
    first += 4;
  }
}

}  // namespace

// A line counts its line feed; a text of one line counts one that it does not have.
float UITextSpacing::Spacings(HorizontalAligmentType side, const Line& line, int vertex, bool last) {
  const int start = line.StartVertexIndex(), end = line.EndVertexIndex();
  if (side == HorizontalAligmentType::Left) return float((vertex - start) / 6);
  if (side == HorizontalAligmentType::Right) return float((vertex - (last && start ? 6 : 0) - end) / 6 + 1);
  const int span = end - start + (last ? 6 : 0);
  return float((vertex - start) / 6 - span / 12) + (span / 6 % 2 ? 0 : .5f);
}

void UITextSpacing::Modify(UiMesh& mesh) {
  if (!IsRunning() || mesh.vertices.empty()) return;
  const Ref<Label> label = object->Get<Label>();
  if (!label) return LogError("Missing Text component");
  const auto side = HorizontalAligmentType(int(label->alignment) % 3);
  const std::vector<std::string_view> texts = TolvekCore::Split(label->ShownText(), "\n");
  std::size_t taken = 0;
  Line line(0, 0);
  MoveLetters(label->Layout(), mesh, [&](int unit, const UiVertex*) {
    while (6 * unit > line.EndVertexIndex() && taken < texts.size()) {
      const bool fed = taken == 0 || taken + 1 < texts.size();
      line = Line(line.EndVertexIndex() + 1, int(Utf16Length(texts[taken++])) + fed);
    }
    return Vec3{_textSpacing * Spacings(side, line, 6 * unit, taken == texts.size())};
  });
}

void UIVirticalText::Modify(UiMesh& mesh) {
  const Ref<Label> label = object->Get<Label>();
  if (!IsRunning() || !label) return;
  const int size = label->fontSize;
  lineSpacing = label->lineSpacing * float(size);
  textSpacing = spacing * float(size);
  xOffset = object->GetRect()->sizeDelta.x * .5f - float(size / 2);
  yOffset = object->GetRect()->sizeDelta.y * .5f - float(size / 2);
  const TextGenerator& layout = label->Layout();
  MoveLetters(layout, mesh, [&](int unit, const UiVertex* corners) {
    const int column = layout.LineOf(unit), row = unit - layout.lines[std::size_t(column)].first;
    const Vec3 target{xOffset - lineSpacing * float(column), yOffset - textSpacing * float(row)};
    return target - (corners[0].position + corners[2].position) * .5f;
  });
}

DESCRIBE_ENUM(HorizontalAligmentType, Left, Center, Right)
DESCRIBE(UITextSpacing, GraphicEffect) { FIELDS(_textSpacing); }
DESCRIBE(UIVirticalText, GraphicEffect) {
  FIELDS(spacing);
  LOCALS(lineSpacing, textSpacing, xOffset, yOffset);
}
