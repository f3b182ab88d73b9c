/*
 * Unpacks a list of archives in a coroutine that gives way to the next frame whenever enough bytes
 * are written. For each call DoUnZipFiles makes one Unpacking, whose All sums the sizes, then
 * takes the archives in turn: unpack the entries, flush them in the background, record the name.
 * That order matters, since a recorded name stands for files already on disk. Faults travel as
 * exceptions to DoUnZipFiles, which turns them into the closing callback.
 */
#include "sdk/client/patch/zip_helper.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <set>
#include <stdexcept>
#include <utility>

#include "base/log.h"
#include "platform/device/background.h"
#include "platform/device/disk.h"
#include "platform/device/preferences.h"
#include "platform/device/zip.h"
#include "platform/scene/routine.h"
#include "sdk/client/download/patch_folder.h"

using namespace platform;
namespace fs = std::filesystem;

namespace VandSpace {
namespace {

// Keeps file names without their folder, each after a '|': an empty record becomes "|a.zip", then
// "|a.zip|b.zip". A name recorded twice is listed twice.
void Record(const std::string& archive) {
  std::string record = Preferences::GetString(PatchFolder::DECOMPRESSED_FILES_TAG);
  if (!record.ends_with('|')) record += '|';
  Preferences::SetString(PatchFolder::DECOMPRESSED_FILES_TAG, record + fs::path(archive).filename().string());
  Preferences::Save();
}

using Paths = std::set<std::string, std::greater<>>;  // what lies in a folder comes before it

void FlushEach(const Paths& paths) {
  for (const std::string& path : paths) {
    if (BackgroundEnds().stop_requested()) throw std::runtime_error("the program ends");
    FlushToDisk(path);
  }
}

void NeedStill(const std::string& archive) {
  if (!IsFile(archive)) throw ZipError("deleted while it was unpacked: " + archive);
}

// One call of UnZipFiles. Any fault in an archive or a file throws.
class Unpacking : public Object {
 public:
  Unpacking(bool unzipToTopDir, VandZipHelper::OnIng onIng)
      : toTopDir_(unzipToTopDir), onIng_(std::move(onIng)) {}
  std::string extractPath;

  Routine All(std::vector<std::string> archives) {
    // Opens each archive before anything is written, so progress counts over all of them together.
    for (const std::string& archive : archives)
      for (const ZipReader reader(archive); const ZipReader::Entry& entry : reader.Entries())
        totalSize += std::uint64_t(entry.size);
    for (const std::string& archive : archives) {
      fs::path folder = fs::absolute(archive);
      // For /data/p/a.zip this is /data, and the files go to /data/p/a/ or /data/p/. It is taken
      // first because replace_extension changes `folder` itself.
      above_ = folder.parent_path().parent_path();
      extractPath = (toTopDir_ ? folder.replace_extension() : folder.parent_path()).string() + "/";
      fs::create_directories(extractPath);
      fileSize = 0;
      // Read before the archive is opened, so that a replacement during the unpacking or the flush
      // shows as a different time.
      const fs::file_time_type changed = fs::last_write_time(archive);
      reader_.emplace(archive);
      for (std::size_t entry = 0; entry < reader_->Entries().size(); ++entry) {
        co_await Unpack(entry);
        NeedStill(archive);
      }
      reader_.reset();
      co_await Flush();
      if (fs::last_write_time(archive) == changed) Record(archive);  // else a new one has taken its place
    }
  }

 private:
  Routine Unpack(std::size_t index) {
    const std::string name = reader_->Entries()[index].name;
    if (name == "./") co_return;
    const std::optional<std::string> path = StrictPath(extractPath, name);
    if (!path) throw ZipError("an entry leaves its folder: " + name);
    // With above_ as /data, the entry /data/p/x/f adds itself, x, p and /data. A path already in
    // the set ends the climb, since its parents went in with it.
    for (fs::path at = *path; written_.insert(at).second && at != above_;) at = at.parent_path();
    if (name.ends_with('/') || name.ends_with('\\')) {
      fs::create_directories(*path);
      co_return;
    }
    OutFile file(*path, OutFile::Mode::Anew);
    reader_->Begin(index);
    while (const std::int64_t copied = reader_->Copy(buffer_, file)) {
      // The count runs on across small entries, while one full buffer of 262144 bytes passes the
      // limit by itself.
      if ((fileSize += copied) <= 260000) continue;
      Report();
      co_await NextFrame();
    }
  }

  // Puts the files on disk before they are recorded: a loss of power must not leave only the record.
  Routine Flush() {
    // The set moves into the task, so the main thread shares nothing with it and starts the next
    // archive with an empty one.
    const auto flushing = RunInBackground([paths = std::exchange(written_, {})] { FlushEach(paths); });
    co_await flushing;
    flushing->Result();
  }

  void Report() {
    decomSize += std::exchange(fileSize, 0);
    const float done = float(decomSize) / float(totalSize);
    // `percent` is a fraction. With 100000000 bytes in all and 262144 a step, the fourth report
    // (0.0105) is the first to reach the callback.
    if (!(done - percent > 0.01f)) return;
    percent = done;
    if (onIng_) Guarded([&] { onIng_(decomSize, std::int64_t(totalSize)); });
  }

  const bool toTopDir_;
  const VandZipHelper::OnIng onIng_;
  std::optional<ZipReader> reader_;
  fs::path above_;  // where the archive's own folder lies
  Paths written_;  // to flush: the archive's files, and folders that may be new
  std::vector<char> buffer_ = std::vector<char>(0x40000);
  std::uint64_t totalSize = 0;
  std::int64_t decomSize = 0, fileSize = 0;  // bytes reported; bytes written since
  float percent = 0;
};

Routine DoUnZipFiles(std::vector<std::string> filePaths, bool unzipToTopDir, VandZipHelper::OnIng onIng,
                     VandZipHelper::OnCompleted onCompleted, VandZipHelper::OnException onException) {
  // Set only once All has finished, so it decides which callback runs. Both run outside the try,
  // so a throw from them is not taken for an unpacking fault. An empty list completes with an
  // empty path.
  std::optional<std::string> folder;
  try {
    Unpacking run(unzipToTopDir, std::move(onIng));
    co_await run.All(std::move(filePaths));
    folder = run.extractPath;
  } catch (const std::exception&) {
    LogException();
  }
  if (folder && onCompleted) onCompleted(*folder);
  if (!folder && onException) onException("解压文件出错！");
}

}  // namespace

Ref<Running> VandZipHelper::UnZipFiles(std::vector<std::string> filePaths, bool unzipToTopDir, OnIng onIng,
                                       OnCompleted onCompleted, OnException onException) {
  return StartRoutine(DoUnZipFiles(std::move(filePaths), unzipToTopDir, std::move(onIng),
                                   std::move(onCompleted), std::move(onException)));
}

}  // namespace VandSpace
