/*
 * Measures a bundle update against a local web server, the comparison of bundle databases, and the
 * download of one large package. The three figures of the download step share Download, which
 * publishes a version, lets UpdateOnce run the whole update three times and returns the median of
 * one chosen field of Cost. UpdateOnce steps the app and the HTTP pump by hand, since the manager
 * only gets on through those frames. The comparison needs no server: it hands its databases to the
 * check step directly.
 */
#include <algorithm>
#include <filesystem>

#include "base/clock.h"
#include "benches/bench.h"
#include "benches/web_server.h"
#include "platform/assets/object_archive.h"
#include "platform/scene/app.h"
#include "support/bundle_set.h"
#include "support/caught_log.h"
#include "support/update_site.h"
#include "update/hotupdate/check_step.h"
#include "update/hotupdate/large_file_download.h"
#include "update/hotupdate/manager.h"

using namespace platform;
using namespace Engine::Bundle;
using namespace Engine::Bundle::Update;

namespace {

// The order of the members matters: the log is caught and the folders are emptied before the app
// starts, and the app is gone before either of them is let go.
struct Phone {
  CaughtLog quiet;
  EmptyFolders folders;
  App app;
};

struct Cost {  // of the download step
  double seconds = 0, processorSeconds = 0, worstFrame = 0;
};

// Runs one update up to the end of its download and returns what that step cost. Emptying the
// persistent folder first makes each run fetch all bundles again. A failure is thrown with the
// caught log as its text, as the loop would otherwise wait for a state that never comes.
Cost UpdateOnce(Phone& phone, const WebServer& web, unsigned pauseMicroseconds) {
  std::filesystem::remove_all(GetFolders().persistent);
  const auto manager = Make<BundleUpdateManager>(web.Url());
  manager->Token = "key";
  bool failed = false;
  manager->OnFailed = [&](BundleUpdateFailedState, std::string_view) { failed = true; };
  Cost cost;
  manager->StateChanged = [&](BundleUpdateState state) {
    // On entering Downloading the field holds the bare clock reading, and the next change of state
    // turns it into a difference: entered at 12.0 and left at 15.5 gives 3.5. Whatever earlier
    // changes left in it is overwritten on entry.
    cost.seconds = SteadySeconds() - (state == BundleUpdateState::Downloading ? 0 : cost.seconds);
    cost.processorSeconds =
        ProcessorSeconds() - (state == BundleUpdateState::Downloading ? 0 : cost.processorSeconds);
  };
  manager->ExecuteUpdate({});
  // Relies on the order of the enumerators: states before CombineDiffs must compare less.
  while (manager->UpdateState() < BundleUpdateState::CombineDiffs) {
    if (failed) throw std::runtime_error(phone.quiet.Text());
    if (pauseMicroseconds) usleep(pauseMicroseconds);
    // Read before the step, so the frame in which the download ends still counts, while the one in
    // which it begins does not. The pause above lies outside the timed span.
    const bool downloading = manager->UpdateState() == BundleUpdateState::Downloading;
    const double begun = SteadySeconds();
    phone.app.Step(0);
    PumpHttp();
    if (downloading) cost.worstFrame = std::max(cost.worstFrame, SteadySeconds() - begun);
  }
  return cost;
}

// The median of three runs.
double Download(double Cost::* what, unsigned bundles, std::size_t size, unsigned pauseMicroseconds = 0) {
  Phone phone;
  const WebServer web;
  GameVersion{"1.0"}.Ship();
  GameVersion next{"1.1"};
  // The index is also the seed, so the bundles differ in their bytes. The shipped version 1.0 was
  // given no bundles, which leaves all of these to be downloaded.
  for (unsigned i = 0; i < bundles; ++i)
    next.bundles.push_back({.name = std::to_string(i), .archive = RandomBytes(size, i), .crc = false});
  next.Publish(web.Folder());
  double runs[3];
  for (double& run : runs) run = UpdateOnce(phone, web, pauseMicroseconds).*what;
  std::ranges::sort(runs);
  return runs[1];
}

// Builds 5000 bundles of ten assets. Only the first `changed` carry the version number in their
// archive, so two versions differ in just those bundles.
GameVersion ManyBundles(std::string number, int changed) {
  GameVersion version{std::move(number)};
  for (int i = 0; i < 5000; ++i) {
    const std::string name = fmt::format("pictures/{}", i);
    version.bundles.push_back(
        {.name = name, .archive = name + (i < changed ? version.number : ""), .crc = false});
    for (int asset = 0; asset < 10; ++asset)
      version.bundles.back().assets.push_back({fmt::format("{}/{}", name, asset), std::to_string(asset)});
  }
  return version;
}

}  // namespace

// 200 bundles of 1,000,000 bytes are 200 MB, so a median of 2.5 seconds gives 80 MB/s.
FIGURE("update.download", "MB/s") { return 200 / Download(&Cost::seconds, 200, 1'000'000); }
// Frames without a pause would use a whole processor by themselves.
FIGURE("update.download_cpu", "s/GB") { return Download(&Cost::processorSeconds, 200, 1'000'000, 1000) * 5; }
FIGURE("update.frame_worst", "ms") { return Download(&Cost::worstFrame, 1, 200'000'000) * 1e3; }

FIGURE("update.compare", "times") {  // compared with opening its three databases
  const Phone phone;
  const std::string packaged = GetFolders().packaged + "/database.bundle";
  const std::string installed = GetFolders().persistent + "/database.bundle";
  ReplaceFile(packaged, PackDatabase(ManyBundles("1.0", 0).bundles));
  ReplaceFile(installed, PackDatabase(ManyBundles("1.1", 100).bundles));
  const auto manager = Make<BundleUpdateManager>();
  Steps::UpdateCheckStep& check = *manager->GetStep<Steps::UpdateCheckStep>();
  // Bundles 0 to 99 differ between all three databases, and 100 to 199 only between the remote one
  // and the other two. Either way 200 bundles are out of date, the count that is checked below.
  check.RemoteDBData = PackDatabase(ManyBundles("1.2", 200).bundles);

  const double opening = Nanoseconds([&] {
    for (const auto& archive : {ObjectArchive::Open(packaged), ObjectArchive::Open(installed),
                                ObjectArchive::FromBytes(check.RemoteDBData)}) {
      Keep(BundleUpdateDatabase::Load(*archive));
      archive->Unload(false);
    }
  });
  const double comparing = Nanoseconds([&] {
    // Emptied before each run, so that the count of 200 is that of this run alone.
    check.UpdateBundles.clear();
    if (!check.StartCollectCompareDiff(installed) || check.UpdateBundles.size() != 200)
      throw std::runtime_error(phone.quiet.Text());
  });
  return comparing / opening;
}

FIGURE("update.package", "MB/s") {
  Phone phone;
  const WebServer web;
  OutFile served(web.Folder() + "/app", OutFile::Mode::Anew);
  // One piece written 1000 times makes a file of 1 GB without holding it in memory.
  const std::string piece = RandomBytes(1'000'000, 0);
  for (int i = 0; i < 1000; ++i) served.Write(piece);

  // Taken before the constructor, so that the work of setting up the download counts too.
  const double begun = SteadySeconds();
  LargeFileDownload download(GetFolders().persistent + "/update_app.apk", web.Url("app"), served.Length());
  while (download.Step()) phone.app.Step(0);
  if (!download.error.empty()) throw std::runtime_error(download.error);
  return 1000 / (SteadySeconds() - begun);
}
