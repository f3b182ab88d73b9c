// The folder in which downloaded packages stay, from one start and one version to the next:
//   version.txt  ABConfig.bytes  downloaded_flags.bytes  downloaded_version_names.bytes
//   PATH         a bundle; or, empty, the mark of a package that was unpacked
//   PATH.sums    the check values of what that package was unpacked into, or of a version's file
//   PATH.cache   a download under way
// A flag says that a package was whole once. Whoever opens a bundle compares its sum, and has the package
// fetched anew when it has suffered since.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "platform/device/ordered_work.h"

namespace RemotePackage {

class IPackagePacker;
struct PackageInfo;
class RemoteResConfig;

struct PackageError {
  int errorCode;  // a DownloadErrorCode
  std::string message;
};

// All that finishing a package needs, as a plain value: a worker gets a copy.
struct CacheFolder {
  std::string CacheDir;
  bool CRCValidate = true;
  std::shared_ptr<IPackagePacker> PackagePacker;  // without one, packages of several bundles fail

  // Throws std::invalid_argument for a path that is absolute or has a ".." step.
  std::string PathToDiskPath(std::string_view path) const;

  // Checks a downloaded file and unpacks it. None when all is well.
  std::optional<PackageError> HandleSeparatPackage(const PackageInfo& package) const;

  // The CRC-32 that a package's bundle must have; 0 where nobody has noted it, or wants to know.
  std::uint32_t SumOf(const PackageInfo& package, std::string_view bundle) const;
};

// The bookkeeping. Main thread only; without SaveToLocalDisk it touches no file.
class PackageCache : public CacheFolder {
 public:
  static constexpr std::string_view CONFIG_NAME = "ABConfig.bytes";

  std::string Version;  // of the index
  bool SaveToLocalDisk = true;
  bool VersionChangeClearAll = false;
  platform::Delegate<void()> OnVersionChanged;

  std::string LocalVersion() const;  // the version that the folder belongs to
  void OnDownloadSuccess(const PackageInfo& package);  // flags it, on the disk soon
  void AwaitSaves() { flagSaves_.Finish(); }

 protected:
  // Reads flags and names, as far as they can be read; first it ends a change that was cut off.
  void OpenCache();
  bool IsFlagged(const PackageInfo& package) const;
  void DropFlag(const PackageInfo& package);  // it will be fetched anew

  // Makes `index` the one by whose ids the flags count. What is the same in the last one stays downloaded.
  void AdoptIndex(const RemoteResConfig& index, const std::string& name);
  void ClearFolder();

  // Files of this version. One that is damaged, or that DoubtVersionFiles was called for, is not believed: it
  // is only for when the server has none.
  std::optional<std::string> ReadVersionFile(std::string_view name) const;
  std::optional<std::string> ReadUnbelievedFile(std::string_view name) const;
  void WriteVersionFile(const std::string& name, std::string_view bytes);
  void DoubtVersionFiles();

 private:
  struct Common {  // of two indexes
    std::set<int> flags;  // by the ids of the newer one
    std::set<std::string> files;
  };
  Common CommonOf(const RemoteResConfig& before, const RemoteResConfig& after) const;
  std::shared_ptr<const RemoteResConfig> ReadIndex() const;  // the cached one; none when it can't be read
  void HandleVersionChanged(const RemoteResConfig& newResConfig);  // raises OnVersionChanged
  // Index, flags and version as one. With `kept`, all other files go: gives how many.
  int ChangeTo(const std::string& index, std::set<int> flags, std::vector<std::string> names,
               std::optional<std::set<std::string>> kept);
  void SaveDownloadedFlags();
  void SaveDownloadedVersionFileNames() const;

  std::set<int> downloadedFlag;  // by the packages' ids
  platform::OrderedWork flagSaves_;  // a late save would vouch for what has been deleted meanwhile
  std::vector<std::string> downloadedVersionFileNames;
};

}  // namespace RemotePackage
