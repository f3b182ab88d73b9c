#include "base/clock.h"

#include <chrono>
#include <ctime>

#include "base/methods.h"

namespace platform {
namespace {

DateTime FromParts(const std::tm& parts, std::int64_t unixMilliseconds) {
  const int millisecond = int((unixMilliseconds % 1000 + 1000) % 1000);
  return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour,
          parts.tm_min,         parts.tm_sec,     millisecond,   parts.tm_wday};
}
std::time_t Seconds(std::int64_t unixMilliseconds) {
  return std::time_t(unixMilliseconds / 1000 - (unixMilliseconds % 1000 < 0));
}
std::tm ToParts(const DateTime& time) {
  std::tm parts{};
  parts.tm_year = time.year - 1900;
  parts.tm_mon = time.month - 1;
  parts.tm_mday = time.day;
  parts.tm_hour = time.hour;
  parts.tm_min = time.minute;
  parts.tm_sec = time.second;
  parts.tm_isdst = -1;
  return parts;
}

}  // namespace

std::int64_t UnixMilliseconds() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

double SteadySeconds() {
  static const auto start = std::chrono::steady_clock::now();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double BootSeconds() {
  const auto now = [] {
    std::timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
  };
  static const double start = now();
  return now() - start;
}

// Both clocks start with the program.
[[maybe_unused]] static const double started = SteadySeconds() + BootSeconds();

DateTime UtcTime(std::int64_t unixMilliseconds) {
  const std::time_t seconds = Seconds(unixMilliseconds);
  std::tm parts{};
  gmtime_r(&seconds, &parts);
  return FromParts(parts, unixMilliseconds);
}

DateTime LocalTime(std::int64_t unixMilliseconds) {
  const std::time_t seconds = Seconds(unixMilliseconds);
  std::tm parts{};
  localtime_r(&seconds, &parts);
  return FromParts(parts, unixMilliseconds);
}

std::int64_t FromUtc(const DateTime& time) {
  std::tm parts = ToParts(time);
  return std::int64_t(timegm(&parts)) * 1000 + time.millisecond;
}

std::int64_t FromLocal(const DateTime& time) {
  std::tm parts = ToParts(time);
  return std::int64_t(std::mktime(&parts)) * 1000 + time.millisecond;
}

DESCRIBE(DateTime) {
  FIELDS(year, month, day, hour, minute, second, millisecond, dayOfWeek);
  RANGE(year, 1, 9999);
  RANGE(month, 1, 12);
  CONSTRUCTORS(());
}

}  // namespace platform
