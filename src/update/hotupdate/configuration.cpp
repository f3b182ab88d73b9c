/*
 * Fetches and parses the versions text, finds the entry for this build in it, and derives the
 * address from which its files are loaded. Execute repeats a failed fetch up to a limit and then
 * completes or fails the step. Renew makes one attempt and calls back either way, so that a later
 * step can refresh RemoteConfig.
 */
#include "update/hotupdate/configuration.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/json.h"
#include "base/log.h"
#include "base/trim.h"
#include "core/string_utils.h"
#include "core/text.h"
#include "platform/device/http.h"
#include "update/hotupdate/manager.h"

namespace Engine::Bundle::Update {

using namespace platform;

DESCRIBE(PlatformUpdateConfig) { FIELDS(Token, Tokens, Enable, Backable, Version, RelativePath, BackupPath); }
DESCRIBE(UpdateConfig) { FIELDS(Enable, Platforms); }

// The backup path is used after an odd number of failures, if there is one. With a remote address
// R, the path "a/b/" gives R/a/b, a full http address is used by itself without its trailing
// slash, and an empty path gives R.
std::string PlatformUpdateConfig::ResourceBase(const std::string& remoteUpdateUrl, int failedFetches) const {
  const bool backup = failedFetches % 2 != 0 && !BackupPath.empty();
  if (backup) LogInfo("读取备用地址进行加载" + BackupPath);
  const auto logged = [](int form, std::string base) {
    LogInfo(fmt::format("{0}当前热更新地址:{1}", form, base));
    return base;
  };
  const std::string_view path = TolvekCore::Trim(backup ? BackupPath : RelativePath);
  if (path.empty()) return logged(1, remoteUpdateUrl);
  const std::string address(TrimEnd(path, '/'));
  if (path.starts_with("http://") || path.starts_with("https://")) return logged(2, address);
  return logged(3, remoteUpdateUrl + "/" + address);
}

UpdateConfig UpdateConfig::Parse(std::string_view text) {
  JsonReader in(Ambrel::StringHelper::TrimBom(text));
  if (in.Peek() != '{') in.Fail("the versions text is no object");
  const auto config = in.Value<UpdateConfig>();
  in.Finish();
  return config;
}

// The first match wins, and null means that no entry has the token. The pointer leads into
// Platforms, so it must not be kept when this config is replaced.
const PlatformUpdateConfig* UpdateConfig::FindPlatform(std::string_view token) const {
  const auto found = std::ranges::find_if(Platforms, [&](const PlatformUpdateConfig& entry) {
    return entry.Token == token || std::ranges::count(entry.Tokens, token) > 0;
  });
  return found == Platforms.end() ? nullptr : &*found;
}

namespace Steps {

void DownloadConfigrationStep::Execute() {
  retryTimes = 0;
  GetRemoteConfigrations({this, &DownloadConfigrationStep::Parse});
}

void DownloadConfigrationStep::Renew(Delegate<void()> done) {
  if (!text.empty()) return done();
  GetRemoteDataAsync(Address(), [this, done](std::optional<std::string_view> versions, int) {
    // Parse throws before the assignment, so a bad text leaves the old config in place.
    if (versions) Guarded([&] { RemoteConfig = UpdateConfig::Parse(*versions); }, "the versions text");
    done();
  });
}

std::string DownloadConfigrationStep::Address() const {
  return manager->RemoteUpdateUrl + "/" + std::string(UpdateConfig::kFile);
}

void DownloadConfigrationStep::GetRemoteConfigrations(Delegate<void(std::string_view)> callback) {
  if (!text.empty()) return callback(text);
  const std::string url = Address();
  if (retryTimes == 0) LogWarning("访问热更地址: " + url);
  Send({.url = url, .timeout = kShortTimeout}, [this, url, callback](const HttpAnswer& answer) {
    const std::string error = answer.Error();
    if (error.empty()) {
      LogWarning("热更配置内容: " + answer.body);
      return callback(answer.body);
    }
    // The limit counts all requests, not only the repeated ones: with 3, the third failure ends
    // the step.
    if (++retryTimes < manager->MaxRetryTime) return GetRemoteConfigrations(callback);
    LogError("热更新远程配置下载失败:" + error + "\n" + url);
    SetFailed(Failure::DownloadConfigrationFailed, url);
  });
}

void DownloadConfigrationStep::Parse(std::string_view versions) {
  try {
    RemoteConfig = UpdateConfig::Parse(versions);
  } catch (const std::exception& error) {
    LogError(error.what());
    return SetFailed(Failure::ParseConfigrationFailed);
  }
  SetCompleted();
}

}  // namespace Steps
}  // namespace Engine::Bundle::Update
