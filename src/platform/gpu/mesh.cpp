/*
 * Holds vertices in one of two forms, separate channels or whole vertices in one piece, with a
 * triangle list for each submesh. While whole vertices are in use, they take precedence in Has and
 * VertexCount. Calls that hand out writable memory mark the mesh as changed at that moment, so a
 * caller has to ask again before writing after a draw.
 */
#include "platform/gpu/mesh.h"

#include <utility>

#include "base/methods.h"
#include "platform/gpu/driver.h"

namespace platform {

Mesh::~Mesh() { Driver::Free(*this); }
void Mesh::OnRelease() { Driver::Free(*this); }

void* Mesh::Resize(Channel channel, std::size_t count, std::size_t size) {
  Change();
  Stream& stream = streams_[int(channel)];
  stream.size = std::uint8_t(size);
  stream.bytes.resize(count * size);
  return stream.bytes.data();
}

// Layout and size apply to the whole mesh, so calls between two Clears need the same T. The new
// room may still hold old vertices: fill all of it.
void* Mesh::AddVertices(std::size_t count, std::size_t size, std::span<const Part> parts) {
  Change();
  parts_ = parts;
  vertexSize_ = size;
  const std::size_t first = std::exchange(used_, used_ + count * size);
  // At least doubles: with 100 bytes held and 120 needed it grows to 200.
  if (used_ > vertices_.size()) vertices_.resize(std::max(used_, vertices_.size() * 2));
  return vertices_.data() + first;
}

bool Mesh::Has(Channel channel) const {
  if (!used_) return !streams_[int(channel)].bytes.empty();
  return std::ranges::find(parts_, channel, &Part::channel) != parts_.end();
}

std::size_t Mesh::VertexCount() const {
  if (used_) return used_ / vertexSize_;
  const Stream& positions = streams_[int(Channel::Position)];
  return positions.size ? positions.bytes.size() / positions.size : 0;
}

std::vector<std::uint32_t>& Mesh::Triangles(int submesh) {
  Change();
  submeshes_ = std::max(submeshes_, submesh + 1);
  if (int(triangles_.size()) < submeshes_) triangles_.resize(std::size_t(submeshes_));
  return triangles_[std::size_t(submesh)];
}

std::span<const std::uint32_t> Mesh::GetTriangles(int submesh) const {
  // After Clear `triangles_` can be longer than `submeshes_`, so the count decides.
  if (submesh >= submeshes_) return {};
  return triangles_[std::size_t(submesh)];
}

void Mesh::Clear() {
  Change();
  for (Stream& stream : streams_) stream.bytes.clear();
  used_ = 0;
  for (auto& triangles : triangles_) triangles.clear();
  submeshes_ = 0;
}

const Box& Mesh::Bounds() const {
  if (measured_) return bounds_;
  measured_ = true;
  bounds_ = {};
  // Get is empty for values of another size, so at most one of the two loops adds points.
  for (const Vec3 point : Get<Vec3>(Channel::Position)) bounds_.Add(point);
  for (const Vec2 point : Get<Vec2>(Channel::Position)) bounds_.Add({point.x, point.y});
  return bounds_;
}

// One mesh for all callers: a change to it shows wherever it is used.
Shared<Mesh> UnitQuad() {
  static const Shared<Mesh> quad = [] {
    auto mesh = Make<Mesh>();
    const Vec3 corners[] = {{-.5f, -.5f}, {-.5f, .5f}, {.5f, .5f}, {.5f, -.5f}};
    const Vec2 uvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    mesh->Set<Vec3>(Channel::Position, corners);
    mesh->Set<Vec2>(Channel::Uv0, uvs);
    mesh->Triangles() = {0, 1, 2, 2, 3, 0};
    mesh->name = "quad";
    return mesh;
  }();
  return quad;
}

DESCRIBE(Mesh, SharedObject) {
  LOCALS(name);
  METHODS(VertexCount, Clear);
  d.type.construct = nullptr;  // filled by code alone
}

}  // namespace platform
