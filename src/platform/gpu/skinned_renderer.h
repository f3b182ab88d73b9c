// A mesh whose parts hang rigidly on bones, which are scene objects: whatever moves those, such as an
// Animation, poses it. One draw; its shader finds a vertex's bone in aUv2.x, and in _BoneRows three rows for
// each bone that take the vertex into the world.
#pragma once

#include "platform/gpu/renderer.h"

namespace platform {

struct SkinBone {
  Ref<SceneObject> object;  // null: its vertices stay with the renderer's object
  Vec3 pivot;  // where the bone stands, unturned, in the mesh at rest
};

class SkinnedMeshRenderer : public Renderer {
 public:
  static constexpr std::size_t kMostBones = 24;  // further ones are ignored

  Shared<Mesh> mesh;  // a vertex follows the first bone among its weights
  std::vector<SkinBone> bones;

  void Draw(DrawList& draws) override;
  void Record(CommandList& list, const Shared<Material>& material, int submesh = 0) const override;
  Box Bounds() const override;  // at rest

 private:
  const Shared<Properties>& Posed() const;  // its block's values, and the bones as they stand now

  const Shared<Properties> posed_ = Make<Properties>();
};

}  // namespace platform
