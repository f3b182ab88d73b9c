/*
 * Measures HttpFileDownloader against a local web server: one file of 1 GB at full speed, and 15
 * downloads at once under a speed limit. PlayUntil drives both by stepping the app until a
 * condition holds. The speed limit is shared through DownloadManager, so the limited run sets it
 * back to 0 when it is done. That run takes over ten seconds and is made once for the two figures
 * that read it.
 */
#include <filesystem>

#include "base/clock.h"
#include "benches/bench.h"
#include "benches/web_server.h"
#include "platform/scene/app.h"
#include "update/remotepackages/download/download_manager.h"
#include "update/remotepackages/download/http_file_downloader.h"

using namespace platform;

namespace {

void Publish(const WebServer& web, int megabytes) {
  const std::string bytes = RandomBytes(1'000'000, 1);
  OutFile file(web.Folder() + "/big", OutFile::Mode::Anew);
  for (int i = 0; i < megabytes; ++i) file.Write(bytes);
}

// Steps about 60 frames a second until `done`; returns the seconds that have passed.
template <class Done>
double PlayUntil(App& app, Done done) {
  const double start = SteadySeconds();
  // The condition is tested before the first sleep, so one that already holds costs no frame.
  // There is no time limit: the frames must make it come true.
  for (double last = start; !done(last - start);) {
    usleep(16'000);
    const double now = SteadySeconds();
    // `std::exchange` moves `last` on to `now` and yields the old value, so the app gets the time
    // that really passed and not a fixed 16 ms.
    app.Step(now - std::exchange(last, now));
  }
  return SteadySeconds() - start;
}

struct Limited {
  double ofLimit, ofCore;  // per cent
};

Limited Download15For10Seconds() {
  constexpr int kLimit = 4 << 20;
  const WebServer web;
  const TemporaryFolder folder;
  App app;
  // At 4 MiB/s ten seconds bring about 42 MB for all downloads together, less than this one file
  // of 64 MB, so none can finish while it is measured.
  Publish(web, 64);
  DownloadManager::SpeedLimit()->SetSpeed(kLimit);
  std::vector<std::shared_ptr<DownloadHandler>> downloads;
  for (int i = 0; i < 15; ++i) {
    downloads.push_back(std::make_shared<HttpFileDownloader>(
        web.Url("big"), std::make_shared<DiskFileSaver>(folder / std::to_string(i))));
    downloads.back()->Start();
  }
  const double before = ProcessorSeconds();
  const double seconds = PlayUntil(app, [](double passed) { return passed >= 10; });
  const double used = ProcessorSeconds() - before;

  double bytes = 0;
  for (const auto& download : downloads) {
    bytes += double(download->DownloadedLength());
    download->Abandon();
  }
  // All are told to stop before the first is waited for, and the waiting goes on stepping the app.
  // Only then is the limit lifted.
  for (const auto& download : downloads)
    PlayUntil(app, [&](double) { return download->State() == DownloadHandler::DownloadState::Stoped; });
  DownloadManager::SpeedLimit()->SetSpeed(0);
  // 41,943,040 bytes in 10 seconds are 100% of the limit; half a second of processor time in those
  // 10 is 5% of a core.
  return {100 * bytes / seconds / kLimit, 100 * used / seconds};
}

// The static local runs the measurement on the first call only; later calls return the same
// result.
const Limited& LimitedRun() {
  static const Limited run = Download15For10Seconds();
  return run;
}

}  // namespace

FIGURE("packages.download", "MB/s") {  // 1 GB to disk; the median of three runs
  const WebServer web;
  const TemporaryFolder folder;
  App app;
  Publish(web, 1000);
  std::vector<double> seconds;
  for (int run = 0; run < 3; ++run) {
    // Removes the file of the run before, so that each run starts without one.
    std::filesystem::remove(folder / "big");
    const auto download =
        std::make_shared<HttpFileDownloader>(web.Url("big"), std::make_shared<DiskFileSaver>(folder / "big"));
    download->Start();
    seconds.push_back(PlayUntil(app, [&](double) { return download->IsDone; }));
    if (!download->IsSuccessed) throw std::runtime_error(download->ErrorMessage);
  }
  std::ranges::sort(seconds);
  return 1000 / seconds[1];
}

FIGURE("packages.limited", "%") { return LimitedRun().ofLimit; }  // of 4 MiB/s
FIGURE("packages.limited_cpu", "%") { return LimitedRun().ofCore; }  // of one core
