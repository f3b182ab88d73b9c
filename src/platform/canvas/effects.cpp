#include "platform/canvas/effects.h"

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

void AddCopiesBelow(UiMesh& mesh, std::initializer_list<Vec2> offsets, Color32 tint, float alpha,
                    bool useVertexAlpha) {
  const std::size_t copies = offsets.size(), count = mesh.vertices.size(), indices = mesh.indices.size();
  mesh.vertices.resize(count * (copies + 1));
  mesh.indices.resize(indices * (copies + 1));
  for (std::size_t copy = 1; copy <= copies; ++copy) {
    std::copy_n(mesh.vertices.begin(), count, mesh.vertices.begin() + std::ptrdiff_t(copy * count));
    const std::uint32_t* from = mesh.indices.data();
    std::uint32_t* to = mesh.indices.data() + copy * indices;
    for (std::size_t i = 0; i < indices; ++i) to[i] = from[i] + std::uint32_t(copy * count);
  }
  // The last copy, drawn above the others, keeps its looks.
  alpha = alpha > 0 ? std::min(alpha, 255.f) : 0;
  UiVertex* vertex = mesh.vertices.data();
  for (const Vec2 offset : offsets) {
    for (std::size_t i = 0; i < count; ++i, ++vertex) {
      tint.a = std::uint8_t(useVertexAlpha ? alpha * float(vertex->color.a) / 255 : alpha);
      vertex->color = tint;
      vertex->position = vertex->position + Vec3{offset.x, offset.y};
    }
  }
}

void Shadow::AddCopies(UiMesh& mesh, std::initializer_list<Vec2> offsets) const {
  const Color32 tint = ToColor32(effectColor);
  AddCopiesBelow(mesh, offsets, tint, tint.a, useGraphicAlpha);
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
