// UI meshes. A widget fills one when it has changed, mesh effects rework it, and the batcher joins the meshes
// of a whole canvas into few draws.
#pragma once

#include <memory>
#include <vector>

#include "platform/gpu/mesh.h"

namespace platform {

struct UiVertex {
  Vec3 position;
  Color32 color;
  Vec2 uv, uv1;

  static constexpr Mesh::Part kParts[] = {
      {Channel::Position, 0, 3}, {Channel::Color, 12, 0}, {Channel::Uv0, 16, 2}, {Channel::Uv1, 24, 2}};
  friend bool operator==(const UiVertex&, const UiVertex&) = default;
};

// Leaves new elements uninitialised, for lists that are filled right after they grow.
template <class T>
struct Unfilled : std::allocator<T> {
  template <class U>
  struct rebind {
    using other = Unfilled<U>;
  };
  void construct(T*) const {}
  void construct(T* place, const auto&... values) const { ::new (place) T{values...}; }
};
using UiVertices = std::vector<UiVertex, Unfilled<UiVertex>>;
using UiIndices = std::vector<std::uint32_t, Unfilled<std::uint32_t>>;

struct UiMesh {
  UiVertices vertices;
  UiIndices indices;  // three for each triangle

  void Clear();
  // Corners of a quad: lower left, upper left, upper right, lower right.
  void AddQuad(const Area& box, const Area& uv, Color32 color);
  // Room for more quads, with their triangles; the caller writes all four corners of each.
  UiVertex* AddQuads(std::size_t count);

  // As lists of triangles, three vertices each, which mesh effects work on.
  void Read(UiVertices& triangles) const;
  void Write(const UiVertices& triangles);
};

// Reworks the mesh of the widget it stands beside; implemented by components.
struct MeshEffect {
  virtual ~MeshEffect() = default;
  virtual void Modify(UiMesh& mesh) = 0;
};

}  // namespace platform
