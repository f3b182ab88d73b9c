// The second step of a hot update: which version to install, and which bundles to download and delete for it.
// It has the manager's owner confirm the download, or ends the update when nothing differs.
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
  platform::Version RemoteVersion;  // offered for this build
  platform::Version CheckTargetVersion;  // to be installed
  PlatformUpdateConfig PlatformConfig;
  std::string ResUpdateUrl;
  std::string RemoteDBData, RemoteVersionText;  // the target's, as fetched
  // Whether the target's database and version text are to be installed, perhaps without a bundle. Their
  // version may be the one in use.
  bool HasNewDatabase = false;

  int LanguageTextPackage = -1, LanguageMusicPackage = -1;  // the player's; -1: none
  bool IsRemoveSeparatePackage = true;  // the application came without its split bundles

  BundleUpdateState UpdateState() const override { return BundleUpdateState::VersionCheck; }
  void Execute() override;  // a retry fetches the versions text again
  void Check();  // uses the versions text at hand
  bool IsStillOffered() const;  // whether the newest versions text still has the checked entry

  // Fills UpdateBundles and ExpireBundles from RemoteDBData. False when the step has ended or begun anew.
  bool StartCollectCompareDiff(const std::string& localDbBundlePath);
  std::string SplitBundleInfo() const;  // marks the target as complete for the player's packages

 private:
  enum class Verdict { Keep, Expire, Download };

  const PlatformUpdateConfig* GetPlatformConfig(const UpdateConfig& remoteConfig) const;
  std::string ReadLocalVersions();  // returns the path of the local database
  bool ChooseTarget();  // false: there is nothing to fetch
  bool MayLackSplitBundles() const;  // whether the player's packages may be incomplete
  void FetchTarget(const std::string& localDbBundlePath);
  void TargetRefused(const std::string& url, int status);
  bool KeepPlayed();  // false: the target is another version
  bool NeededSplitBundle(const BundleInfo& bundleInfo) const;
  Verdict Judge(const BundleInfo& bundle, std::string_view md5, const Md5Map& packaged,
                const Md5Map& local) const;
  void Compare(const Md5Map& remote, const Md5Map& packaged, const Md5Map& local);
  bool RecordAsComplete();  // false when the disk has failed the step
  void CheckVersions();
  void SortWaitingFiles();
  void CheckUpdate();

  bool isRetry_ = false;
  int checks_ = 0;  // counts checks and confirmations, to recognise outdated clicks
  int dbGetErrorCount = 0;
};

}  // namespace Steps
}  // namespace Engine::Bundle::Update
