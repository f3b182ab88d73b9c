// A mesh as a file holds it: this record as JSON in PATH.mesh.json, or ToBytes of it in PATH.mesh.
//   {"positions": [0, 0, 0,  0, 1, 0,  1, 0, 0], "uv0": [0, 0,  0, 1,  1, 0], "triangles": [[0, 1, 2]]}
#pragma once

#include <cstdint>
#include <vector>

#include "platform/gpu/mesh.h"

namespace platform {

struct MeshFile {
  std::vector<float> positions;  // three for each vertex
  std::vector<float> normals, uv0, uv1, uv2, uv3;  // none, or two to four for each
  std::vector<Color32> colors;
  std::vector<std::int32_t> bones;  // none, or four for each, as are their weights
  std::vector<float> weights;
  std::vector<std::vector<std::uint32_t>> triangles;  // of each submesh

  Shared<Mesh> ToMesh() const;  // throws when the counts disagree, or a triangle names a missing vertex
};

}  // namespace platform
