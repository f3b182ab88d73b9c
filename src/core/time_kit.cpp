/*
 * Runs a clock from the last server time and turns Unix times into dates. UpdateServerTimeNow
 * stores that time together with the Realtime reading, and GetNowUnixTime adds the seconds passed
 * since; the other methods for the present server time build on it. Dates made from a count are
 * shifted by InitTime, and Timestamp takes the same shift off again.
 */
#include "core/time_kit.h"

#include <chrono>
#include <stdexcept>

#include "base/methods.h"
#include "core/math.h"

namespace TolvekCore {
namespace {

// What the local clock showed at the start of 1970, in milliseconds.
std::int64_t InitTime() {
  // Found at the first call and then kept, so every conversion uses the same shift: 3,600,000
  // where clocks stood one hour ahead of UTC.
  static const std::int64_t initTime = platform::FromUtc(platform::LocalTime(0));
  return initTime;
}
platform::DateTime AfterInitTime(std::int64_t count, int unit = 1) {  // unit: in milliseconds
  constexpr platform::Range kYears1To9999{-62135596800e3, 253402300799999};
  // Tested as a double, because the product in 64-bit integers could overflow before the test.
  kYears1To9999.Check(double(count) * unit, "a time in milliseconds");
  return platform::UtcTime(InitTime() + count * unit);
}

platform::DateTime Midnight(std::int32_t year, std::int32_t month, auto day) {
  if (year < 1 || year > 9999 || month < 1 || month > 12) throw std::out_of_range("no such month");
  // `day` is 1 or std::chrono::last, which finds the month's length: for February 2024 it gives
  // the 29th.
  const std::chrono::sys_days date = std::chrono::year(year) / month / day;
  return platform::UtcTime(date.time_since_epoch() / std::chrono::milliseconds(1));
}

float Now() { return TimeKit::Realtime ? TimeKit::Realtime() : 0; }

}  // namespace

void TimeKit::UpdateServerTimeNow(std::int64_t _serverTime) {
  serverTime = _serverTime;
  realtimeSinceStartup = Now();
}

std::int64_t TimeKit::GetNowUnixTime() {
  const float passed = Now() - realtimeSinceStartup;  // scripts may have set anything
  // Added as unsigned numbers, so that extreme values wrap instead of overflowing a signed type,
  // which is undefined.
  return std::int64_t(std::uint64_t(serverTime) + std::uint64_t(QNMath::ToInteger<std::int64_t>(passed)));
}
std::int64_t TimeKit::GetMillisTime() { return std::int64_t(std::uint64_t(GetNowUnixTime()) * 1000); }
std::int32_t TimeKit::GetSecondTime() { return std::int32_t(GetNowUnixTime()); }
platform::DateTime TimeKit::GetNowDateTime() { return AfterInitTime(GetMillisTime()); }

platform::DateTime TimeKit::GetDateTime(std::int32_t time) {
  // As 0 means now, the start of 1970 itself comes only from ToDateTime(0). The count is widened
  // before the multiplication, which would overflow 32 bits after 2,147,483 seconds.
  return AfterInitTime(std::int64_t(time ? time : GetSecondTime()) * 1000);
}
platform::DateTime TimeKit::GetDateTimeMillis(std::int64_t time) { return AfterInitTime(time); }
// The division drops the seconds: 125 becomes 2 minutes, or 120,000 milliseconds.
platform::DateTime TimeKit::GetDateTimeMin(std::int64_t time) { return AfterInitTime(time / 60, 60'000); }

platform::DateTime TimeKit::GetFirstDayOfMonth(std::int32_t Year, std::int32_t Month) {
  return Midnight(Year, Month, 1);
}
platform::DateTime TimeKit::GetLastDayOfMonth(std::int32_t Year, std::int32_t Month) {
  return Midnight(Year, Month, std::chrono::last);
}

std::int64_t TimeKit::CurrentTimeMillis() {
  return platform::FromUtc(platform::LocalTime(platform::UnixMilliseconds())) - InitTime();
}

DESCRIBE(TimeKit) {
  METHODS(UpdateServerTimeNow, GetNowUnixTime, GetMillisTime, GetSecondTime, GetNowDateTime, GetDateTime,
          GetDateTimeMillis, GetDateTimeMin, GetFirstDayOfMonth, GetLastDayOfMonth, CurrentTimeMillis);
  STATICS(loginServerTime, serverTime, realtimeSinceStartup);
}

}  // namespace TolvekCore

namespace SystemTime {

platform::DateTime ToDateTime(std::int32_t time) {
  return TolvekCore::AfterInitTime(std::int64_t(time) * 1000);
}

std::int32_t Timestamp(const platform::DateTime& time) {
  return std::int32_t((platform::FromUtc(time) - TolvekCore::InitTime()) / 1000);
}

DESCRIBE_NAMESPACE(SystemTime) { FUNCTIONS(ToDateTime, Timestamp); }

}  // namespace SystemTime
