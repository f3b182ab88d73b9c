// What the update server offers, and the first step of a hot update, which fetches it. The server's files:
//   versions.txt                an UpdateConfig as JSON
// and below the ResourceBase of each entry:
//   VERSION/database.bundle  VERSION/version.txt  bundles/MD5.bundle
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "update/hotupdate/update_step.h"

namespace Engine::Bundle::Update {

struct PlatformUpdateConfig {
  std::string Token;
  std::vector<std::string> Tokens;  // further builds that the entry serves
  bool Enable = true;
  bool Backable = false;  // Version may be lower than the installed one
  std::string Version;
  std::string RelativePath, BackupPath;  // empty, a whole address, or a path below the server's

  // Logs and returns the files' address, without a final slash. An odd `failedFetches` selects BackupPath.
  std::string ResourceBase(const std::string& remoteUpdateUrl, int failedFetches) const;

  friend bool operator==(const PlatformUpdateConfig&, const PlatformUpdateConfig&) = default;
};

struct UpdateConfig {
  static constexpr std::string_view kFile = "versions.txt";

  bool Enable = true;
  std::vector<PlatformUpdateConfig> Platforms;

  static UpdateConfig Parse(std::string_view text);  // throws JsonError
  const PlatformUpdateConfig* FindPlatform(std::string_view token) const;  // first for that build, or null
};

namespace Steps {

class DownloadConfigrationStep : public UpdateStep {
 public:
  std::string text;  // the versions text; empty: it is fetched
  UpdateConfig RemoteConfig;

  BundleUpdateState UpdateState() const override { return BundleUpdateState::DownloadConfigration; }
  void Execute() override;
  // Fetches the versions text again, unless it was given, then calls `done`. On failure RemoteConfig stays.
  void Renew(platform::Delegate<void()> done);

 private:
  std::string Address() const;
  // Calls back with the versions text, or fails the step.
  void GetRemoteConfigrations(platform::Delegate<void(std::string_view text)> callback);
  void Parse(std::string_view versions);

  int retryTimes = 0;
};

}  // namespace Steps
}  // namespace Engine::Bundle::Update
