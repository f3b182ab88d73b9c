// Smooth noise over a plane: hills and hollows about one unit wide, the same in every run.
#pragma once

namespace platform {

// 0 to 1; a half where both are whole numbers. A place along x may be very far: a float would go there in
// leaps.
float PerlinNoise(double x, float y);

}  // namespace platform
