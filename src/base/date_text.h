// Dates and times as people write them.
#pragma once

#include <string>

#include "base/clock.h"

namespace platform {

std::string DateText(const DateTime& time, char between = '-');  // 2026-07-09
std::string TimeText(const DateTime& time);  // 08:05:00

}  // namespace platform
