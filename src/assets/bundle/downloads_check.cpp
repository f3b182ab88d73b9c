#include "assets/bundle/downloads_check.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "assets/bundle/database.h"
#include "assets/bundle/downloads_plan.h"
#include "assets/bundle/paths.h"
#include "base/log.h"
#include "base/md5.h"
#include "platform/assets/object_archive.h"
#include "platform/device/background.h"
#include "platform/device/disk.h"

namespace Engine::Bundle {

using namespace platform;

namespace {

struct Listed {
  std::string md5;
  bool isSplit = false;  // the bundle may never have come to this phone
};
using List = std::unordered_map<std::string, Listed>;  // by the bundle's name

struct File {
  std::string path, md5;
};

struct Lists {
  List installed, packaged;
};
std::optional<Lists> lists;  // read at the first suspicion
std::unordered_set<std::string> suspected;
std::atomic<int> running = 0;
std::atomic<bool> found = false;

List ReadList(const std::string& databasePath) {
  const Shared<ObjectArchive> archive = ObjectArchive::Open(databasePath);
  const Shared<BundleUpdateDatabase> table = BundleUpdateDatabase::Load(*archive);
  archive->Unload(false);
  List list;
  for (std::size_t i = 0; table && i < std::min(table->MD5.size(), table->database->bundleInfos.size());
       ++i) {
    const BundleInfo& bundle = table->database->bundleInfos[i];
    list[std::string(bundle.Name())] = {table->MD5[i], bundle.SplitBundle()};
  }
  return list;
}

// False when nothing has been downloaded. There may be bundles without a database: language packages for the
// packaged version.
bool ReadLists() {
  std::error_code absent;
  if (!IsFile(BundlePathUtils::ExternalDatabasePath()) &&
      !std::filesystem::exists(BundlePathUtils::ExternalBundleDirectory(), absent))
    return false;
  if (lists) return true;
  lists.emplace();
  Guarded([] { lists->installed = ReadList(BundlePathUtils::GetDatabasePath(false)); });
  Guarded([] { lists->packaged = ReadList(BundlePathUtils::GetDatabasePath(true)); });
  return true;
}

void Clear(std::string_view damaged) {  // on any thread
  found = true;
  LogError("a download is damaged, so the next start updates anew: " + std::string(damaged));
  Guarded(DownloadsPlan::WriteClearing, "clearing the downloads");
}

// False once the program ends, which must not wait for gigabytes.
bool IsDamaged(const File& file) {
  const std::stop_token end = BackgroundEnds();
  try {
    return !end.stop_requested() && !HasMd5(file.path, file.md5, end);
  } catch (const std::exception&) {  // the storage can't even read it
    return !end.stop_requested();
  }
}

void Compare(const std::vector<File>& files) {  // on a worker
  const auto damaged = std::ranges::find_if(files, IsDamaged);
  if (damaged != files.end()) Clear(damaged->path);
  --running;
}

// Adds the bundle's file if it was downloaded. A bundle neither downloaded nor packaged counts as damaged.
void Add(const std::string& name, std::vector<File>& files) {
  const auto listed = lists->installed.find(name);
  if (listed == lists->installed.end()) return;
  const auto& [md5, isSplit] = listed->second;
  const std::string path =
      BundlePathUtils::ExternalBundleDirectory() + name + std::string(BundleDatabase::Ext);
  if (IsFile(path)) return files.push_back({path, md5});
  const auto packaged = lists->packaged.find(name);
  const bool isPackaged = packaged != lists->packaged.end() && packaged->second.md5 == md5;
  // The packaged database also lists split bundles, but the package may have come without them.
  if (isPackaged && (!isSplit || BundlePathUtils::Exit(BundlePathUtils::GetBundleFilePath(name, true))))
    return;
  // The file is missing. A split bundle may never have been wanted here: the next update finds out.
  isSplit ? void(Guarded(BundlePathUtils::DoubtSplitBundleInfo)) : Clear(path);
}

void AddWithDependencies(const BundleInfo& bundle, std::vector<File>& files) {
  const std::string name(bundle.Name());
  if (!suspected.insert(name).second) return;
  Add(name, files);
  for (const std::int32_t id : bundle.depends)
    AddWithDependencies(bundle.bundleDatabase->bundleInfos.at(std::size_t(id)), files);
}

void Begin(std::vector<File> files) {
  if (files.empty()) return;
  ++running;
  AddBackgroundWork([files = std::move(files)] { Compare(files); });
}

}  // namespace

void DownloadsCheck::Suspect(const BundleInfo& bundle) {
  if (!ReadLists()) return;
  std::vector<File> files;
  AddWithDependencies(bundle, files);
  Begin(std::move(files));
}

void DownloadsCheck::SuspectAll() {
  if (!ReadLists()) return;
  std::vector<File> files;
  for (const auto& [name, listed] : lists->installed)
    if (suspected.insert(name).second) Add(name, files);
  Begin(std::move(files));
}

bool DownloadsCheck::IsRunning() { return running > 0; }
bool DownloadsCheck::HasFoundDamage() { return found; }

void DownloadsCheck::Forget() {
  lists.reset();
  suspected.clear();
  found = false;
}

}  // namespace Engine::Bundle
