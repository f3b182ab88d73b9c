/*
 * Copies the meshes of a canvas, already placed and tinted, into one shared mesh, and groups their
 * triangles by material, texture and clip. Add appends the vertices, measures their box and lets
 * FindBatch choose the group. Batch i always owns submesh i, which is what Draw hands on. Reset
 * comes before a canvas is built anew; Draw changes nothing and can be repeated.
 */
#include "platform/gpu/ui_batcher.h"

namespace platform {
namespace {

// Copies the vertices to their place in the canvas, and returns the area that they take there.
Area Put(std::span<const UiVertex> vertices, const Matrix& place, UiVertex* to) {
  const Float4 far{1e30f, 1e30f, 1e30f, 1e30f};
  // Inverted at first, so that the first vertex sets both ends.
  Float4 min = far, max = -far;
  for (const UiVertex& from : vertices) {
    const Vec3 p = from.position;
    const Float4 at = place.x * p.x + place.y * p.y + place.z * p.z + place.origin;
    min = at < min ? at : min;
    max = at > max ? at : max;
    *to = from;
    to++->position = {at[0], at[1], at[2]};
  }
  return AreaBetween({min[0], min[1]}, {max[0], max[1]});
}

void Tint(std::span<UiVertex> vertices, Color32 tint) {
  // Rounds to the nearest: 128 times 128 gives 16511 / 255 = 64, and 255 leaves the other factor
  // as it is.
  const auto times = [](std::uint8_t a, std::uint8_t b) { return std::uint8_t((a * b + 127) / 255); };
  for (UiVertex& vertex : vertices) {
    const Color32 c = vertex.color;
    vertex.color = {times(c.r, tint.r), times(c.g, tint.g), times(c.b, tint.b), times(c.a, tint.a)};
  }
}

}  // namespace

void UiBatcher::Reset() {
  // The entries stay for reuse, but must not keep materials and textures alive.
  for (Batch& batch : batches_) batch.material = nullptr, batch.texture = nullptr;
  count_ = 0;
  mesh_->Clear();
}

void UiBatcher::Add(const UiMesh& mesh, const Matrix& place, const Shared<Material>& material,
                    const Shared<Texture>& texture, const Area& clip, Color32 tint) {
  if (mesh.indices.empty() || !material) return;
  // Taken before the vertices are added: with 8 there already, index 2 of this mesh becomes 10.
  const auto first = std::uint32_t(mesh_->VertexCount());
  UiVertex* vertices = mesh_->AddVertices<UiVertex>(mesh.vertices.size());
  const Area box = Put(mesh.vertices, place, vertices);
  // The box is known only once the vertices are placed, so a mesh outside gives them back. No
  // triangle refers to them yet.
  if (!clip.IsEmpty() && !clip.Overlaps(box)) return mesh_->DropVertices(mesh.vertices.size());
  if (tint != Color32{}) Tint({vertices, mesh.vertices.size()}, tint);

  const Area cutting =
      clip.Contains(box) ? Area{} : clip;  // most meshes of a list aren't cut, and can join their neighbours
  const int batch = FindBatch(material, texture, cutting, box);
  std::vector<std::uint32_t>& triangles = mesh_->Triangles(batch);
  const std::size_t at = triangles.size();
  triangles.resize(at + mesh.indices.size());
  std::ranges::transform(mesh.indices, triangles.begin() + std::ptrdiff_t(at),
                         [first](std::uint32_t index) { return first + index; });
}

int UiBatcher::FindBatch(const Shared<Material>& material, const Shared<Texture>& texture, const Area& clip,
                         const Area& box) {
  constexpr int kSteps = 16;  // further back is seldom worth the search
  // A material that writes the stencil gets a batch of its own, and no later mesh moves to before
  // it, since what is drawn after may depend on it.
  const bool mask = material->state.stencilWrite;
  // With batches A and B, a mesh that looks like A joins it only if its box misses all that B
  // covers; otherwise it would slip beneath B.
  for (int i = count_ - 1; i >= std::max(0, count_ - kSteps) && !mask; --i) {
    Batch& batch = batches_[std::size_t(i)];
    // Asked before the overlap, which does no harm within a batch: its triangles keep their order.
    if (batch.material == material && batch.texture == texture && batch.clip == clip) {
      batch.covered.push_back(box);
      return i;
    }
    const auto overlaps = [&](const Area& area) { return area.Overlaps(box); };
    if (batch.material->state.stencilWrite || std::ranges::any_of(batch.covered, overlaps)) break;
  }
  if (int(batches_.size()) == count_) batches_.emplace_back();
  Batch& batch = batches_[std::size_t(count_)];
  batch.material = material;
  batch.texture = texture;
  batch.clip = clip;
  batch.covered.assign(1, box);
  return count_++;
}

void UiBatcher::Draw(DrawList& list, const Matrix& place, const Showing& showing) const {
  for (int i = 0; i < count_; ++i) {
    const Batch& batch = batches_[std::size_t(i)];
    list.Add({.mesh = mesh_,
              .material = batch.material,
              .submesh = i,
              .texture = batch.texture,
              .clip = batch.clip},
             place, showing);
  }
}

}  // namespace platform
