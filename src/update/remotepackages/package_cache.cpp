#include "update/remotepackages/package_cache.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <system_error>
#include <unordered_map>

#include "base/bytes.h"
#include "base/deflate.h"
#include "base/files.h"
#include "base/log.h"
#include "core/text.h"
#include "platform/device/delete_folder.h"
#include "platform/device/disk.h"
#include "update/remotepackages/download/download_error_code.h"
#include "update/remotepackages/folder_plan.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/format/package_utils.h"
#include "update/remotepackages/format/packers.h"

namespace RemotePackage {

namespace fs = std::filesystem;
using namespace platform;

namespace {

constexpr std::string_view kVersionFile = "version.txt", kFlagsFile = "downloaded_flags.bytes",
                           kNamesFile = "downloaded_version_names.bytes";

void Remove(const fs::path& path) {  // with all that is in it
  std::error_code error;
  fs::remove_all(path, error);
  if (error) LogError(fmt::format("{}: {}", path.string(), error.message()));
}

// The format is a count, then the items.
std::string ListBytes(const auto& items, auto put) {
  std::string bytes;
  Put(bytes, std::int32_t(items.size()));
  for (const auto& item : items) put(bytes, item);
  return bytes;
}

// Reads the items up to a cut-off end; an absent file has none.
template <class T>
std::vector<T> ReadList(const std::string& file, auto read) {
  const std::string bytes = ReadFile(file).value_or("");
  Reader reader(bytes);
  std::vector<T> items;
  try {
    for (auto count = reader.Get<std::int32_t>(); count > 0; --count) items.emplace_back(read(reader));
  } catch (const EndOfData&) {  // what is missing is fetched again
  }
  return items;
}

std::string FlagsBytes(const std::set<int>& ids) { return ListBytes(ids, Put<std::int32_t>); }
std::string NamesBytes(const std::vector<std::string>& names) { return ListBytes(names, PutString); }

// ---- check values: CRC-32 by name ----

using Sums = std::map<std::string, std::uint32_t>;

std::string SumsFileOf(std::string_view path) { return std::string(path) + ".sums"; }

std::string SumsBytes(const Sums& sums) {
  return ListBytes(sums, [](std::string& out, const auto& sum) {
    PutString(out, sum.first);
    Put(out, sum.second);
  });
}

Sums ReadSums(const std::string& path) {
  const auto sums = ReadList<Sums::value_type>(SumsFileOf(path), [](Reader& in) {
    std::string name(in.String());
    return Sums::value_type(std::move(name), in.Get<std::uint32_t>());
  });
  return {sums.begin(), sums.end()};
}

// ---- unpacking ----

std::string UnpackFolderOf(const std::string& path) {
  const std::string folder = TolvekCore::Replace(path, ".bytes", "_temp");
  return folder == path ? path + "_temp" : folder;
}

std::optional<PackageError> Unpack(const CacheFolder& cache, const std::string& path) {
  const std::string file = cache.PathToDiskPath(path), folder = cache.PathToDiskPath(UnpackFolderOf(path));
  std::vector<std::string> names;
  try {
    cache.PackagePacker->Unpack(file, folder, names);
    Sums sums;
    std::vector<std::string> bundles;
    for (const std::string& name : names) {
      if (cache.stop.stop_requested()) return PackageError{DownloadErrorCode::UnpackPackageFailed, "stopped"};
      const std::string unpacked = folder + "/" + name,
                        &target = bundles.emplace_back(cache.PathToDiskPath(name));
      sums[name] = SwapBytes(PackageUtils::StreamCrc(unpacked));
      FlushToDisk(unpacked);
      MoveReplacing(unpacked, target);
    }
    FlushFoldersOf(bundles, cache.CacheDir);  // the sums, and then a flag, say that the bundles are there
    fs::remove_all(folder);
    ReplaceFile(SumsFileOf(file), SumsBytes(sums));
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

std::uint32_t CacheFolder::SumOf(const PackageInfo& package, std::string_view bundle) const {
  if (!CRCValidate) return 0;
  if (!package.Packed) return SwapBytes(package.Crc);
  const Sums sums = ReadSums(PathToDiskPath(package.Path));
  const auto found = sums.find(std::string(bundle));
  return found == sums.end() ? 0 : found->second;
}

// ---- bookkeeping ----

std::string PackageCache::LocalVersion() const { return ReadUnbelievedFile(kVersionFile).value_or(""); }

void PackageCache::OpenCache() {
  LogInfo("当前缓存路径为:" + CacheDir);
  if (!SaveToLocalDisk) return;
  AwaitSaves();
  DeleteIfReadOnly(CacheDir);
  try {
    FolderPlan::CarryOut(CacheDir);
  } catch (const std::exception& error) {
    if (IsDiskFull(error)) throw;  // the change stays until there is room
    LogException("a change of the package cache can't be ended: it is cleared");
    ClearFolder();
  }
  fs::create_directories(CacheDir);
  const auto ids =
      ReadList<int>(PathToDiskPath(kFlagsFile), [](Reader& in) { return in.Get<std::int32_t>(); });
  downloadedFlag = {ids.begin(), ids.end()};
  downloadedVersionFileNames =
      ReadList<std::string>(PathToDiskPath(kNamesFile), [](Reader& in) { return in.String(); });
}

bool PackageCache::IsFlagged(const PackageInfo& package) const {
  return SaveToLocalDisk && downloadedFlag.contains(package.Id);
}

void PackageCache::OnDownloadSuccess(const PackageInfo& package) {
  if (!SaveToLocalDisk) return;
  downloadedFlag.insert(package.Id);
  SaveDownloadedFlags();
}

void PackageCache::DropFlag(const PackageInfo& package) {
  if (downloadedFlag.erase(package.Id) > 0) SaveDownloadedFlags();
}

void PackageCache::SaveDownloadedFlags() {
  flagSaves_.AddInPlace([file = PathToDiskPath(kFlagsFile), bytes = FlagsBytes(downloadedFlag)] {
    Guarded([&] { ReplaceFile(file, bytes); }, "saving which packages are there");
  });
}

void PackageCache::SaveDownloadedVersionFileNames() const {
  ReplaceFile(PathToDiskPath(kNamesFile), NamesBytes(downloadedVersionFileNames));
}

void PackageCache::ClearFolder() {
  if (!SaveToLocalDisk || CacheDir.empty()) return;
  LogInfo("清理本地资源");
  AwaitSaves();
  downloadedFlag.clear();
  downloadedVersionFileNames.clear();
  fs::remove(PathToDiskPath(kFlagsFile));  // first: it must not vouch for deleted files
  Guarded([this] { DeleteFolder(CacheDir); });
}

// ---- files of a version ----

std::optional<std::string> PackageCache::ReadVersionFile(std::string_view name) const {
  std::optional<std::string> bytes = ReadUnbelievedFile(name);
  if (bytes && ReadSums(PathToDiskPath(name)) != Sums{{std::string(name), Crc32(*bytes)}}) bytes.reset();
  return bytes;
}

std::optional<std::string> PackageCache::ReadUnbelievedFile(std::string_view name) const {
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
  ReplaceFile(SumsFileOf(file), SumsBytes({{name, Crc32(bytes)}}));
}

void PackageCache::DoubtVersionFiles() {
  if (!SaveToLocalDisk) return;
  std::error_code ignored;
  fs::remove(SumsFileOf(PathToDiskPath(CONFIG_NAME)), ignored);
  for (const std::string& name : downloadedVersionFileNames)
    fs::remove(SumsFileOf(PathToDiskPath(name)), ignored);
}

// ---- changing the index ----

std::shared_ptr<const RemoteResConfig> PackageCache::ReadIndex() const {
  const std::optional<std::string> bytes = ReadUnbelievedFile(CONFIG_NAME);
  try {
    return bytes ? RemoteResConfig::From(*bytes) : nullptr;
  } catch (const std::exception&) {
    return nullptr;
  }
}

PackageCache::Common PackageCache::CommonOf(const RemoteResConfig& before,
                                            const RemoteResConfig& after) const {
  std::unordered_map<std::string_view, const PackageInfo*> successors;
  for (const PackageInfo& package : after.PackageList()) successors.emplace(package.Path, &package);

  Common common;
  const auto keep = [&](const std::string& name) {
    if (const auto path = StrictPath("", name)) common.files.insert(path->substr(1));
  };
  for (const PackageInfo& old : before.PackageList()) {
    const auto successor = successors.find(old.Path);
    if (successor == successors.end() || successor->second->Crc != old.Crc) continue;
    if (IsFlagged(old)) common.flags.insert(successor->second->Id);
    keep(old.Path);
    if (old.Packed) keep(SumsFileOf(old.Path));
    for (int i = 0; i < old.AbCount(); ++i) keep(old.GetAbPathByIndex(i));
  }
  return common;
}

void PackageCache::AdoptIndex(const RemoteResConfig& index, const std::string& name) {
  if (!SaveToLocalDisk) return;
  if (LocalVersion() != Version) return HandleVersionChanged(index);
  const std::string bytes = index.ToBytes();
  if (ReadVersionFile(name) == bytes) return;
  const auto last = ReadIndex();  // null: unreadable, so the flags are taken to fit `index`
  std::vector<std::string> names = downloadedVersionFileNames;
  if (std::ranges::count(names, name) == 0) names.push_back(name);
  ChangeTo(bytes, last ? CommonOf(*last, index).flags : downloadedFlag, std::move(names), {});
  if (name != CONFIG_NAME) WriteVersionFile(name, bytes);
}

void PackageCache::HandleVersionChanged(const RemoteResConfig& newResConfig) {
  auto last = VersionChangeClearAll ? nullptr : ReadIndex();
  if (!last && !VersionChangeClearAll && IsFile(PathToDiskPath(CONFIG_NAME)))
    LogWarning("本地RemoteResConfig解析失败,将会移除所有本地文件，可能版本代码发生变化了");
  Common common = last ? CommonOf(*last, newResConfig) : Common();
  const int deleted = ChangeTo(newResConfig.ToBytes(), std::move(common.flags), {}, std::move(common.files));
  LogInfo(fmt::format("版本变化，共计删除本地文件个数:{}", deleted));
  if (OnVersionChanged) Guarded(OnVersionChanged);
}

int PackageCache::ChangeTo(const std::string& index, std::set<int> flags, std::vector<std::string> names,
                           std::optional<std::set<std::string>> kept) {
  const std::string config(CONFIG_NAME);
  const FolderPlan plan{.files = {{config, index},
                                  {SumsFileOf(config), SumsBytes({{config, Crc32(index)}})},
                                  {std::string(kFlagsFile), FlagsBytes(flags)},
                                  {std::string(kNamesFile), NamesBytes(names)},
                                  {std::string(kVersionFile), Version}},
                        .kept = std::move(kept)};
  AwaitSaves();
  plan.Write(CacheDir);
  const int deleted = FolderPlan::CarryOut(CacheDir);
  downloadedFlag = std::move(flags);
  downloadedVersionFileNames = std::move(names);
  return deleted;
}

}  // namespace RemotePackage
