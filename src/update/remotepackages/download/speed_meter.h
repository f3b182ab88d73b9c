// Counts bytes, and gives their sum about once a second.
//   if (const auto bytes = meter.Tick(deltaTime)) OnSpeedChanged(*bytes);
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

namespace RemotePackage {

class SpeedMeter {
 public:
  void Add(std::int64_t bytes) { downloadedLengthCache += bytes; }  // any thread

  // The bytes of the period that has just ended, not divided by its exact length.
  std::optional<std::int64_t> Tick(float deltaTime) {
    timeCache += deltaTime;
    if (timeCache < 1) return std::nullopt;
    timeCache = 0;
    return downloadedLengthCache.exchange(0);
  }
  void Clear() {
    timeCache = 0;
    downloadedLengthCache = 0;
  }

 private:
  float timeCache = 0;
  std::atomic<std::int64_t> downloadedLengthCache = 0;
};

}  // namespace RemotePackage
