/*
 * Makes shadows and outlines by repeating a graphic's mesh in another colour. Modify passes one
 * offset for a shadow, or four for an outline, to AddCopies, which enlarges the mesh and tints and
 * shifts every copy but the last. The setters mark the graphic's vertices dirty only when the
 * value really changes.
 */
#include "platform/ui/effects.h"

#include "base/methods.h"

namespace platform {

void GraphicEffect::SetVerticesDirty() {
  if (const Ref<Graphic> graphic = GetGraphic()) graphic->SetVerticesDirty();
}

void Shadow::SetEffectColor(Color value) {
  if (std::exchange(effectColor, value) != value) SetVerticesDirty();
}
void Shadow::SetEffectDistance(Vec2 value) {
  if (std::exchange(effectDistance, value) != value) SetVerticesDirty();
}

void Shadow::AddCopies(UiMesh& mesh, std::initializer_list<Vec2> offsets) const {
  const std::size_t copies = offsets.size(), count = mesh.vertices.size(), indices = mesh.indices.size();
  mesh.vertices.resize(count * (copies + 1));
  mesh.indices.resize(indices * (copies + 1));
  for (std::size_t copy = 1; copy <= copies; ++copy) {
    std::copy_n(mesh.vertices.begin(), count, mesh.vertices.begin() + std::ptrdiff_t(copy * count));
    for (std::size_t i = 0; i < indices; ++i) {
      // Each copy must refer to its own vertices: with 4 vertices, index 2 becomes 6 in the first
      // added copy.
      mesh.indices[copy * indices + i] = mesh.indices[i] + std::uint32_t(copy * count);
    }
  }
  // The last one, drawn above the others, keeps its looks.
  const Color32 tint = ToColor32(effectColor);
  UiVertex* vertex = mesh.vertices.data();
  for (const Vec2 offset : offsets) {
    for (std::size_t i = 0; i < count; ++i, ++vertex) {
      // With useGraphicAlpha the two alphas multiply, so 128 and 128 give 64, and a transparent
      // vertex casts no shadow.
      const std::uint8_t alpha = useGraphicAlpha ? std::uint8_t(tint.a * vertex->color.a / 255) : tint.a;
      vertex->color = {tint.r, tint.g, tint.b, alpha};
      vertex->position = vertex->position + Vec3{offset.x, offset.y};
    }
  }
}

void Shadow::Modify(UiMesh& mesh) { AddCopies(mesh, {effectDistance}); }

void Outline::Modify(UiMesh& mesh) {
  const auto [x, y] = effectDistance;
  AddCopies(mesh, {{x, y}, {x, -y}, {-x, y}, {-x, -y}});
}

DESCRIBE(GraphicEffect, Component) { INTERFACES(MeshEffect); }
DESCRIBE(Shadow, GraphicEffect) {
  FIELDS(effectColor, effectDistance, useGraphicAlpha);
  METHODS(SetEffectColor, SetEffectDistance);
}
DESCRIBE(Outline, Shadow) {}

}  // namespace platform
