// The game clock: the server's time in whole seconds, and dates made from it. Dates are in local time, but
// always with the time zone's offset at the start of 1970: they know no summer time. The main thread writes,
// any thread may read.
#pragma once

#include <cstdint>

#include "base/clock.h"
#include "base/delegate.h"

namespace TolvekCore {

class TimeKit {
 public:
  static inline std::int32_t loginServerTime = 0;  // for scripts only
  static inline std::int64_t serverTime = 0;  // Unix seconds, as last received
  static inline float realtimeSinceStartup = 0;  // Realtime when serverTime was set

  // Seconds since the program started. The connection to the server sets this.
  static inline platform::Delegate<float()> Realtime;

  static void UpdateServerTimeNow(std::int64_t _serverTime);
  static std::int64_t GetNowUnixTime();
  static std::int64_t GetMillisTime();  // whole seconds, times 1000
  static std::int32_t GetSecondTime();
  static platform::DateTime GetNowDateTime();

  static platform::DateTime GetDateTime(std::int32_t time);  // seconds; 0 is now
  static platform::DateTime GetDateTimeMillis(std::int64_t time);  // milliseconds
  static platform::DateTime GetDateTimeMin(std::int64_t time);  // seconds, cut to whole minutes

  // Midnight. An impossible month throws std::out_of_range.
  static platform::DateTime GetFirstDayOfMonth(std::int32_t Year, std::int32_t Month);
  static platform::DateTime GetLastDayOfMonth(std::int32_t Year, std::int32_t Month);

  // Milliseconds since 1970 by this device's local clock: summer time shifts them.
  static std::int64_t CurrentTimeMillis();
};

}  // namespace TolvekCore

namespace SystemTime {

platform::DateTime ToDateTime(std::int32_t time);  // Unix seconds to the local clock
std::int32_t Timestamp(const platform::DateTime& time);  // a local time as Unix seconds

}  // namespace SystemTime
