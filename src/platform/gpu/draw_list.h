// What is there to see this frame. Renderers, canvases and map drawers add to one list, in any order; cameras
// pick from it.
#pragma once

#include "platform/gpu/commands.h"

namespace platform {

class Camera;

// When and to whom a draw is shown.
struct Showing {
  int order = 0;  // lower ones are drawn first; within one order the material's queue and the distance decide
  int layer = 0;  // cameras choose layers
  Ref<Camera> only = {};  // none: to all cameras
};

class DrawList {
 public:
  void Add(const Draw& draw, std::span<const Place> places, std::span<const Look> looks,
           const Showing& showing);
  void Add(const Draw& draw, std::span<const Matrix> places, const Showing& showing = {});
  void Add(const Draw& draw, const Matrix& place = {}, const Showing& showing = {}) {
    Add(draw, std::span(&place, 1), showing);
  }
  void Reset();

 private:
  friend class Camera;
  struct Item {
    Draw draw;
    Showing showing;
    std::uint32_t first, count, firstLook;
    bool hasLooks;
  };
  std::vector<Item> items_;
  std::vector<Place> places_;
  std::vector<Look> looks_;
};

}  // namespace platform
