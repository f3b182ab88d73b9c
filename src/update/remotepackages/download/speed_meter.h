// Counts bytes, and gives their sum about once a second.
//   if (const auto bytes = meter.Tick(Time::Real())) OnSpeedChanged(*bytes);
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

namespace RemotePackage {

class SpeedMeter {
 public:
  void Add(std::int64_t bytes) { downloadedLengthCache += bytes; }  // any thread

  // The bytes since the last result, once a second has passed. `now`: seconds of any clock.
  std::optional<std::int64_t> Tick(double now) {
    if (!since_) since_ = now;
    if (now - *since_ < 1) return std::nullopt;
    since_ = now;
    return downloadedLengthCache.exchange(0);
  }
  void Clear() {
    since_.reset();
    downloadedLengthCache = 0;
  }

 private:
  std::optional<double> since_;
  std::atomic<std::int64_t> downloadedLengthCache = 0;
};

}  // namespace RemotePackage
