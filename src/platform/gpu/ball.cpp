#include "platform/gpu/ball.h"

#include <cmath>

namespace platform {

Ball BallRound(const Mesh& mesh, const Place& place) {
  const Vec3 middle = mesh.Bounds().Center();
  const auto row = [&](int i) {
    const Float4 r = place.rows[i];
    return r[0] * middle.x + r[1] * middle.y + r[2] * middle.z + r[3];
  };
  const Float4 squares =
      place.rows[0] * place.rows[0] + place.rows[1] * place.rows[1] + place.rows[2] * place.rows[2];
  const float scale = std::sqrt(std::max({squares[0], squares[1], squares[2]}));
  return {{row(0), row(1), row(2)}, Length(mesh.Bounds().Size()) * scale};
}

}  // namespace platform
