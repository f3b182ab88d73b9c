// How the update's loading step replaces an outdated application package and repairs an expansion file.
#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "application/app_start_debug.h"
#include "application/launcher.h"
#include "application/utility/app_information.h"
#include "base/error_of.h"
#include "base/files.h"
#include "base/log.h"
#include "core/io_helper.h"
#include "platform/assets/object_archive.h"
#include "platform/device/background.h"
#include "platform/device/browser.h"
#include "platform/device/device.h"
#include "platform/device/disk.h"
#include "platform/device/installer.h"
#include "sdk/bridge/sdk_manager.h"
#include "update/hotupdate/large_file_download.h"
#include "update/hotupdate/launcher_step.h"

using namespace platform;
using Engine::Bundle::Update::LargeFileDownload;
namespace fs = std::filesystem;

// What differs between the download of a package and that of an expansion file.
struct BuitinBundleUpdater::LargeFile {
  std::string url, path, addressPath;
  std::string title, confirmButton, failure;  // of its dialogs
  std::function<std::string(const std::string& size)> question;  // asked before a large download
  std::function<void(const LargeFileDownload&)> show;  // called in each frame: figures beside the bar
  std::function<bool(const std::string& path)> isGenuine;  // empty: any file is
  std::string loggedBeforeError;
};

static bool IsAndroid() { return Launcher::Instance()->RunsOn(Launcher::eTargetPlatform::Android); }
static bool IsFromStore() { return Launcher::Instance()->packageType == Launcher::PackageTypeEnum::Google; }

static Routine Forever() {
  co_await Until([] { return false; });
}

static std::string Sizes(const LargeFileDownload& download) {
  return BuitinBundleUpdater::FormatDataSize(float(download.appDownloadedLength)) + "/" +
         BuitinBundleUpdater::FormatDataSize(float(download.appTotalLength));
}

void BuitinBundleUpdater::Initialize() {
  if (!IsAndroid()) return;
  const std::string folder = GetFolders().persistent + "/";
  localApkFilePath = folder + "update_app.apk";
  validateApkTextPath = folder + "update_app.ini";
  localObbFilePath = folder + "fix_obb.obb";
  validateObbTextPath = folder + "fix_obb.ini";
}

void BuitinBundleUpdater::DeletePackageLeftovers() const {
  if (FileLength(localObbFilePath)) SDKManager::Inst()->DispatchEvent(eSDKEvent::GoogleObbFix, {1});
  for (const std::string& path :
       {localApkFilePath, validateApkTextPath, localObbFilePath, validateObbTextPath}) {
    if (const auto error = ErrorOf([&] { fs::remove(path); })) LogError(*error);
  }
}

// ---- downloading a large file ----

Routine BuitinBundleUpdater::Download(LargeFile file) {
  std::int64_t total = 0;
  for (bool asked = false;;) {
    if (total == 0) co_await GetDownloadLength(file.url, [&](std::int64_t length) { total = length; });
    std::optional<std::string> error =
        ErrorOf([&] { CheckLocalFile(file.path, file.addressPath, file.url); });
    if (!error) {
      const std::int64_t remaining = GetDownloadSize(file.path, total);
      if (!std::exchange(asked, true) && NeedsConfirmation(std::uint64_t(remaining)))
        co_await WaitShowDialog(file.title, file.question(FormatDataSize(float(remaining))),
                                file.confirmButton, {});
      SetResetProgress(true);
      SetTips(GetString("VS_5"));

      LargeFileDownload download(file.path, file.url, total);
      while (download.Step()) {
        if (download.startDownloadApp) {
          SetProgress(float(download.appDownloadedLength) / float(total));
          file.show(download);
        }
        co_await NextFrame();
      }
      if (!download.error.empty()) error = download.error;
      if (download.isReplaced) total = 0;
    }
    if (!error) {
      error = ErrorOf([&] {
        if (!file.isGenuine || file.isGenuine(file.path)) return;
        fs::remove(file.path);
        throw std::runtime_error("what was downloaded is not this application from its signer: " + file.url);
      });
    }
    if (!error) co_return;
    LogError(file.loggedBeforeError + *error);
    co_await WaitForRetry(file.title, file.failure, First::Retry);
  }
}

