#include "ui/components/input/pinch.h"

#include <cmath>

using platform::Vec2;

void Pinch::Add(Vec2 position, Vec2 delta, bool moves) {
  std::optional<Finger>& place = !moves ? resting_ : moving_ ? nextMoving_ : moving_;
  if (!place) place = {position, delta};
}

std::optional<float> Pinch::Growth() const {
  const std::optional<Finger>& other = resting_ ? resting_ : nextMoving_;
  if (!moving_ || !other) return std::nullopt;
  const Vec2 now = moving_->position - other->position, before = now - (moving_->delta - other->delta);
  return std::hypot(now.x, now.y) - std::hypot(before.x, before.y);
}
