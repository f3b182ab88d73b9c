// The second step: which version is wanted, which bundles must be downloaded for it and which deleted. Then
// it asks the manager's owner about the size, or ends the update when nothing differs.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/device/version.h"
#include "update/hotupdate/configuration.h"

namespace Engine::Bundle {
struct BundleInfo;
}

namespace Engine::Bundle::Update {

class Md5Map;

namespace Steps {

class UpdateCheckStep : public UpdateStep {
 public:
  struct UpdateItemInfo {
    std::string Md5;
    std::uint32_t Size = 0;
    std::string BundleName;
    bool Downloaded = false;  // a verified copy was waiting already

    std::string FileName() const { return Md5 + ".bundle"; }  // on the server and in the temporary folders
    const std::string& ToString() const { return BundleName; }
  };

  std::vector<UpdateItemInfo> UpdateBundles;  // in the remote database's order
  std::vector<std::string> ExpireBundles;

  platform::Version BuiltInVersion;
  platform::Version LocalUpdateCheckVersion;  // of the database that the game loads
  platform::Version RemoteVersion;  // the entry's
  platform::Version CheckTargetVersion;  // whose files are fetched
  PlatformUpdateConfig PlatformConfig;
  std::string ResUpdateUrl;
  std::string RemoteDBData, RemoteVersionText;  // as fetched
  // They replace those that the game loads. A publisher may change bundles without raising the version.
  bool HasNewDatabase = false;

  int LanguageTextPackage = -1, LanguageMusicPackage = -1;  // the player's; -1: none
  bool IsRemoveSeparatePackage = true;  // the application came without its split bundles

  BundleUpdateState UpdateState() const override { return BundleUpdateState::VersionCheck; }
  void Execute() override;  // a repeated run asks for the versions first
  void Check();  // the same without asking
  bool IsStillOffered() const;  // by the versions text as it is now: what was checked last

  // Fills both lists from RemoteDBData. False when that has failed the step, or begun it anew.
  bool StartCollectCompareDiff(const std::string& localDbBundlePath);
  std::string SplitBundleInfo() const;  // the line that says: the target is installed, for these packages

 private:
  enum class Verdict { Keep, Expire, Download };

  const PlatformUpdateConfig* GetPlatformConfig(const UpdateConfig& remoteConfig) const;
  std::string ReadLocalVersions();  // gives the path of the local database
  bool ChooseTarget();  // false: there is nothing to fetch
  bool MayLackSplitBundles() const;  // the local version, for the player's packages
  void FetchTarget(const std::string& localDbBundlePath);
  void TargetRefused(const std::string& url, int status);
  bool NeededSplitBundle(const BundleInfo& bundleInfo) const;
  Verdict Judge(const BundleInfo& bundle, std::string_view md5, const Md5Map& packaged,
                const Md5Map& local) const;
  void Compare(const Md5Map& remote, const Md5Map& packaged, const Md5Map& local);
  bool RecordAsComplete();  // false when the disk has failed the step
  void CheckVersions();
  void SortWaitingFiles();
  void CheckUpdate();

  bool isRetry_ = false;
  int checks_ = 0;  // that have begun, or been confirmed
  int dbGetErrorCount = 0;
};

}  // namespace Steps
}  // namespace Engine::Bundle::Update
