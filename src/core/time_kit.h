// The game clock: the time as the server sees it, in whole seconds, and what follows from it. Date-times are
// the readings of a local clock that was set once, by the time zone's offset at the start of 1970: they know
// no summer time. The main thread writes, any thread may read.
#pragma once

#include <cstdint>

#include "base/clock.h"
#include "base/delegate.h"

namespace TolvekCore {

class TimeKit {
 public:
  static inline std::int32_t loginServerTime = 0;  // the scripts' own
  static inline std::int64_t serverTime = 0;  // Unix seconds, as last received
  static inline float realtimeSinceStartup = 0;  // when that was

  // Seconds since the program started, as the server link counts them; it installs this.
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

  // This device's clock, for measuring and for time stamps.
  static std::int64_t CurrentTimeMillis();
};

}  // namespace TolvekCore

namespace SystemTime {

platform::DateTime ToDateTime(std::int32_t time);  // Unix seconds to the local clock
std::int32_t Timestamp(const platform::DateTime& time);  // and back

}  // namespace SystemTime