Routine BuitinBundleUpdater::GetDownloadLength(std::string url, Delegate<void(std::int64_t)> lengthCallback) {
  for (;;) {
    LogInfo("web请求获取下载文件大小");
    const Shared<HttpCall> call = LargeFileDownload::AskLength(url);
    co_await call;
    const bool found = call->Answer().status == 200;
    if (found && call->Total() > 0) {
      LogInfo("获取下载文件大小成功 " + FormatDataSize(float(call->Total())));
      co_return lengthCallback(call->Total());
    }
    LogError((found ? "the server tells no length" : call->Answer().Error()) + "\n" + url);
    co_await WaitForRetry(GetString("app_update_title"), GetString("app_download_failed"), First::Retry);
    LogInfo("重新尝试获取文件大小");
  }
}

void BuitinBundleUpdater::CheckLocalFile(const std::string& localFilePath,
                                         const std::string& validateTextPath, const std::string& url) {
  LogInfo("检查本地文件" + localFilePath);
  const std::optional<std::string> recorded = ReadFile(validateTextPath);
  if (recorded == url) return;
  if (recorded) fs::remove(localFilePath);  // first: an old file must not pass for the new one
  ReplaceFile(validateTextPath, url);
}

std::int64_t BuitinBundleUpdater::GetDownloadSize(const std::string& localFilePath,
                                                  std::int64_t appTotalLength) {
  return std::max<std::int64_t>(appTotalLength - FileLength(localFilePath).value_or(0), 0);
}

// ---- the application package ----

Routine BuitinBundleUpdater::UpdateAppCheck(HookupConfig jsonData) {
  if (!jsonData.version || !jsonData.app_url || jsonData.version->empty()) co_return;
  const std::string latest = *jsonData.version, url = *jsonData.app_url,
                    title = GetString("app_update_title");
  const std::optional<Version> remote = Version::TryParse(latest);
  if (!remote) co_await WaitForQuit(title, GetString("app_failed_parse_remote_version"));
  const std::optional<Version> local = Version::TryParse(GameUtility::GetAppVersion());
  if (!local) co_await WaitForQuit(title, GetString("app_failed_parse_local_version"));
  if (*local >= *remote) co_return;

  while (url.empty()) {
    co_await WaitShowDialog(title, GetString("app_update_version_expire", {latest}), GetString("btn_quit"),
                            {this, &BuitinBundleUpdater::Quit});
  }
  while (!IsAndroid() || IsFromStore()) {
    co_await WaitShowDialog(title, GetString("app_update_version_message_jump", {latest}),
                            GetString("app_update_btn"), [url] { OpenInBrowser(url); });
  }
  const LargeFile package{
      .url = url,
      .path = localApkFilePath,
      .addressPath = validateApkTextPath,
      .title = title,
      .confirmButton = GetString("app_update_btn"),
      .failure = GetString("app_download_failed"),
      .question =
          [&](const std::string& size) { return GetString("app_update_version_message", {latest, size}); },
      .show = [this](const LargeFileDownload& download) { SetProgressStr(Sizes(download)); },
      .isGenuine = IsOwnPackage};
  co_await Download(package);
  InstallApp(localApkFilePath);
  co_await Forever();
}

void BuitinBundleUpdater::InstallApp(const std::string& localFilePath) { InstallPackage(localFilePath); }

// ---- the expansion file ----

