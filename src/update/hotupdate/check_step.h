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

  platform::Version BuiltInVersion, InstalledVersion;
  platform::Version LocalUpdateCheckVersion;  // the higher of the two
  platform::Version RemoteVersion;  // the entry's
  platform::Version CheckTargetVersion;  // whose files are fetched
  PlatformUpdateConfig PlatformConfig;
  std::string ResUpdateUrl;
  std::string RemoteDBData, RemoteVersionText;  // as fetched

  int LanguageTextPackage = -1, LanguageMusicPackage = -1;  // the player's; -1: none
  bool IsRemoveSeparatePackage = true;  // the application came without its split bundles

  BundleUpdateState UpdateState() const override { return BundleUpdateState::VersionCheck; }
  void Execute() override;

  // Fills both lists from RemoteDBData. False when that has failed the step.
  bool StartCollectCompareDiff(const std::string& localDbBundlePath);
  std::string SplitBundleInfo() const;  // the line that says: RemoteVersion is installed, for these packages

 private:
  enum class Verdict { Keep, Expire, Download };

  const PlatformUpdateConfig* GetPlatformConfig(const UpdateConfig& remoteConfig) const;
  std::string ReadLocalVersions();  // gives the path of the local database
  bool ChooseTarget();  // false: there is nothing to fetch
  void FetchTarget(const std::string& localDbBundlePath);
  bool NeededSplitBundle(const BundleInfo& bundleInfo) const;
  Verdict Judge(const BundleInfo& bundle, std::string_view md5, const Md5Map& packaged,
                const Md5Map& local) const;
  void Compare(const Md5Map& remote, const Md5Map& packaged, const Md5Map& local);
  bool RecordAsComplete();  // false when the disk has failed the step
  void CheckUpdate();

  int dbGetErrorCount = 0;
};

}  // namespace Steps
}  // namespace Engine::Bundle::Update
