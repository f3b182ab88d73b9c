// Measures how far two fingers have moved apart since the last frame.
#pragma once

#include <optional>

#include "base/vector.h"

// Takes all fingers in order and uses two: one that rests and one that moves, else two that move.
class Pinch {
 public:
  void Add(platform::Vec2 position, platform::Vec2 delta, bool moves);
  std::optional<float> Growth() const;  // in pixels, negative when they close in; none without such a pair

 private:
  struct Finger {
    platform::Vec2 position, delta;
  };
  std::optional<Finger> resting_, moving_, nextMoving_;
};
