// The steps that the SDK's three updaters share: ask the server where the files are, fetch their list, report
// how much is missing and, when the host says so, download it. They differ in the list and in what counts as
// missing: game_patch.h, game_zip.h. Main thread only. When a listener throws, those after it miss the event.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "base/object.h"
#include "platform/scene/routine.h"
#include "sdk/client/dictionary.h"
#include "sdk/client/download/download_task.h"

namespace VandSpace {

struct GamePatchListener {  // `path` is the patch folder
  virtual ~GamePatchListener() = default;
  virtual void OnGetGamePatchInfoSuc(std::string_view path, std::int64_t totalSize) = 0;
  virtual void OnGetGamePatchInfoFail(std::string_view msg) = 0;
  virtual void OnDownloadGamePatchSuc(std::string_view path) = 0;
  virtual void OnDownloadGamePatching(std::int64_t downloadSize, std::int64_t totalSize,
                                      std::int64_t speed) = 0;
  virtual void OnDownloadGamePatchFail(std::string_view msg) = 0;
};

// The addresses of an updater's files. Every answer of the server selects the next address.
class GamePatchCache {
 public:
  bool Init(const Dictionary& cdns, std::string hotVersion);  // false, and logged, without addresses
  bool IsInit() const { return !baseCdns.empty() && !hotVer.empty(); }
  const std::string& GetHotVer() const { return hotVer; }
  const std::string& GetBaseCdn() const;

 private:
  std::vector<std::string> baseCdns;
  std::string hotVer;
  std::size_t requestCount = 0;
};

class Updater : public platform::Object {
 public:
  static std::string GetCacheDir();
  const GamePatchCache& Cache() const { return cache_; }

 protected:
  struct Policy {
    std::string_view list;  // its name in the folder
    std::string_view listMd5Key;
    std::string_view unreadableReply;  // error text for the listeners
  };
  explicit Updater(Policy policy) : policy_(policy) {}

  // ---- the steps, in their order ----
  void Ask(const std::string& url);
  virtual void OnInfoReply(std::string_view /*result*/) {}
  virtual void OnInfoRequestFail(std::string_view errorMsg) { InfoFail(errorMsg); }
  virtual bool ChooseVersion(
      const Dictionary& data) = 0;  // fills the cache; false ends the run without event
  virtual void OnNoVersion() { InfoSuc(0); }
  virtual std::string BeginList() { return GetSettingUrl(); }  // returns the list's address
  virtual void OnDownloadListSettingSuc(std::string_view path) = 0;
  virtual void OnDownloadListSettingFail(std::string_view errorMsg) = 0;
  bool Download(DownloadBeans beans);  // false while another download runs
  virtual void OnDownloadFileSuc(const DownloadBean& /*bean*/) {}
  virtual void OnDownloadSuc(std::string_view path) = 0;
  virtual void OnDownloadFail(std::string_view errMsg) = 0;

  // ---- for those whose list is "list.settings" and belongs to one version of the application ----
  std::string GetSettingUrl() const;
  std::string GetPatchUrl(std::string_view name) const;
  bool ApplicationChanged(std::string_view owner) const;  // since the last list
  // Returns nullopt if there is no list. Skips a bad line, and logs it after `complaint`, if any.
  std::optional<DownloadBeans> ParseListSetting(std::string_view name, std::string_view complaint = {}) const;
  // Calls `found` in a later frame, with the listed files that are missing or wrong. Deletes wrong files, but
  // keeps an unfinished one while the list is unchanged.
  using FoundMissing = platform::Delegate<void(DownloadBeans missing)>;
  void FindMissing(DownloadBeans listed, FoundMissing found);
  static void RememberApplication();

  // Stores the list's MD5 in the preferences, without saving them. Returns it when it has changed.
  std::optional<std::string> RememberList(std::string_view path);
  bool LIST_FILE_MODIFY = false;  // a list has changed since the program started
  static void DeleteFolder();  // ends the download into it first

  // ---- events ----
  void AddListener(GamePatchListener* listener);  // ignored if already added; must outlive the updater
  template <class F>
  void Tell(F event) {
    for (GamePatchListener* listener : std::vector(externalListenerList)) event(*listener);
  }
  void InfoSuc(std::int64_t totalSize);
  virtual void InfoFail(std::string_view msg);
  void DownloadSuc();
  void DownloadFail(std::string_view msg);

  GamePatchCache cache_;

 private:
  platform::Routine LookForMissing(DownloadBeans listed, FoundMissing found);
  void MakeRoomFor(const DownloadBean& bean) const;
  void OnInfo(std::string_view result);
  void OnDownloadProgress(std::int64_t curSize, std::int64_t totalSize, std::int64_t speed);

  const Policy policy_;
  std::vector<GamePatchListener*> externalListenerList;
};

}  // namespace VandSpace
