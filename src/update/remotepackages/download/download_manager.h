// The register of all downloads that are waiting, downloading or paused. It ticks those that are downloading,
// reports the speed once a second, and passes the workers' results to the main thread. A scene object of its
// own drives it from its first use. Main thread only, unless stated otherwise.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "base/delegate.h"

class DownloadHandler;
class SpeedLimiter;

class DownloadManager {
 public:
  using Download = std::shared_ptr<DownloadHandler>;
  class Updater;

  static inline std::uint32_t ConccurrentCount = 15;  // limits only downloads that came through Add
  static inline platform::Delegate<void(std::int64_t)> OnSpeedChanged;  // bytes of the last second
  static const std::shared_ptr<SpeedLimiter>& SpeedLimit();  // for downloads without their own; any thread

  // Both return the download's id, and throw for null. Start throws when another download has that id, Add
  // when `handler` has any.
  static int Start(const Download& handler);
  static int Add(const Download& handler);  // it waits its turn; one starts in each frame

  static void Stop(int id);  // ignores a waiting download
  static void Remove(int id);
  static void Pause(int id);
  static void Resume(int id);
  static void StopAll();

  static Download Get(int id);
  static bool TryGetDownloadingHandler(int id, Download& handler);

  static void Tick(float deltaTime);

  // For any thread. What an action throws is logged.
  static void OnReceiveData(std::int64_t length);
  static void MainThreadInvoke(std::function<void()> action);  // at once on the main thread
  static void MainThreadDelayInvoke(std::function<void()> action);  // in the next Tick, or the running one
};
