// Smooth noise over a plane: hills and hollows about one unit wide, the same in every run.
#pragma once

namespace platform {

float PerlinNoise(float x, float y);  // 0 to 1; a half where both are whole numbers

}  // namespace platform
