/*
 * Measures how fast the client downloads and unpacks. The two download figures share a helper that
 * serves generated files from a web server of its own, fetches them in three fresh runs and keeps
 * the median one. The unzip figure is a ratio: the client's unpacking, driven by app steps, over a
 * direct loop that reads the archive and writes the file.
 */
#include <filesystem>

#include "benches/bench.h"
#include "benches/web_server.h"
#include "core/md5_utils.h"
#include "platform/device/disk.h"
#include "platform/device/zip.h"
#include "sdk/client/download/download_manager.h"
#include "sdk/client/patch/zip_helper.h"
#include "support/sdk_world.h"

using namespace platform;
using namespace VandSpace;

namespace {

struct Cost {
  double seconds, processorSeconds;
};

Cost Download200Files() {  // of 1 MB each; the median of three runs
  const SdkWorld world;
  const WebServer web;
  DownloadBeans beans;
  // The index is also the seed, so each file has its own bytes, and its size and MD5 go into the
  // bean.
  for (unsigned i = 0; i < 200; ++i) {
    const std::string name = std::to_string(i), bytes = RandomBytes(1'000'000, i);
    OutFile(web.Folder() + "/" + name, OutFile::Mode::Anew).Write(bytes);
    beans.push_back({web.Url(name), world.folder / ("files/" + name),
                     TolvekCore::Misc::MD5Utils::GetMD5(bytes), name, std::ssize(bytes)});
  }
  std::vector<Cost> costs;
  for (int run = 0; run < 3; ++run) {
    // Without this, later runs would find the files of the run before.
    std::filesystem::remove_all(world.folder / "files");
    const Cost before{SteadySeconds(), ProcessorSeconds()};
    const auto task = std::make_shared<DownloadTask>("", beans, DownloadTask::Callbacks{});
    DownloadWatch watch;
    // The sleep keeps the waiting loop from using processor time that would be counted as the
    // download's.
    for (watch.Start(task); !task->IsCallbacked(); usleep(1000)) watch.Step();
    // A failed download ends the figure instead of passing for a fast one.
    if (!task->IsSuc()) throw std::runtime_error(task->GetMsg());
    costs.push_back({SteadySeconds() - before.seconds, ProcessorSeconds() - before.processorSeconds});
  }
  // Ordered by elapsed time, so the processor time returned is that of the same middle run, not a
  // median of its own.
  std::ranges::sort(costs, {}, &Cost::seconds);
  return costs[1];
}

}  // namespace

// The files make 200 MB, so 4 seconds would give 50 MB/s.
FIGURE("sdk.download", "MB/s") { return 200 / Download200Files().seconds; }
// 200 MB is a fifth of a GB: 0.3 seconds of processor time become 1.5 s/GB.
FIGURE("sdk.download_cpu", "s/GB") { return Download200Files().processorSeconds * 5; }

FIGURE("sdk.unzip", "times") {  // compared with a plain inflate, write and flush
  SdkWorld world;
  std::string bytes = RandomBytes(16 << 20, 1);
  for (char& byte : bytes) byte &= 15;  // packs to about half
  const std::string archive = world.folder / "big.zip";
  WriteZip(archive, {{"big", bytes}});

  std::vector<char> buffer(256 << 10);
  const double plain = Nanoseconds([&] {
    ZipReader reader(archive);
    OutFile file(world.folder / "big", OutFile::Mode::Anew);
    reader.Begin(0);
    for (std::string_view piece; !(piece = reader.Read(buffer)).empty();) file.Write(piece);
    file.Flush();
  });
  const double sliced = Nanoseconds([&] {
    bool done = false;
    // Serves as both callbacks, so whichever of them is called ends the loop below.
    const auto end = [&](std::string_view) { done = true; };
    VandZipHelper::Instance()->UnZipFiles({archive}, false, {}, end, end);
    while (!done) world.app.Step(0);
  });
  return sliced / plain;
}
