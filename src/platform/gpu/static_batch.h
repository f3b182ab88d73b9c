// Draws the solid meshes below an object as a few merged ones. They follow that object, but no longer move by
// themselves; one that is switched, destroyed or given other looks makes the merged ones anew.
#pragma once

#include "platform/gpu/renderer.h"

namespace platform {

class StaticBatch : public Visible {
 public:
  static void Combine(SceneObject& root);  // called again: merges what lies there now

  void Prepare() override;
  void Draw(DrawList& draws) override;
  void OnDisable() override;

 private:
  struct Merged {
    platform::Draw draw;
    Showing showing;
    Shared<Texture> lightmap;
  };
  static bool CanMerge(const MeshRenderer& renderer);
  std::size_t Fingerprint() const;  // of all that the merged meshes depend on
  void Merge(const MeshRenderer& renderer, int part);
  Mesh& MeshFor(const MeshRenderer& renderer, int part);

  std::vector<Ref<MeshRenderer>> members_;
  std::vector<Merged> merged_;
  std::size_t fingerprint_ = 0;
};

}  // namespace platform
