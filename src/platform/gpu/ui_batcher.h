// Joins meshes, given in drawing order, into few draws: one joins an earlier draw of the same look when
// nothing in between overlaps it. Canvases and the developers' windows both draw through it.
#pragma once

#include "platform/gpu/draw_list.h"
#include "platform/gpu/ui_mesh.h"

namespace platform {

class UiBatcher {
 public:
  void Reset();
  // `place` takes the mesh into the canvas, where `clip` lies. Meshes outside `clip` are dropped, and only
  // those that it cuts are clipped by the device. `tint` multiplies the colours.
  void Add(const UiMesh& mesh, const Matrix& place, const Shared<Material>& material,
           const Shared<Texture>& texture, const Area& clip = {}, Color32 tint = {});
  // An unchanged canvas needs only this call in each frame. `place` takes the canvas into the world.
  void Draw(DrawList& list, const Matrix& place, const Showing& showing = {}) const;

  int DrawCount() const { return count_; }

 private:
  struct Batch {
    Shared<Material> material;
    Shared<Texture> texture;
    Area clip;
    std::vector<Area> covered;
  };
  int FindBatch(const Shared<Material>& material, const Shared<Texture>& texture, const Area& clip,
                const Area& box);

  std::vector<Batch> batches_;  // the first `count_` are in use
  int count_ = 0;
  Shared<Mesh> mesh_ = Make<Mesh>();  // a submesh for each batch
};

}  // namespace platform
