// What the update server offers, and the first step, which finds that out. The server's files:
//   versions.txt                an UpdateConfig as JSON
// and below an entry's resource base:
//   VERSION/database.bundle  VERSION/version.txt  bundles/MD5.bundle
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "update/hotupdate/update_step.h"

namespace Engine::Bundle::Update {

struct PlatformUpdateConfig {
  std::string Token;
  std::vector<std::string> Tokens;  // further builds that it serves
  bool Enable = true;
  bool Backable = false;  // its version is installed even when that is not higher
  std::string Version;
  std::string RelativePath, BackupPath;  // empty, a whole address, or a path below the server's

  // Where its files lie, without a slash at the end; the backup serves odd counts. Logs the result.
  std::string ResourceBase(const std::string& remoteUpdateUrl, int failedFetches) const;

  friend bool operator==(const PlatformUpdateConfig&, const PlatformUpdateConfig&) = default;
};

struct UpdateConfig {
  static constexpr std::string_view kFile = "versions.txt";

  bool Enable = true;
  std::vector<PlatformUpdateConfig> Platforms;

  static UpdateConfig Parse(std::string_view text);  // throws JsonError
  const PlatformUpdateConfig* FindPlatform(std::string_view token) const;  // the first that serves it
};

namespace Steps {

class DownloadConfigrationStep : public UpdateStep {
 public:
  std::string text;  // the versions text; empty: it is fetched
  UpdateConfig RemoteConfig;

  BundleUpdateState UpdateState() const override { return BundleUpdateState::DownloadConfigration; }
  void Execute() override;
  // Looks once whether the offer has changed; without a sound answer the old one stays.
  void Renew(platform::Delegate<void()> done);

 private:
  std::string Address() const;
  // Fails the step when it can't call back.
  void GetRemoteConfigrations(platform::Delegate<void(std::string_view text)> callback);
  void Parse(std::string_view versions);

  int retryTimes = 0;
};

}  // namespace Steps
}  // namespace Engine::Bundle::Update
