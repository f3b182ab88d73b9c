/*
 * Builds ids from a time shifted left by 22 bits and the lower bits below it. Next keeps the last
 * time and sequence under a lock; each Sfid has its own such state, while NewGid calls share a
 * static one.
 */
#include "core/dormant/snowflake.h"

#include <fmt/format.h>

#include <stdexcept>

namespace Engine::Ambrel {
namespace {
constexpr std::int64_t baseDateTime = 1514764800000;  // 2018-01-01 in UTC
}

std::int64_t Sfid::Last::Next(Clock* clock, std::int64_t mask) {
  const std::scoped_lock lock(syncObject);
  std::int64_t now = clock() - baseDateTime;
  if (now < timestamp)
    throw std::runtime_error(fmt::format("时钟向后移动。 拒绝为{0}毫秒生成Id", timestamp - now));
  // With the mask 0xFFF, 4095 + 1 wraps to 0 within the same millisecond, and the loop below waits
  // for the next one.
  sequence = now == timestamp ? (sequence + 1) & mask : 0;
  if (now == timestamp && sequence == 0)  // all ids of this millisecond are given
    while (now <= timestamp) now = clock() - baseDateTime;
  timestamp = now;
  return now << timestampLeftShift | sequence;
}

// The sequence fills bits 0 to 11, leaving bits 12 to 21 free for the worker.
std::int64_t Sfid::NewId() { return last_.Next(clock_, sequenceMask) | workerId << workerIdShift; }

std::int64_t Sfid::NewGid() {
  static Last last;
  return last.Next(platform::UnixMilliseconds, globalSequenceMask);
}

platform::DateTime Sfid::GetDateTime(std::int64_t id) {
  return platform::UtcTime(baseDateTime + (id >> timestampLeftShift));
}

std::int64_t Sfid::GenerateTimestamp(const platform::DateTime& dateTime) {
  return platform::FromUtc(dateTime) - baseDateTime;
}

}  // namespace Engine::Ambrel
