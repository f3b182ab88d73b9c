/*
 * Builds the mesh of a label and keeps the material shared by labels without their own. Populate
 * takes the layout from Label, spaces the letters of that first copy, and then repeats the
 * finished vertices, so the copies have the same spacing. Setting the shared material marks the
 * labels of the loaded scenes, since they ask for it through DefaultMaterial.
 */
#include "ui/framework/widgets/qir_text.h"

#include <cmath>

#include "base/methods.h"
#include "base/utf.h"
#include "platform/gpu/shader_bridge.h"

using namespace platform;

Shared<Material> QirText::DistinctUITextMaterial() {
  return _distinctText ? _distinctText : DefaultUiMaterial();
}

void QirText::SetDistinctUITextMaterial(Shared<Material> value) {
  if (value == _distinctText) return;
  _distinctText = std::move(value);
  for (const Ref<SceneObject>& scene : LoadedScenes())
    for (const Ref<QirText>& label : scene->GetInChildren<QirText>(true)) label->SetMaterialDirty();
}

void QirText::LoadDistinctUITextMaterial() {
  TolvekBridge::ShaderBridge::LoadMaterial("shader/DefaultShader/Text/DistinctUITextMaterial", nullptr,
                                           &SetDistinctUITextMaterial);
}

void QirText::Release() { SetDistinctUITextMaterial(nullptr); }

void QirText::SetUseSharecachedTextGenerator(bool value) {
  _useSharecachedTextGenerator = value;
  SetAllDirty();
}

void QirText::Pixfit() {
  // 1.231 becomes 1.24 and -1.239 becomes -1.23, as ceil goes towards positive infinity.
  const auto up = [](float value) { return std::ceil(value * 100) / 100; };
  const Vec3 place = object->Position();
  object->SetPosition({up(place.x), up(place.y), up(place.z)});
}

void QirText::OnCreate() {
  if (fontAsset) SetFont(fontAsset);
  QirGraphic::OnCreate();
}

void QirText::Populate(UiMesh& mesh) {
  if (drawNumber < 1) return;
  const TextGenerator& layout = Layout();
  layout.Fill(mesh);
  if (_textSpacing != 0) SpaceLetters(layout, mesh);
  const std::size_t count = mesh.vertices.size();
  // The layout's own fill is the first copy, so a `drawNumber` of 3 adds two.
  for (int copy = 1; copy < std::min(drawNumber, QirMesh::kMostCopies); ++copy) {
    UiVertex* corners = mesh.AddQuads(count / 4);
    // The source is read after AddQuads, since growing the mesh may move its vertices.
    std::copy_n(mesh.vertices.data(), count, corners);
  }
}

// The layout has a quad for each UTF-16 unit, the mesh only for visible ones. Spaces count as letters, tags
// don't.
void QirText::SpaceLetters(const TextGenerator& layout, UiMesh& mesh) const {
  const auto kind = HorizontalAligmentType(int(alignment) % 3);
  const float standing = float(kind) / 2;  // the point of a line that stays in place: 0 left, 1 right
  int first = 0, seen = 0, letters = 0;  // of the line: its first vertex, its quads in the mesh, its letters
  const auto move = [&](Line line, float way) {
    for (int i = line.StartVertexIndex; i <= line.EndVertexIndex; ++i)
      mesh.vertices[std::size_t(i)].position.x += way;
  };
  const auto endLine = [&] {
    // Three letters with spacing 10 have moved by 0, 10 and 20; a centred line then goes back by
    // 10, a right-aligned one by 20. A line without quads has a range that ends before it starts,
    // so nothing moves.
    move({first, seen}, -float(letters - 1) * standing * _textSpacing);
    first += 4 * std::exchange(seen, 0);
    letters = 0;
  };
  for (std::size_t at = 0, unit = 0; at < text.size() && unit < layout.quads.size();) {
    const char32_t character = NextCodePoint(text, at);
    const bool drawn = !layout.quads[unit].IsEmpty();
    // Uses the count before this letter is added, so the first letter of a line gets no spacing.
    // `seen` counts only drawn quads, to match the mesh.
    if (drawn) move({first + 4 * seen++, 1}, float(letters) * _textSpacing);
    if (layout.IsLetter(int(unit))) ++letters;
    if (character == '\n') endLine();
    // A character beyond 0xFFFF takes two UTF-16 units, and so two quads of the layout.
    unit += character > 0xFFFF ? 2 : 1;
  }
  // The last line needs no line break to end it.
  endLine();
}

DESCRIBE_ENUM(QirText::HorizontalAligmentType, Left, Center, Right)
DESCRIBE(QirText, Label) {
  STATICS(fontAsset, drawNumber);
  FIELDS(_use2DMaskClip, _useSharecachedTextGenerator, _textSpacing);
  PROPERTY(DistinctUITextMaterial, DistinctUITextMaterial, SetDistinctUITextMaterial);
  PROPERTY(Is2DMaskImage, Is2DMaskImage, SetIs2DMaskImage);
  PROPERTY(TextSpacing, TextSpacing, SetTextSpacing);
  PROPERTY(UseSharecachedTextGenerator, UseSharecachedTextGenerator, SetUseSharecachedTextGenerator);
  METHODS(LoadDistinctUITextMaterial, Release, Pixfit);
}
