// 64-bit ids that are unique and grow with time: milliseconds since 2018, then a worker's number and a
// sequence (NewId) or one long sequence (NewGid). Any thread may ask. While the clock stands before the last
// id's time, asking throws std::runtime_error.
#pragma once

#include <mutex>

#include "base/clock.h"

namespace Engine::Ambrel {

class Sfid {
 public:
  static constexpr int workerIdBits = 10, workerIdShift = 12, sequenceBits = 12, timestampLeftShift = 22;
  static constexpr std::int64_t workerMask = 0x3FF000, sequenceMask = 0xFFF, globalSequenceMask = 0x3FFFFF;
  static constexpr std::int64_t MaxWorkerId = 1023;

  using Clock = std::int64_t();  // milliseconds since 1970, in UTC
  explicit Sfid(std::int64_t workerId, Clock* clock = platform::UnixMilliseconds)  // 0 to MaxWorkerId
      : workerId(workerId), clock_(clock) {}

  std::int64_t WorkerId() const { return workerId; }
  std::int64_t NewId();
  static std::int64_t NewGid();

  static std::int64_t GetWorkerId(std::int64_t id) { return (id & workerMask) >> workerIdShift; }
  static platform::DateTime GetDateTime(std::int64_t id);  // in UTC
  static std::int64_t GenerateTimestamp(const platform::DateTime& dateTime);

 private:
  // Time and sequence of the last id.
  struct Last {
    std::mutex syncObject;
    std::int64_t timestamp = -1;
    std::int64_t sequence = 0;
    std::int64_t Next(Clock* clock, std::int64_t mask);
  };
  const std::int64_t workerId;
  Clock* const clock_;
  Last last_;
};

}  // namespace Engine::Ambrel
