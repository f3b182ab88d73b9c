// The loading step that brings the client up to date before the game starts:
//   in hook mode: read the hookup configuration -> update the application package -> read the versions text
//   always: clear the downloads of an older package -> run BundleUpdateManager
// It shows and reports its progress. No failure ends it: a dialog shows each, and waits.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "application/loading/launcher_loading.h"
#include "update/hotupdate/configuration.h"
#include "update/hotupdate/manager.h"

// The object "data" of the hookup text; members that it lacks are empty.
struct HookupConfig {
  static HookupConfig Parse(std::string_view hookupText);  // throws without "data"

  std::string json = "null";  // the whole object
  std::optional<std::string> res_version;  // the versions text
  std::optional<std::string> version, app_url;  // the latest application, and its package or page
  std::optional<std::string> android_res_url;  // where expansion files lie
};

class BuitinBundleUpdater : public LaodingStep {
 public:
  using Action = platform::Delegate<void()>;
  using Routine = platform::Routine;
  using TextCallback = platform::Delegate<void(std::string_view)>;
  using State = Engine::Bundle::BundleUpdateState;
  using Failure = Engine::Bundle::Update::BundleUpdateFailedState;

  std::string AssetServer, Token;
  bool HookMode = false;
  int LanguagePackage = -1, CVPackage = -1;
  bool IsRemoveSeparatePackage = true;

  void Initialize() override;
  Routine Execute() override;

  // The manager's callbacks.
  void OnStateChanged(State state);
  void OnFailed(Failure errorState, std::string_view error);
  void OnUpdateConfirm(platform::Version localVersion, platform::Version remoteVersion, std::uint64_t length,
                       int bundleCount, Action confirmCallback);

  // Returns only when the installed package is new enough; else an installer, page or dialog stays.
  Routine UpdateAppCheck(HookupConfig jsonData);
  // Repairs the expansion file that packages of the phone's own store may have: fetches one that is missing
  // or damaged, and restarts. Nothing calls it, since the game comes without such a file; a package with one
  // would call it in Execute, after UpdateAppCheck.
  Routine UpdateObbFixCheck(HookupConfig jsonData);

  // For a launcher that wants only the number of the offered version; Execute runs neither.
  Routine GetVersionText(TextCallback callback);
  Routine GetVersions(std::string text, TextCallback callback);

  // These end in the frame after a button was pressed. The last hides buttons without a callback.
  Routine WaitShowDialog(std::string title, std::string message, std::string button, Action closeCallback);
  Routine WaitShowDialog(std::string title, std::string message, std::string button1, std::string button2,
                         platform::Delegate<void(int)> closeCallback);
  Routine WaitShowDialog(std::string title, std::string message, std::string button1, Action button1Callback,
                         std::string button2, Action button2Callback, bool destroyObjDialog);

  // The launcher's text, with the arguments in the places of {0}, {1}, ...
  static std::string GetString(std::string_view key, std::initializer_list<std::string_view> arguments = {});
  static std::string FormatDataSize(float bytes);  // 1536 is "1KB"

 private:
  static constexpr std::string_view DATA_UTIL_B = "B", DATA_UTIL_K = "KB", DATA_UTIL_M = "MB";
  static constexpr float _updateBefore = .1f;  // the bar's share for all that comes before the bundles

  // In launcher_step.cpp.
  Routine RunHook(TextCallback versionsText);
  Routine GetHookText(platform::Delegate<void(HookupConfig)> callback);
  Routine GetHookVersions(HookupConfig jsonData, TextCallback callback);
  Routine ReadAssetServer(bool fromCache, TextCallback read);
  const Engine::Bundle::Update::PlatformUpdateConfig* GetPlatformConfig(
      const Engine::Bundle::Update::UpdateConfig& remoteConfig) const;
  Routine DiscardOlderDownloads();
  void StartManager(std::string versionsText);
  Routine FollowManager();
  void Report(std::string_view stage, std::string_view result) const;
  static bool NeedsConfirmation(std::uint64_t bytes);

  // In launcher_dialogs.cpp.
  enum class First { Quit, Retry };
  void ShowQuitOrRetry(const std::string& title, const std::string& message, First first, Action retry);
  Routine WaitForRetry(std::string title, std::string message, First first);  // never ends after a quit
  Routine WaitForQuit(std::string title, std::string message);  // never ends
  void Quit();
  Routine CheckQuit();  // never ends after a quit

  // In launcher_package.cpp.
  struct LargeFile;
  Routine Download(LargeFile file);  // until the file is complete
  Routine GetDownloadLength(std::string url, platform::Delegate<void(std::int64_t)> lengthCallback);
  static void CheckLocalFile(const std::string& localFilePath, const std::string& validateTextPath,
                             const std::string& url);
  static std::int64_t GetDownloadSize(const std::string& localFilePath, std::int64_t appTotalLength);
  static void InstallApp(const std::string& localFilePath);
  Routine InstallObb(std::optional<std::string> path);
  static std::optional<std::string> GetObbFolderPath();
  static std::string GetObbFileName();
  static bool CheckObbFileIntegrity();
  void DeletePackageLeftovers() const;

  platform::Shared<Engine::Bundle::Update::BundleUpdateManager> bundleUpdater;
  bool isCompleted = false, _quiting = false;
  std::string localApkFilePath, validateApkTextPath, localObbFilePath, validateObbTextPath;  // Android only
};
