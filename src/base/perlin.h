// Smooth noise over a plane: hills and hollows about one unit wide, the same in every run.
#pragma once

namespace platform {

// Returns 0 to 1; 0.5 where both are whole numbers. `x` may grow so large that a float would move in jumps.
float PerlinNoise(double x, float y);

}  // namespace platform