Routine BuitinBundleUpdater::UpdateObbFixCheck(HookupConfig jsonData) {
  if (!IsAndroid() || !IsFromStore()) co_return;
  const std::string name = GetObbFileName();
  std::optional<std::string> path = GetObbFolderPath();
  if (path) *path += name;
  LogInfo("obb检测完整路径: " + path.value_or(name));
  if (path && FileLength(*path)) {
    if (CheckObbFileIntegrity()) co_return;
    fs::remove(*path);
  }
  LogInfo("本地不存在obb: " + name);
  SDKManager::Inst()->DispatchEvent(eSDKEvent::GoogleObbFix, {0});
  if (!jsonData.android_res_url) co_return LogInfo("挂接数据缺少android_res_url字段");

  const std::string& base = *jsonData.android_res_url;
  const std::string url = base.empty() ? "" : Engine::Ambrel::IOHelper::Combine({base, name});
  LogInfo("obb下载地址: " + url);
  const std::string title = GetString("obb_fix_title");
  while (url.empty()) {
    co_await WaitShowDialog(title, GetString("obb_fix_expire"), GetString("btn_quit"),
                            {this, &BuitinBundleUpdater::Quit});
  }
  const auto question = [](const std::string& size) {
    LogInfo("弹窗提示obb下载大小");
    return GetString("obb_fix_expire2", {size});
  };
  const auto show = [this](const LargeFileDownload& download) {
    SetTips(
        fmt::format("{}({}({}/S))", GetString("VS_5"), Sizes(download), FormatDataSize(download.downSpeed)));
  };
  const LargeFile expansion{.url = url,
                            .path = localObbFilePath,
                            .addressPath = validateObbTextPath,
                            .title = title,
                            .confirmButton = GetString("btn_continue"),
                            .failure = GetString("obb_download_failed"),
                            .question = question,
                            .show = show,
                            .loggedBeforeError = "下载: " + url + "失败\n"};
  co_await Download(expansion);
  co_await InstallObb(path);
  co_await Forever();
}

// Throws when the program ends, which must not wait for gigabytes.
static void CopyFile(const std::string& from, const std::string& to) {
  const std::stop_token end = BackgroundEnds();
  std::ifstream source(from, std::ios::binary);
  OutFile copy(to, OutFile::Mode::Anew);
  std::string piece(1 << 20, '\0');
  while (source.read(piece.data(), std::streamsize(piece.size())).gcount() > 0) {
    if (end.stop_requested()) throw std::runtime_error("stopped while copying " + from);
    copy.Write({piece.data(), std::size_t(source.gcount())});
    copy.BeginFlush();
  }
  if (!source.eof() || source.bad()) throw std::runtime_error("cannot read " + from);
  copy.Flush();
}

Routine BuitinBundleUpdater::InstallObb(std::optional<std::string> path) {
  const auto copying = RunInBackground([from = localObbFilePath, path] {
    if (!path) throw std::runtime_error("the external storage is not mounted");
    const std::string draft = *path + ".part";  // half a copy must not pass for the file
    CopyFile(from, draft);
    MoveReplacing(draft, *path);
  });
  co_await copying;
  if (const auto error = ErrorOf([&] { copying->Result(); })) {
    LogError("obb安装失败" + *error);
    LogInfo("obb安装失败弹窗");
    co_await WaitForQuit(GetString("obb_fix_title"), GetString("obb_install_fail"));
  }
  LogInfo("obb拷贝成功");
  LogInfo("obb安装成功重启弹窗");
  co_await WaitShowDialog(GetString("title"), GetString("obb_install_succeed"), GetString("btn_restart_up"),
                          AppStartDebug::ReStartApp);
}

std::optional<std::string> BuitinBundleUpdater::GetObbFolderPath() {
  const std::optional<std::string> storage = ExternalStoragePath();
  if (!storage) return std::nullopt;
  return fmt::format("{}/Android/obb/{}/", *storage, Device().appIdentifier);
}

std::string BuitinBundleUpdater::GetObbFileName() {
  return fmt::format("main.{}.{}.obb", PackageVersionCode(), Device().appIdentifier);
}

bool BuitinBundleUpdater::CheckObbFileIntegrity() {
  LogInfo("开始检查obb状态");
  bool intact = false;  // whether the expansion file's own resource loads
  const auto error = ErrorOf([&] { intact = bool(BuiltInResources().Load("Launcher/obbinfo")); });
  if (!intact) WriteLog(error ? LogKind::Error : LogKind::Log, "obb文件检查到不完整" + error.value_or(""));
  return intact;
}
