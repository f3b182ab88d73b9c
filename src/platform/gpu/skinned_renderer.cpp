/*
 * Draws a mesh posed by its bones. Draw and Record both go through Posed, which makes sure that
 * the mesh carries bone numbers, then refills one shared set of properties with the block's values
 * and the current bone rows. The vertices themselves are not changed.
 */
#include "platform/gpu/skinned_renderer.h"

#include <algorithm>

#include "base/methods.h"

namespace platform {

static void ShowBonesToShaders(Mesh& mesh) {
  // Done once for each mesh; one that already has this channel keeps what is in it.
  if (mesh.Has(Channel::Uv2)) return;
  const std::span<Vec2> bones = mesh.Resize<Vec2>(Channel::Uv2, mesh.VertexCount());
  for (std::size_t i = 0; i < bones.size(); ++i)
    bones[i] = {i < mesh.weights.size() ? float(mesh.weights[i].bone[0]) : 0, 0};
}

const Shared<Properties>& SkinnedMeshRenderer::Posed() const {
  static const Name kBoneRows = "_BoneRows";
  ShowBonesToShaders(*mesh);
  // At least one, so that a renderer without bones still gets rows, those of its own object.
  const std::size_t count = std::clamp<std::size_t>(bones.size(), 1, kMostBones);
  std::vector<Vec4> rows;
  rows.reserve(count * 3);
  for (std::size_t i = 0; i < count; ++i) {
    const bool follows = i < bones.size() && bones[i].object;
    const Place place = follows ? bones[i].object->World() : object->World();
    const Vec3 pivot = follows ? bones[i].pivot : Vec3{};
    // Taking off the turned pivot makes a vertex move about its bone: with an unturned bone at x 5
    // and pivot x 2, a vertex at x 3 lands at 6.
    for (const Float4 row : place.rows)
      rows.push_back({row[0], row[1], row[2], row[3] - Dot({row[0], row[1], row[2]}, pivot)});
  }
  // The block's values go in first, so the bone rows are set on top of them.
  block ? posed_->Assign(*block) : posed_->Clear();
  posed_->Set(kBoneRows, std::move(rows));
  return posed_;
}

void SkinnedMeshRenderer::Draw(DrawList& draws) {
  if (!mesh) return;
  const Shared<Properties>& values = Posed();
  // A submesh without a material of its own is not drawn, nor is a material beyond the last
  // submesh.
  const int parts = std::min(mesh->SubmeshCount(), int(materials.size()));
  for (int i = 0; i < parts; ++i) {
    draws.Add({.mesh = mesh, .material = materials[std::size_t(i)], .submesh = i, .block = values},
              object->World(), Shown());
  }
}

void SkinnedMeshRenderer::Record(CommandList& list, const Shared<Material>& material, int submesh) const {
  if (!mesh) return;
  list.Add({.mesh = mesh, .material = material, .submesh = submesh, .block = Posed(), .pose = Pose(submesh)},
           object->World());
}

Box SkinnedMeshRenderer::Bounds() const { return mesh ? Moved(mesh->Bounds(), object->World()) : Box(); }

DESCRIBE(SkinBone) { FIELDS(object, pivot); }
DESCRIBE(SkinnedMeshRenderer, Renderer) { FIELDS(mesh, bones); }

}  // namespace platform
