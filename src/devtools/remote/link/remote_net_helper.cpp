#include "devtools/remote/link/remote_net_helper.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "base/date_text.h"
#include "core/string_utils.h"
#include "platform/device/device.h"

namespace RemoteNetDebug {
namespace {

using Duration = std::chrono::duration<Ticks, std::ratio<1, kTicksPerSecond>>;

constexpr Ticks kUnixEpoch = 621'355'968'000'000'000, kLatest = 3'155'378'975'999'999'999;

constexpr std::string_view kDays[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                      "Thursday", "Friday", "Saturday"};
constexpr std::string_view kMonths[] = {"January",   "February", "March",    "April",
                                        "May",       "June",     "July",     "August",
                                        "September", "October",  "November", "December"};

Ticks Clamped(Ticks time) { return std::clamp<Ticks>(time, 0, kLatest); }

}  // namespace

Ticks LocalNow() {
  const Ticks now = std::chrono::floor<Duration>(std::chrono::system_clock::now().time_since_epoch()).count();
  // Called for every line of the log, so the time zone is looked up only once a second.
  thread_local Ticks knownSecond = -1, offset = 0;
  if (const Ticks second = now / kTicksPerSecond; second != knownSecond) {
    knownSecond = second;
    offset = ToTicks(platform::LocalTime(second * 1000)) - second * kTicksPerSecond;
  }
  return now + offset;
}

Ticks StopwatchTicks() {
  return std::chrono::floor<Duration>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

Ticks ToTicks(const platform::DateTime& time) {
  return kUnixEpoch + platform::FromUtc(time) * kTicksPerMillisecond;
}

platform::DateTime ToDateTime(Ticks time) {
  return platform::UtcTime(Clamped(time) / kTicksPerMillisecond - kUnixEpoch / kTicksPerMillisecond);
}

std::string DateTexts::Day(Ticks time) { return platform::DateText(ToDateTime(time)); }

std::string DateTexts::General(Ticks time) {
  const platform::DateTime t = ToDateTime(time);
  return fmt::format("{:02}/{:02}/{:04} {}", t.month, t.day, t.year, platform::TimeText(t));
}

std::string DateTexts::Full(Ticks time) {
  const platform::DateTime t = ToDateTime(time);
  return fmt::format("{}, {:02} {} {:04} {}", kDays[t.dayOfWeek], t.day, kMonths[t.month - 1], t.year,
                     platform::TimeText(t));
}

std::optional<Ticks> DateTexts::Parse(std::string_view text) {
  if (text.size() > 64) return {};
  const std::string line(text);
  platform::DateTime t;
  char month[10] = "";
  if (std::sscanf(line.c_str(), "%*[A-Za-z], %2d %9s %4d %2d:%2d:%2d", &t.day, month, &t.year, &t.hour,
                  &t.minute, &t.second) == 6) {
    t.month = int(std::ranges::find(kMonths, month) - kMonths) + 1;
  } else if (std::sscanf(line.c_str(), "%2d/%2d/%4d %2d:%2d:%2d", &t.month, &t.day, &t.year, &t.hour,
                         &t.minute, &t.second) != 6) {
    return {};
  }
  const Ticks time = ToTicks(t);
  if (text != General(time) && text != Full(time)) return {};  // an impossible date is written as another one
  return time;
}

std::string RemoteNetHelper::FormatDateTime(Ticks dateTime, bool isShortTime) {
  const platform::DateTime t = ToDateTime(dateTime);
  if (isShortTime) return fmt::format("[{}.{:03}]", platform::TimeText(t), t.millisecond);
  return fmt::format("{:02}-{:02}-{:02} {}:{:04}", t.year % 100, t.month, t.day, platform::TimeText(t),
                     Clamped(dateTime) % kTicksPerSecond / 1000);
}

std::optional<std::string> RemoteNetHelper::GetLocalIPAdress() {
  const std::vector<std::string> addresses = platform::OwnAddresses();
  return addresses.empty() ? std::nullopt : std::optional(addresses.front());
}

std::string RemoteNetHelper::TryWrapSearchTextText(std::string_view text, std::string_view searchValue) {
  return TolvekCore::StringUtils::WrapMatches(text, searchValue, "<color=#ffffff><B>", "</B></color>", true);
}

}  // namespace RemoteNetDebug
