/*
 * Tests a game clock that continues from the server's last time, and the conversions to dates in a
 * zone one hour ahead of UTC. The clock's state is static, so the fixture installs a fake time
 * source and resets both afterwards.
 */
#include "core/time_kit.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace TolvekCore {
namespace {

std::string Show(const platform::DateTime& t) {
  char text[40];
  std::snprintf(text, sizeof text, "%d-%02d-%02d %02d:%02d:%02d", t.year, t.month, t.day, t.hour, t.minute,
                t.second);
  return text;
}

// Set before the clock is first read: a place with summer time now and none in 1970.
[[maybe_unused]] const int zone = (setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1), tzset(), 0);

class GameClock : public testing::Test {
 protected:
  GameClock() {
    TimeKit::Realtime = [] { return real; };
  }
  ~GameClock() override {
    TimeKit::Realtime = nullptr;
    TimeKit::UpdateServerTimeNow(0);
  }
  // Static, so that the lambda above can read it without a capture.
  static inline float real = 0;
};

TEST_F(GameClock, RunsOnFromTheServersTime) {
  real = 10;
  TimeKit::UpdateServerTimeNow(1000);
  real = 12.7f;
  // 2.7 seconds have passed since the update, and the fraction is dropped.
  EXPECT_EQ(TimeKit::GetNowUnixTime(), 1002);
  EXPECT_EQ(TimeKit::GetMillisTime(), 1002000);
  // An argument of 0 stands for the current time.
  EXPECT_EQ(TimeKit::GetDateTime(0), TimeKit::GetNowDateTime());
  EXPECT_EQ(Show(TimeKit::GetNowDateTime()), "1970-01-01 01:16:42");
}

TEST_F(GameClock, DateTimes) {
  // The argument is in seconds and is cut to the full minute: 119 gives minute 1.
  EXPECT_EQ(Show(TimeKit::GetDateTimeMin(119)), "1970-01-01 01:01:00");
  EXPECT_EQ(Show(TimeKit::GetDateTimeMillis(1751328000999)), "2025-07-01 01:00:00") << "no summer time";
  EXPECT_EQ(Show(TimeKit::GetFirstDayOfMonth(2024, 12)), "2024-12-01 00:00:00");
  EXPECT_EQ(Show(TimeKit::GetLastDayOfMonth(2024, 2)), "2024-02-29 00:00:00");
  EXPECT_EQ(Show(TimeKit::GetLastDayOfMonth(2023, 2)), "2023-02-28 00:00:00");
  // Cut to 8 bits, month 257 would pass as 1, and year 67560 cut to 16 bits as 2024. The range
  // must be checked before narrowing.
  for (const auto& [year, month] : {std::pair{2023, 13}, {2023, 257}, {67560, 2}})
    EXPECT_THROW(TimeKit::GetLastDayOfMonth(year, month), std::out_of_range) << year << ' ' << month;
  EXPECT_EQ(Show(SystemTime::ToDateTime(-60)), "1970-01-01 00:59:00");
  EXPECT_EQ(SystemTime::Timestamp(SystemTime::ToDateTime(1751328000)), 1751328000);
}

TEST_F(GameClock, WallClock) {
  const std::int64_t ahead = TimeKit::CurrentTimeMillis() - platform::UnixMilliseconds();
  // The zone is one hour ahead of UTC in winter and two in summer, so the limit of 1.5 hours tells
  // them apart.
  const bool summer = platform::FromUtc(platform::LocalTime(platform::UnixMilliseconds())) >
                      platform::UnixMilliseconds() + 5'400'000;
  EXPECT_NEAR(double(ahead), summer ? 3'600'000 : 0, 60'000);
}

}  // namespace
}  // namespace TolvekCore
