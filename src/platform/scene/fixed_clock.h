// Where the fixed steps stand. The other clocks are in app.h.
#pragma once

namespace platform {

double FixedTime();  // game time of the last fixed step
bool InFixedStep();

}  // namespace platform
