// The clocks of the machine. Battle code never looks at them.
#pragma once

#include <cstdint>

namespace platform {

std::int64_t UnixMilliseconds();  // since 1970 in UTC; the player may set it
// Seconds since the program started, which never go back. While the phone sleeps, only BootSeconds goes on.
double SteadySeconds();
double BootSeconds();

struct DateTime {
  int year = 1970, month = 1, day = 1;  // month and day from 1
  int hour = 0, minute = 0, second = 0, millisecond = 0;
  int dayOfWeek = 0;  // 0: Sunday

  friend bool operator==(const DateTime&, const DateTime&) = default;
};
DateTime UtcTime(std::int64_t unixMilliseconds);
DateTime LocalTime(std::int64_t unixMilliseconds);
std::int64_t FromUtc(const DateTime& time);
std::int64_t FromLocal(const DateTime& time);

}  // namespace platform
