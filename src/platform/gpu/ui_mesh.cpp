/*
 * Builds indexed triangles for UI quads, and converts them to plain triangle lists and back for
 * effects that change single corners.
 */
#include "platform/gpu/ui_mesh.h"

#include <numeric>

#include "base/type.h"

namespace platform {

void UiMesh::Clear() {
  vertices.clear();
  indices.clear();
}

// The result points into `vertices`, so it holds only until they grow again.
UiVertex* UiMesh::AddQuads(std::size_t count) {
  const std::size_t first = vertices.size(), at = indices.size();
  vertices.resize(first + count * 4);
  indices.resize(at + count * 6);
  auto corner = std::uint32_t(first);
  // The second quad of an empty mesh gets the indices 4, 5, 6, 6, 7, 4.
  for (std::uint32_t* index = indices.data() + at; count--; corner += 4)
    for (const std::uint32_t offset : {0, 1, 2, 2, 3, 0}) *index++ = corner + offset;
  return vertices.data() + first;
}

void UiMesh::AddQuad(const Area& box, const Area& uv, Color32 color) {
  UiVertex* corners = AddQuads(1);
  corners[0] = {{box.x, box.y}, color, {uv.x, uv.y}, {}};
  corners[1] = {{box.x, box.MaxY()}, color, {uv.x, uv.MaxY()}, {}};
  corners[2] = {{box.MaxX(), box.MaxY()}, color, {uv.MaxX(), uv.MaxY()}, {}};
  corners[3] = {{box.MaxX(), box.y}, color, {uv.MaxX(), uv.y}, {}};
}

void UiMesh::Read(UiVertices& triangles) const {
  triangles.resize(indices.size());
  for (std::size_t i = 0; i < indices.size(); ++i) triangles[i] = vertices[indices[i]];
}

// Corners are no longer shared afterwards: a quad that went through Read returns as six vertices
// with the indices 0 to 5.
void UiMesh::Write(const UiVertices& triangles) {
  vertices = triangles;
  indices.resize(triangles.size());
  std::iota(indices.begin(), indices.end(), 0u);
}

DESCRIBE(MeshEffect) {}

}  // namespace platform
