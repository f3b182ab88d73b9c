// The clock of the fixed steps. The other clocks are in time.h.
#pragma once

namespace platform {

double FixedTime();  // game time of the last fixed step
bool InFixedStep();

}  // namespace platform
