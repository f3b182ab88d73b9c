#include "update/remotepackages/package_cache.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <system_error>
#include <unordered_map>
#include <unordered_set>

#include "base/bytes.h"
#include "base/files.h"
#include "base/log.h"
#include "core/text.h"
#include "platform/device/disk.h"
#include "update/remotepackages/download/download_error_code.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/format/package_utils.h"
#include "update/remotepackages/format/packers.h"

namespace RemotePackage {

namespace fs = std::filesystem;
using namespace platform;

namespace {

constexpr std::string_view kVersionFile = "version.txt", kFlagsFile = "downloaded_flags.bytes",
                           kNamesFile = "downloaded_version_names.bytes";

bool Remove(const fs::path& path) {  // with all that is in it
  std::error_code error;
  fs::remove_all(path, error);
  if (error) LogError(fmt::format("{}: {}", path.string(), error.message()));
  return !error;
}

// A count, then the items. Empty when the file is absent or cut.
template <class T, class Read>
std::vector<T> ReadList(const std::string& file, Read read) {
  const std::string bytes = ReadFile(file).value_or("");
  Reader reader(bytes);
  std::vector<T> items;
  try {
    for (auto count = reader.Get<std::int32_t>(); count > 0; --count) items.emplace_back(read(reader));
  } catch (const std::runtime_error&) {
    items.clear();
  }
  return items;
}

// Deletes the files below `folder` that are not kept, and the folders that this leaves empty. Counts the
// files.
int Sweep(const fs::path& folder, const std::unordered_set<std::string>& kept) {
  int deleted = 0;
  for (const fs::directory_entry& entry : std::vector(fs::directory_iterator(folder), {})) {
    if (fs::is_directory(entry.symlink_status())) {
      deleted += Sweep(entry, kept);
      if (fs::is_empty(entry)) Remove(entry);
    } else if (!kept.contains(entry.path().lexically_normal())) {
      deleted += Remove(entry);
    }
  }
  return deleted;
}

std::string UnpackFolderOf(const std::string& path) {
  const std::string folder = TolvekCore::Replace(path, ".bytes", "_temp");
  return folder == path ? path + "_temp" : folder;
}

std::optional<PackageError> Unpack(const CacheFolder& cache, const std::string& path) {
  const std::string file = cache.PathToDiskPath(path), folder = cache.PathToDiskPath(UnpackFolderOf(path));
  std::vector<std::string> names;
  try {
    cache.PackagePacker->Unpack(file, folder, names);
    for (const std::string& name : names) {
      const std::string target = cache.PathToDiskPath(name);
      MoveReplacing(folder + "/" + name, target);
    }
    fs::remove_all(folder);
    ReplaceFile(file, "");
    return {};
  } catch (const std::exception& error) {
    for (const std::string& name : names) Guarded([&] { fs::remove(cache.PathToDiskPath(name)); });
    Remove(folder);
    Remove(file);
    return PackageError{DownloadErrorCode::UnpackPackageFailed, error.what()};
  }
}

}  // namespace

// ---- one package ----

std::string CacheFolder::PathToDiskPath(std::string_view path) const {
  if (auto inside = StrictPath(CacheDir, path)) return std::move(*inside);
  throw std::invalid_argument(fmt::format("the path \"{}\" leaves the package cache", path));
}

std::optional<PackageError> CacheFolder::HandleSeparatPackage(const PackageInfo& package) const {
  const std::optional<std::string> file = StrictPath(CacheDir, package.Path);
  if (!file || !FileLength(*file)) {
    return PackageError{DownloadErrorCode::LocalPackageNotExist,
                        "远程包下载成功但是本地资源不存在:" + file.value_or(package.Path)};
  }
  try {
    if (CRCValidate && PackageUtils::StreamCrc(*file) != package.Crc) {
      Remove(*file);
      return PackageError{DownloadErrorCode::CRCFaield, "crc validate failed"};
    }
  } catch (const std::exception& error) {
    LogError(error.what());
    return PackageError{DownloadErrorCode::IOException, error.what()};
  }
  if (!package.Packed) return {};
  if (PackagePacker) return Unpack(*this, package.Path);
  return PackageError{DownloadErrorCode::UnsetPackagePacker,
                      "资源不能被解包，请设置PackageManager.PackagePacker来解包该资源:" + *file};
}

// ---- bookkeeping ----

std::string PackageCache::LocalVersion() const { return ReadVersionFile(kVersionFile).value_or(""); }

bool PackageCache::OpenCache() {
  LogInfo("当前缓存路径为:" + CacheDir);
  if (!SaveToLocalDisk) return false;
  fs::create_directories(CacheDir);
  LoadDownloadedFlags();
  LoadDownloadedVersionFileNames();
  return LocalVersion() != Version;
}

bool PackageCache::IsFlagged(const PackageInfo& package) const {
  return SaveToLocalDisk && downloadedFlag.contains(package.Id);
}

void PackageCache::OnDownloadSuccess(const PackageInfo& package) {
  if (!SaveToLocalDisk) return;
  downloadedFlag.insert(package.Id);
  SaveDownloadedFlags();
}

void PackageCache::LoadDownloadedFlags() {
  const auto ids =
      ReadList<int>(PathToDiskPath(kFlagsFile), [](Reader& in) { return in.Get<std::int32_t>(); });
  downloadedFlag = {ids.begin(), ids.end()};
}

void PackageCache::SaveDownloadedFlags() const {
  std::string bytes;
  Put(bytes, std::int32_t(downloadedFlag.size()));
  for (const std::int32_t id : downloadedFlag) Put(bytes, id);
  ReplaceFile(PathToDiskPath(kFlagsFile), bytes);
}

void PackageCache::LoadDownloadedVersionFileNames() {
  downloadedVersionFileNames =
      ReadList<std::string>(PathToDiskPath(kNamesFile), [](Reader& in) { return in.String(); });
}

void PackageCache::SaveDownloadedVersionFileNames() const {
  std::string bytes;
  Put(bytes, std::int32_t(downloadedVersionFileNames.size()));
  for (const std::string& name : downloadedVersionFileNames) PutString(bytes, name);
  ReplaceFile(PathToDiskPath(kNamesFile), bytes);
}

std::optional<std::string> PackageCache::ReadVersionFile(std::string_view name) const {
  return SaveToLocalDisk ? ReadFile(PathToDiskPath(name)) : std::nullopt;
}

void PackageCache::WriteVersionFile(const std::string& name, std::string_view bytes) {
  if (!SaveToLocalDisk) return;
  const std::string file = PathToDiskPath(name);
  if (std::ranges::count(downloadedVersionFileNames, name) == 0) {
    downloadedVersionFileNames.push_back(name);
    SaveDownloadedVersionFileNames();
  }
  ReplaceFile(file, bytes);
}

void PackageCache::ClearFolder() {
  if (!SaveToLocalDisk || CacheDir.empty()) return;
  LogInfo("清理本地资源");
  downloadedFlag.clear();
  downloadedVersionFileNames.clear();
  fs::remove(PathToDiskPath(kFlagsFile));  // before any file that it vouches for
  Remove(CacheDir);
}

// ---- another version ----

std::shared_ptr<const RemoteResConfig> PackageCache::ReadOldIndex() const {
  try {
    const std::optional<std::string> bytes = ReadVersionFile(CONFIG_NAME);
    if (bytes && !VersionChangeClearAll) return RemoteResConfig::From(*bytes);
  } catch (const std::exception&) {
    LogWarning("本地RemoteResConfig解析失败,将会移除所有本地文件，可能版本代码发生变化了");
  }
  return std::make_shared<RemoteResConfig>();
}

void PackageCache::HandleVersionChanged(const RemoteResConfig& newResConfig) {
  std::unordered_map<std::string_view, const PackageInfo*> successors;
  for (const auto& package : newResConfig.PackageList()) successors.emplace(package.Path, &package);

  std::set<int> flags;
  std::unordered_set<std::string> kept;
  const auto keep = [&](std::string_view name) {
    if (const auto file = StrictPath(CacheDir, name)) kept.insert(fs::path(*file).lexically_normal());
  };
  const auto oldIndex = ReadOldIndex();
  for (const auto& old : oldIndex->PackageList()) {
    const auto successor = successors.find(old.Path);
    if (successor == successors.end() || successor->second->Crc != old.Crc) continue;
    if (IsFlagged(old)) flags.insert(successor->second->Id);
    keep(old.Path);
    for (int i = 0; i < old.AbCount(); ++i) keep(old.GetAbPathByIndex(i));
  }

  // The flags go first and the version comes last: what a kill leaves in between is swept again.
  const bool hadFlags = fs::remove(PathToDiskPath(kFlagsFile));
  LogInfo(fmt::format("版本变化，共计删除本地文件个数:{}", hadFlags + Sweep(CacheDir, kept)));
  downloadedFlag = std::move(flags);
  SaveDownloadedFlags();
  downloadedVersionFileNames.clear();
  SaveDownloadedVersionFileNames();
  ReplaceFile(PathToDiskPath(CONFIG_NAME), newResConfig.ToBytes());
  ReplaceFile(PathToDiskPath(kVersionFile), Version);
  if (OnVersionChanged) Guarded(OnVersionChanged);
}

}  // namespace RemotePackage
