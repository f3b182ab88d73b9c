#include "ui/components/text/text_effects.h"

#include "base/log.h"
#include "base/methods.h"
#include "core/text.h"
#include "platform/canvas/label.h"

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

// Counts the letters from a unit on; tags have none.
struct LetterCount {
  int next = 0, count = 0;
  int UpTo(int unit, const TextGenerator& layout) {
    for (; next < unit; ++next) count += layout.IsLetter(next);
    return count;
  }
};

}  // namespace

// A line counts its line feed as a letter; a text of one line counts one that it does not have.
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
  const TextGenerator& layout = label->Layout();
  std::size_t taken = 0;
  int behind = 0;  // the unit after the line
  Line line(0, 0);
  LetterCount letters;
  MoveLetters(layout, mesh, [&](int unit, const UiVertex*) {
    while (unit >= behind && taken < texts.size()) {
      const bool fed = taken == 0 || taken + 1 < texts.size();
      const int first = behind, end = first + int(Utf16Length(texts[taken++]));
      line = Line(line.EndVertexIndex() + 1, LetterCount{first}.UpTo(end, layout) + fed);
      letters = {first};
      behind = end + 1;
    }
    const int vertex = line.StartVertexIndex() + 6 * letters.UpTo(unit, layout);
    return Vec3{_textSpacing * Spacings(side, line, vertex, taken == texts.size())};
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
  int column = -1;
  LetterCount letters;
  MoveLetters(layout, mesh, [&](int unit, const UiVertex* corners) {
    const int line = layout.LineOf(unit);
    if (std::exchange(column, line) != line) letters = {layout.lines[std::size_t(line)].first};
    const int row = letters.UpTo(unit, layout);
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
