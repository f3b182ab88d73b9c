/*
 * Turns the flat number lists of a mesh record into a Mesh and checks them on the way. The
 * positions set the vertex count, and the other vertex lists are measured against it. A mismatch
 * throws, and the half-filled mesh is dropped.
 */
#include "platform/gpu/mesh_file.h"

#include <algorithm>
#include <cstring>

#include "base/type.h"

namespace platform {
namespace {

void Require(bool sound, const char* what) {
  if (!sound) throw std::runtime_error(std::string("a mesh's ") + what + " do not fit its vertices");
}

template <class T>
bool SetAs(Mesh& mesh, Channel channel, const std::vector<float>& numbers, std::size_t vertices) {
  // Comparing bytes catches a remainder too: 7 position numbers count as 2 vertices, but 28 bytes
  // are not 24.
  if (numbers.size() * sizeof(float) != vertices * sizeof(T)) return false;
  std::memcpy(mesh.Resize<T>(channel, vertices).data(), numbers.data(), vertices * sizeof(T));
  return true;
}

// The count tells the width: for 4 vertices, 8 numbers are Vec2 and 12 are Vec3. An empty list
// leaves the channel unset.
bool SetChannel(Mesh& mesh, Channel channel, const std::vector<float>& numbers, std::size_t vertices) {
  return numbers.empty() || SetAs<Vec2>(mesh, channel, numbers, vertices) ||
         SetAs<Vec3>(mesh, channel, numbers, vertices) || SetAs<Vec4>(mesh, channel, numbers, vertices);
}

}  // namespace

Shared<Mesh> MeshFile::ToMesh() const {
  const auto mesh = Make<Mesh>();
  const std::size_t vertices = positions.size() / 3;
  Require(positions.empty() || SetAs<Vec3>(*mesh, Channel::Position, positions, vertices), "positions");
  Require(SetChannel(*mesh, Channel::Normal, normals, vertices), "normals");
  int channel = int(Channel::Uv0);
  // Relies on Uv0 to Uv3 following one another in Channel.
  for (const std::vector<float>* uv : {&uv0, &uv1, &uv2, &uv3})
    Require(SetChannel(*mesh, Channel(channel++), *uv, vertices), "texture coordinates");

  Require(colors.empty() || colors.size() == vertices, "colors");
  if (!colors.empty()) mesh->Set<Color32>(Channel::Color, colors);

  Require(bones.size() == weights.size() && (bones.empty() || bones.size() == vertices * 4), "bones");
  mesh->weights.resize(bones.size() / 4);
  // Four entries in a row belong to one vertex: entry 6 is slot 2 of vertex 1.
  for (std::size_t i = 0; i < bones.size(); ++i) {
    mesh->weights[i / 4].bone[i % 4] = bones[i];
    mesh->weights[i / 4].weight[i % 4] = weights[i];
  }

  for (const std::vector<std::uint32_t>& corners : triangles) {
    const auto isVertex = [&](std::uint32_t corner) { return corner < vertices; };
    Require(corners.size() % 3 == 0 && std::ranges::all_of(corners, isVertex), "triangles");
    // The count before the call is the index of the new submesh. An empty list takes one too, so
    // later submeshes keep their numbers.
    mesh->Triangles(mesh->SubmeshCount()) = corners;
  }
  return mesh;
}

DESCRIBE(MeshFile) { FIELDS(positions, normals, uv0, uv1, uv2, uv3, colors, bones, weights, triangles); }

}  // namespace platform
